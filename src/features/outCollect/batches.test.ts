import { expect, test } from 'vitest'
import type { WaitOutItem } from '@/records/saleOut'
import type { SaleLine } from '@/utils/device/taskTables'
import { levelsOf } from '@/utils/QLib/packages'
import {
  batchLine,
  inLevels,
  missingOf,
  shareRefusal,
  stockUnits,
  toSubmittedLine,
  withPackageSize,
} from './batches'

const stockOf = (SurplusCount: number) =>
  ({ StorageID: 1, SurplusCount, PackageWeight: 1.5, LiteWeight: 0.5 }) as WaitOutItem

const share = (SurplusCount: number, ...counts: string[]) => ({
  stock: stockOf(SurplusCount),
  counts,
  OutRemark: '',
})

const taking = (SaleCount: number, ...ProductStorageItems: ReturnType<typeof share>[]) => {
  const line = batchLine({ ProductPackageRatio: '1盒:3袋', SaleCount } as SaleLine)
  line.CollectItems.push({ Code: '', ProducePlanID: '', ProduceBatchNo: '', ProductStorageItems })
  return line
}

test('four levels are counted in smallest units', () => {
  const levels = levelsOf('1托盘:40箱:4提:6杯')
  expect(levels.map(({ size }) => size)).toEqual([960, 24, 6, 1])
  expect(inLevels(959, levels)).toBe('39箱3提5杯')
  expect(inLevels(180.6, levelsOf('1桶:60.2公斤'))).toBe('3桶')
  expect(inLevels(2.2, levelsOf('1袋:0.5公斤'))).toBe('4袋0.2公斤')
})

test.each([
  ['three single bags are one box', 1, [1, 1, 1]],
  ['33.33 boxes are a hundred bags', 33.33, [99, 1]],
  ['0.6666 boxes are two bags', 0.6666, [2]],
])('%s', (_, SaleCount, bags) => {
  const line = taking(SaleCount, ...bags.map((count) => share(40, '', `${count}`)))
  expect(missingOf(line)).toBe(0)
  expect(line.CollectCount).toBe(SaleCount)
})

test('a rounded stock can be shipped completely, but no more than the demand', () => {
  const levels = levelsOf('1盒:3袋')
  expect(shareRefusal(share(33.33, '33', '1'), levels, 100)).toBeUndefined()
  expect(shareRefusal(share(33.33, '33', '2'), levels, 200)).toContain('库存')
  expect(shareRefusal(share(33.33, '33', '1'), levels, 99)).toContain('需求')
  expect(shareRefusal(share(0.6666, '', '2'), levels, 2)).toBeUndefined()
  const { OutItemJson } = toSubmittedLine(taking(33.33, share(33.33, '33', '1')))
  expect(JSON.parse(OutItemJson)).toEqual([{ StorageID: 1, OutCount: 33.333333, OutRemark: '' }])
})

test('half a box of ten bags can be typed as such, but not that of three', () => {
  const refusal = (ratio: string) => shareRefusal(share(40, '0.5'), levelsOf(ratio), 10)
  expect(refusal('1盒:10袋')).toBeUndefined()
  expect(refusal('1盒:3袋')).toContain('整数')
})

test('half a barrel of goods sold by weight is neither rounded nor exceeded', () => {
  const levels = levelsOf('1桶:125kg')
  const half = (kg: string) => ({
    ...share(0, '', kg),
    stock: { SurplusCount: 0.5, PackageWeight: 125, LiteWeight: 1 } as WaitOutItem,
  })
  const missing = missingOf(
    batchLine({ ProductPackageRatio: '1桶:125kg', SaleCount: 0.5 } as SaleLine),
  )
  expect(missing).toBe(62.5)
  expect(shareRefusal(half('62.5'), levels, missing)).toBeUndefined()
  expect(shareRefusal(half('63'), levels, missing)).toContain('库存')
  const stock = { ...half('').stock, SurplusCount: 1 }
  for (const counts of [['', '62.5'], ['0.5']])
    expect(shareRefusal({ ...half(''), stock, counts }, levels, 125)).toBeUndefined()
})

test('whole barrels of 190.5 kg leave as such', () => {
  const ProductPackageRatio = '1桶:190.5公斤'
  const stock = { SurplusCount: 10, PackageWeight: 190.5, LiteWeight: 1 } as WaitOutItem
  const line = batchLine({ ProductPackageRatio, SaleCount: 4 } as SaleLine)
  const ProductStorageItems = [{ stock, counts: ['4'], OutRemark: '' }]
  line.CollectItems.push({ Code: '', ProducePlanID: '', ProduceBatchNo: '', ProductStorageItems })
  expect(missingOf(line)).toBe(0)
  expect(JSON.parse(toSubmittedLine(line).OutItemJson)).toMatchObject([{ OutCount: 4 }])

  const loose = batchLine({ ProductPackageRatio: '1公斤', SaleCount: 381 } as SaleLine)
  const taken = [{ ...ProductStorageItems[0], counts: ['381'] }]
  loose.CollectItems.push({ ...line.CollectItems[0], ProductStorageItems: taken })
  expect(JSON.parse(toSubmittedLine(loose).OutItemJson)).toMatchObject([{ OutCount: 2 }])
})

test('goods without weights are counted in the packages of their stock', () => {
  const stock = {
    StorageID: 1,
    SurplusCount: 4,
    PackageUnit: '盒',
    PackageWeight: 0,
    LiteWeight: 0,
  }
  const levels = levelsOf('1箱:2盒:3袋')
  expect(stockUnits(withPackageSize(stock as WaitOutItem, levels), levels)).toBe(12)
})
