import { expect, test } from 'vitest'
import { AmountFormat } from './amounts'

test.each([
  [123456, '12.35w'],
  [10001, '1w'],
  [10000, '10k'],
  [1234, '1.23k'],
  [1000, '1000'],
  [-123456, '-123456'],
])('shows %d as %s', (value, text) => {
  expect(AmountFormat(value)).toBe(text)
})
