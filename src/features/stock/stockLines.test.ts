import { expect, test } from 'vitest'
import { inUnits } from '@/utils/amounts/quantity'
import { isValidCount, stockTaken } from './stockLines'

const ware = (stock: number, size: number) => ({
  row: {},
  ID: '',
  name: '',
  packing: '',
  type: '',
  brand: '',
  weight: 1,
  weightUnit: 'g',
  measure: { unit: '盒', size },
  stock,
})

test.each([
  // Columns: stock, units per package, packages typed, whether they can be written off, units missing.
  [100, 3, 33.33, true, 0],
  [100, 3, 33.34, false, -0.02],
  [100, 3, 32.67, true, 2],
  [30, 12, 2.5, true, 0],
  [30, 12, 2.6, false, -1.2],
  [30, 12, 0, false, 30],
])('of %s units at %s a package, %s packages', (stock, size, typed, isAccepted, missing) => {
  const item = ware(stock, size)
  const count = inUnits(typed, item.measure, stock)
  expect(isValidCount('报损', item, count)).toBe(isAccepted)
  expect(stockTaken('盘点', { ware: item, count, Remark: '' })).toBe(missing)
})
