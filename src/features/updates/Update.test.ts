import { expect, test } from 'vitest'
import { drawtext } from './Update'

const han = (count: number) => '追'.repeat(count)

test.each([
  ['Chinese text fills each line', han(40), [han(15), han(15), han(10)]],
  ['a word that would pass the width moves whole', `${han(13)}v12345`, [han(13), 'v12345']],
  ['a word that fits stays', `${han(13)}v123，好`, [`${han(13)}v123`, '，好']],
  ['only a word longer than a line is cut', `码${'a'.repeat(35)}`, ['码', 'a'.repeat(30), 'aaaaa']],
  ['line breaks, real or written', '新增\n\n修复\\n优化\n', ['新增|', '|', '修复|', '优化|']],
  ['nothing', '', []],
])('%s', (_, text, lines) => {
  const drawn = drawtext(text, 212)
  expect(drawn.map(({ type, content }) => content + (type === 'break' ? '|' : ''))).toEqual(lines)
})
