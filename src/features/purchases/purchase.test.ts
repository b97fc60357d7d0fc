import { expect, test, vi } from 'vitest'
import type { MergedDemandItem } from '@/records/needs'
import {
  addToLine,
  demandBills,
  demandedLine,
  differsInBatchOrPrice,
  purchaseItem,
} from './purchase'

vi.mock('@/utils/servers/request', () => ({}))

const wanted = (fields: Partial<MergedDemandItem>) =>
  demandedLine({
    ItemID: 'M1',
    ItemName: '包装袋',
    ItemType: '包材',
    ItemBrand: '',
    Unit: '个',
    Weight: 10,
    WeightUnit: 'g',
    StorageItemLevel: 3,
    Level2Unit: '包',
    Level2To1Count: 12,
    Level3Unit: '箱',
    Level3To2Count: 10,
    DemandCount: 240,
    DemandBillNo: '',
    SingleAmount: 30.5,
    BatchNo: '20260501',
    ProductionDate: '2026-05-01',
    ExpireMon: 24,
    OriginPlace: '',
    Remark: '',
    ...fields,
  })

test('more of a material raises its count, and meets the demand of both', () => {
  const line = wanted({ DemandBillNo: 'XQ1,XQ2' })
  addToLine(line, wanted({ DemandBillNo: 'XQ2,XQ3', DemandCount: 60 }))
  expect(demandBills([line, wanted({})])).toEqual(['XQ1', 'XQ2', 'XQ3'])
  expect(purchaseItem(line)).toMatchObject({ PurchaseCount: 300, SingleAmount: '30.5' })
})

test('merging would lose another date, batch or price', () => {
  const others = [{}, { ProductionDate: '2026-05-02' }, { BatchNo: 'B' }, { SingleAmount: 30 }]
  expect(others.map((other) => differsInBatchOrPrice(wanted({}), wanted(other)))).toEqual([
    false,
    true,
    true,
    true,
  ])
})
