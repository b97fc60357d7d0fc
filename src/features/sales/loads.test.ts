import { expect, test } from 'vitest'
import type { TransportableItem } from '@/records/transports'
import { leftText, loadedItem } from './loads'

test.each([
  [1 / 3, 0.33],
  [2 / 3, 0.67],
])('%d boxes are all loaded if %d are typed, as shown', (SaleCount, Count) => {
  const item = { SaleCount, TransportedCount: 0, PackageUnit: '箱' } as TransportableItem
  expect(leftText(item)).toBe(`${Count}箱`)
  expect(loadedItem({ key: '', item, Count, Remark: '' }).Count).toBe(SaleCount)
})
