import { expect, test } from 'vitest'
import type { BillLine } from '@/features/bill/lines'
import type { RevokeApplyItem } from '@/records/returnRequests'
import type { SaleBillItem } from '@/records/sales'
import { fillStored, reserveGoods } from './storedLines'

const sold = (SaleCount: number, SingleAmount: number) =>
  ({ row: { ProductPackageID: 'P1', SaleCount, SingleAmount }, count: 0 }) as BillLine<SaleBillItem>
const asked = (RevokeCount: number, SaleCount: number, SingleAmount: number) =>
  ({ ProductPackageID: 'P1', RevokeCount, SaleCount, SingleAmount }) as RevokeApplyItem

test.each([
  ['the same count and price', [sold(5, 30), sold(5, 30)], [asked(3, 5, 30)], [3, 0]],
  ['other prices', [sold(5, 30), sold(5, 25)], [asked(2, 5, 25), asked(3, 5, 30)], [3, 2]],
  ['nothing that tells them apart', [sold(5, 30), sold(4, 30)], [asked(3, 0, 0)], [3, 0]],
])('two lines of one package with %s are each filled in once', (_, lines, stored, counts) => {
  fillStored(lines, stored)
  expect(lines.map(({ count }) => count)).toEqual(counts)
})

test('goods that other requests ask for are reserved once, first in the line that they name', () => {
  const lines = [3, 5].map((limit) => ({ ...sold(limit, 30), limit }))
  reserveGoods(lines, [asked(4, 5, 30), asked(2, 5, 30)])
  expect(lines.map(({ limit }) => limit)).toEqual([2, 0])
})
