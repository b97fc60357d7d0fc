import { expect, test } from 'vitest'
import { readableLines, serializeLines } from './recordLines'

test('lines are the same in another order, but not when anything else is sent of them', () => {
  const flour = { about: '面粉', sent: 200, text: '1柜' }
  const sugar = { about: '糖', sent: 1, text: '1袋' }
  expect(serializeLines([flour, sugar, { about: '盐', sent: undefined }])).toBe(
    serializeLines([sugar, flour]),
  )
  expect(serializeLines([{ ...flour, sent: 201 }])).not.toBe(serializeLines([flour]))
  expect(serializeLines([flour])).not.toBe(serializeLines([flour, flour]))
  expect(readableLines([flour, sugar, sugar])).toEqual({ 面粉: '1柜', 糖: '1袋，1袋' })
})
