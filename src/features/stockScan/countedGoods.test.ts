import { expect, test, vi } from 'vitest'
import type { CodesCheckResult } from '@/records/stockScans'
import { formatTime } from '@/utils/QLib/dates'
import { missingGoods, traceCount } from './countedGoods'
import { scannedStock } from './goods'

const box = { BatchNo: '0302', ProductName: '绿豆饼', PackageUnit: '盒' }

/** The result of counting a carton of 6 kg and half a box of 2 kg, with this many cartons in stock. */
const found = (cartons: number) =>
  ({
    Products: [
      {
        PlanProducts: [
          { StorageID: 1, Count: 1, SurplusCount: cartons, PackageWeight: 6 },
          { StorageID: 1, Count: 0.5, SurplusCount: cartons * 3, PackageWeight: 2, ...box },
        ],
      },
    ],
  }) as CodesCheckResult

test.each([
  ['as it was counted', 4, 1.1667, { seen: '库存已与盘点结果一致' }],
  ['as it was before', 4, 4, 'notFound'],
  ['unchanged a moment after the count', 4, 4, 'untraceable', formatTime(new Date())],
  ['of another number since', 4, 3, 'untraceable'],
  ['the same before and after', 1.1667, 1.1667, 'untraceable'],
])('stock that is %s', async (_, before, now, expected, sentAt = '2026-03-02 08:00:00') => {
  vi.spyOn(scannedStock, 'check').mockResolvedValue(found(now))
  const sent = { TaskID: '', Codes: ['a', 'b'], fields: {}, found: found(before) }
  expect(await traceCount(sent, sentAt)).toEqual(expected)
})

test('a count names missing goods, however large the packages are', () => {
  expect(missingGoods(found(4))).toEqual(['【0302】绿豆饼 盘亏 8.5盒'])
  expect(missingGoods(found(1.1667))).toEqual([])
  expect(missingGoods(found(1))).toEqual([])
  // One of 24 bags, which servers know as 0.0417 boxes.
  const bag = { StorageID: 2, Count: 1, SurplusCount: 1.0008, PackageWeight: 0.25 }
  const goods = (one: object) => ({ Products: [{ PlanProducts: [one] }] }) as CodesCheckResult
  expect(missingGoods(goods(bag))).toEqual([])
  const ProductPackageName = '2级 1箱:240枚(50g) 计量:12kg'
  const eggs = { StorageID: 3, Count: 1, SurplusCount: 1.0042, PackageWeight: 12 }
  expect(missingGoods(goods({ ...eggs, ProductPackageName }))).toHaveLength(1)
})
