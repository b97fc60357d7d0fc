import { afterEach, expect, test, vi } from 'vitest'
import { formatTime, nextDay, today } from './dates'

afterEach(() => void vi.useRealTimers())

test('a day begins at local midnight', () => {
  const early = new Date(2025, 10, 2, 0, 5, 9)
  vi.useFakeTimers({ now: early })
  expect(today()).toBe('2025-11-02')
  expect(formatTime(early)).toBe('2025-11-02 00:05:09')
})

test.each([
  ['2024-02-28', '2024-02-29'],
  ['2025-12-31', '2026-01-01'],
])('after %s comes %s', (date, next) => expect(nextDay(date)).toBe(next))
