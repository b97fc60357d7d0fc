import { expect, test } from 'vitest'
import type { RecallableBatch } from '@/records/recalls'
import { sumsOf } from './recallCards'

test('batches are added up exactly, and shown in the unit of the last', () => {
  const batch = (PackageUnit: string, TotalCount: number, ReallyCost: number) =>
    ({
      PackageUnit,
      TotalCount,
      TotalSaleCount: 1,
      ReallyCost,
      PackageWeight: 500,
      LiteWeightUnit: 'g',
    }) as RecallableBatch
  expect(sumsOf([batch('袋', 0.1, 0.4), batch('箱', 3.2, 10)])).toEqual({
    生产累计: '3.3箱 1.65kg',
    已售累计: '2箱 1kg',
    生产总成本: '¥32.04',
    销售总成本: '¥10.40',
  })
  expect(sumsOf([])).toMatchObject({ 生产累计: '0', 销售总成本: '¥0.00' })
})
