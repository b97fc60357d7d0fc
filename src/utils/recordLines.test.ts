import { expect, test } from 'vitest'
import { addedLines, isSame, written } from './recordLines'

test('what is still to be booked is new, or was added to a count', () => {
  const line = (ID: string, count: number) => ({ ID, count, allotment: '旧批次' })
  const booked = [line('面粉', 2), line('糖', 0.1), line('盐', 5)]
  const now = [line('面粉', 2), line('糖', 0.3), line('盐', 4), line('黄油', 1)]
  expect(addedLines(now, booked, ({ ID }) => ID)).toEqual([
    { ID: '糖', count: 0.2, allotment: undefined },
    line('黄油', 1),
  ])
})

test('lines are the same in another order, but not with another text', () => {
  const some = written([
    ['面粉', '2袋'],
    ['糖', '1袋'],
    ['糖', '3袋'],
  ])
  expect(isSame(some, { 糖: '1袋，3袋', 面粉: '2袋' })).toBe(true)
  expect(isSame(some, { 糖: '1袋', 面粉: '2袋' })).toBe(false)
  expect(isSame(some, { 面粉: '2袋' })).toBe(false)
})
