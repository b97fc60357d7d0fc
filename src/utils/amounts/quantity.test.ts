import { expect, test } from 'vitest'
import { $c } from './exact'
import { fieldText, inPackages, inUnits, quantityText, receivedUnits } from './quantity'

const threes = { unit: '箱', size: 3 }

test.each([
  // typed, there, units
  ['33.33', 100, 100],
  ['33.33', undefined, 100],
  ['33.333', undefined, 100],
  ['66.67', 200, 200],
  ['0.33', 100, 1],
  ['32.67', 100, 98],
  ['1.5', 100, 4.5],
  ['0', 100, 0],
  ['0.002', 0.0072, 0.0072],
  ['0', 0.0072, 0],
])('%s packages of three, with %s there, are %s units', (typed, there, units) => {
  expect(inUnits(typed, threes, there)).toBe(units)
})

test('quantities received in packages are converted back to whole units', () => {
  const nines = { unit: '箱', size: 9 }
  const units = Array.from({ length: 400 }, (_, index) => index)
  expect(units.map((count) => inUnits($c(count).divide(9).value, nines))).toEqual(units)
})

test.each([3, 144, 200, 5000])('with %d in a package, a field reads back to the unit', (size) => {
  const units = Array.from({ length: 2 * size }, (_, index) => index)
  const measure = { unit: '托', size }
  expect(units.map((count) => inUnits(fieldText(count, measure), measure))).toEqual(units)
})

test.each([
  // typed, size, smallUnit, units
  ['1', 60.2, 'kg', 60.2],
  ['0.5', 125, 'kg', 62.5],
  ['0.25', 125, '㎏', 31.25],
  ['0.7', 144, '瓶', 101],
])('%s packages of %d%s are %d', (typed, size, smallUnit, units) => {
  expect(inUnits(typed, { size, smallUnit })).toBe(units)
})

test.each([
  // received, size, smallUnit, units
  [0.6666, 3, '袋', 2],
  [0.761111, 18, '公斤', 13.7],
  [1.0514950166112957, 60.2, '公斤', 63.3],
  [0.33, 190.5, '公斤', 62.865],
  [0.0829, 1000, '公斤', 82.9],
])('%s received packages of %d%s are %d', (count, size, smallUnit, units) => {
  expect(receivedUnits(count, { size, smallUnit })).toBe(units)
})

test('what looks like the available quantity depends on its displayed decimals', () => {
  const bags = { unit: '袋', size: 1 }
  expect([0.012, 0.01249].map((there) => inUnits('0.01', bags, there))).toEqual([0.012, 0.01249])
  const precise = { ...bags, places: 4 }
  expect(quantityText(0.012, precise)).toBe('0.012袋')
  expect([0.012, 0.01].map((there) => inUnits('0.01', precise, there))).toEqual([0.01, 0.01])
  expect(inUnits('0.3333', precise, 1 / 3)).toBe(1 / 3)
})

test('a count without packages stays as it was typed', () => {
  expect(inUnits('2.456', { size: 1 })).toBe(2.456)
  expect(fieldText(0.012, { unit: '袋', size: 1 })).toBe('0.012')
  expect(fieldText(8e-7, { unit: '袋', size: 1 })).toBe('0.0000008')
  expect(inPackages(0.1 + 0.2, { unit: 'kg', size: 1 })).toBe(0.3)
  expect(quantityText(100, threes)).toBe('33.33箱')
  expect(quantityText(4e-7, { unit: '袋', size: 1 })).toBe('0.0000004袋')
  expect([0.0072, 0.015].map((units) => inPackages(units, threes))).toEqual([0.002, 0.005])
})
