import { expect, test } from 'vitest'
import { FineFloat, FomatFloat, NumFormat, UnitTransform } from './numbers'

test.each([
  [2.345, 2, 2.35],
  [-2.5, 0, -2],
  [-0.001, 2, 0],
  [1.23456, 4, 1.2346],
])('rounds %d to %d places', (value, places, rounded) => {
  expect(FomatFloat(value, places)).toBe(rounded)
})

test.each([
  [0.004, '0.004'],
  [999, '999'],
  [1000, '1,000'],
  [1_234_567.891, '1,234,567.89'],
  [-1234.5, '-1,234.5'],
  [-123_456, '-123,456'],
])('separates the thousands of %d', (value, text) => expect(NumFormat(value)).toBe(text))

test.each([
  [500, 'g', 2, '500g'],
  [0.004, 'g', 2, '0g'],
  [999.999, 'g', 2, '1kg'],
  ['1500', 'G', 2, '1.5kg'],
  [1234.5678, 'g', 4, '1.2346kg'],
  [999_999, 'g', 2, '1000kg'],
  [2_500_000, 'g', 2, '2.5t'],
  [1500, 'KG', 2, '1.5t'],
  [5_000_000, 'kg', 2, '5000t'],
  [1500, 'ml', 2, '1.5l'],
  [3000, '袋', 2, '3000袋'],
  [null, 'kg', 2, '0kg'],
])('shows %s %s with %d places', (value, unit, places, text) => {
  expect(UnitTransform(value, unit, places)).toBe(text)
})

test.each([
  [0.0375 / 25, 0.0015],
  [3.3 / 25, 0.132],
  [10 / 3, 3.33],
  [0, 0],
])('%s of a package is %s in a recipe', (value, rounded) => {
  expect(FineFloat(value)).toBe(rounded)
})
