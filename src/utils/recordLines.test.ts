import { expect, test } from 'vitest'
import { addedLines, exactly, written } from './recordLines'

test('what is still to be booked is new, or was added to a count', () => {
  const line = (ID: string, count: number) => ({ ID, count, allotment: '旧批次' })
  const booked = [line('面粉', 2), line('糖', 0.1), line('盐', 5)]
  const now = [line('面粉', 2), line('糖', 0.3), line('盐', 4), line('黄油', 1)]
  expect(addedLines(now, booked, ({ ID }) => ID)).toEqual([
    { ID: '糖', count: 0.2, allotment: undefined },
    line('黄油', 1),
  ])
})

test('lines are the same in another order, but not when anything else is sent of them', () => {
  const flour = { about: '面粉', sent: 200, text: '1柜' }
  const sugar = { about: '糖', sent: 1, text: '1袋' }
  expect(exactly([flour, sugar, { about: '盐', sent: undefined }])).toBe(exactly([sugar, flour]))
  expect(exactly([{ ...flour, sent: 201 }])).not.toBe(exactly([flour]))
  expect(exactly([flour])).not.toBe(exactly([flour, flour]))
  expect(written([flour, sugar, sugar])).toEqual({ 面粉: '1柜', 糖: '1袋，1袋' })
})
