import { expect, test, vi } from 'vitest'
import { useChangeNotice } from './changeNotice'

test('nothing is sent until the user could read what has changed', async () => {
  vi.useFakeTimers()
  let debt = 500
  const isUnchangedBy = useChangeNotice(() => debt)
  const same = async () => true
  expect(await isUnchangedBy(same)).toBe(true)
  expect(await isUnchangedBy(async () => false)).toBe(false)

  const paidByColleague = async () => {
    debt = 200
    return true
  }
  expect(await isUnchangedBy(paidByColleague)).toBe(false)
  expect(await isUnchangedBy(same)).toBe(false)
  // The network sets a clock that was ahead.
  vi.setSystemTime(Date.now() - 600_000)
  vi.advanceTimersByTime(1000)
  expect(await isUnchangedBy(same)).toBe(true)
})
