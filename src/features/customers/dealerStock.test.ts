import { expect, test } from 'vitest'
import { SetPlatformConfig } from '@/store'
import { cornerOf, ratesOf } from './dealerStock'

const held = (StorageCount: number, SurplusCount: number, LogCount: number | null) => ({
  StorageCount,
  SurplusCount,
  LogCount,
})

test.each([
  [held(14, 10, 7), { gone: '28.57 %', counted: '50 %', compared: '57.14%' }],
  [held(100, 40, 70), { gone: '60 %', counted: '30 %', compared: '200%' }],
  [held(5, 1, null), { gone: '80 %', counted: '--', compared: '--' }],
  [held(0, 0, 0), { gone: '--', counted: '--', compared: '--' }],
])('rates of %o', (stock, rates) => {
  expect(ratesOf(stock)).toEqual(rates)
})

test('the corner shows 0% for a single dealer while nothing has gone', () => {
  SetPlatformConfig({ StorageLogCount: '1' })
  const corners = (stock: ReturnType<typeof held>) =>
    [true, false].map((isOneDealer) => cornerOf(stock, isOneDealer).text)
  expect(corners(held(5, 5, 5))).toEqual(['0%', '--'])
  expect(corners(held(5, 2, 5))).toEqual(['--', '--'])
  expect(corners(held(5, 5, 2))).toEqual(['0%', '0%'])
  SetPlatformConfig({})
  expect(corners(held(5, 2, 2))).toEqual(['0%', '--'])
})
