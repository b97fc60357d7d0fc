import { expect, test } from 'vitest'
import { exactly, written } from './recordLines'

test('lines are the same in another order, but not when anything else is sent of them', () => {
  const flour = { about: '面粉', sent: 200, text: '1柜' }
  const sugar = { about: '糖', sent: 1, text: '1袋' }
  expect(exactly([flour, sugar, { about: '盐', sent: undefined }])).toBe(exactly([sugar, flour]))
  expect(exactly([{ ...flour, sent: 201 }])).not.toBe(exactly([flour]))
  expect(exactly([flour])).not.toBe(exactly([flour, flour]))
  expect(written([flour, sugar, sugar])).toEqual({ 面粉: '1柜', 糖: '1袋，1袋' })
})
