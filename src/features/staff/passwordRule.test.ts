import { expect, test } from 'vitest'
import { passwordRule } from './passwordRule'

test.each([
  [undefined, ['123456', '六个汉字密码'], ['12345', '']],
  ['2', ['abc123', '1234５６a'], ['abcdef', '123456', 'abc 123', 'ab123']],
  [
    '3',
    ['Abc123(', 'A[b]1~2^3'],
    ['Abc12(', 'Abc1234', 'abc123(', 'ABC123(', 'Abc123!', 'Ab12 3(', 'Ab1(3'],
  ],
])('level %s takes %j and refuses %j', (level, good, bad) => {
  const { allows } = passwordRule(level)
  expect(good.filter((password) => !allows(password))).toEqual([])
  expect(bad.filter(allows)).toEqual([])
})
