import { expect, test } from 'vitest'
import { withFilesOf } from './uploads'

test.each([
  ['a colleague has added one, too', 'a,c', 'a', 'a,b', 'a,c,b'],
  ['what a colleague has removed is not brought back', 'b', 'a,b', 'a,b,c', 'b,c'],
  ['what the user has removed stays away', 'a,b,c', 'a,b', 'b', 'b,c'],
  ['there were none', null, undefined, 'a', 'a'],
])('%s', (_, now, given, typed, files) => {
  expect(withFilesOf(now, given, typed)).toBe(files)
})
