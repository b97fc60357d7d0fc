import { expect, test } from 'vitest'
import { parsePrice } from './prices'

test.each([
  ['12.5元', 12.5],
  ['1,200', 1200],
  ['.5', 0.5],
  ['¥1,234,567.80', 1234567.8],
  ['1,20', 0],
  ['1 200', 0],
  ['1.2.3', 0],
  ['-3', 0],
  ['0', 0],
  ['元', 0],
])('%s is %d', (text, price) => {
  expect(parsePrice(text)).toBe(price)
})
