import { expect, test } from 'vitest'
import { PlanStatus } from '../../src/records/produce'
import { demoCodes } from '../company/goods'
import { detections } from '../produce/detections'
import { ledger } from '../scans/ledger'
import { anyTime, testServers } from '../testing/testServers'
import { stock } from './index'

const eggs = 'M2011'

test('expired or rejected stock is listed, but not offered for use', () => {
  const post = testServers().on('A')
  const batches = (IsPicking: 1 | '0') =>
    post('/api/storage/StoragePurchaseItemByItemID', { ItemID: eggs, HaveSurplus: 1, IsPicking })
  const [old, ...fresh] = batches('0')
  expect(old.Status).toBe(0)
  expect(batches(1)).toEqual(fresh)

  const [{ ID: StorageItemID }] = fresh
  const verdict = {
    StorageItemID: String(StorageItemID),
    AcceptanceStatus: '-1',
    AcceptanceRemark: '破损',
  } as const
  post('/api/storage/StoragePurchaseItemAcceptance', verdict)
  expect(batches(1)).toEqual(fresh.slice(1))

  const plans = post('/api/produce/QueryProducePlans', { PageSize: 99 }).ArrayData
  const cakes = plans.find(
    ({ ProductID, PlanStatus: status }) => ProductID === 'P1002' && status === PlanStatus.created,
  )
  const lines = post('/api/produce/CheckPicking', { ProducePlanID: cakes?.ProducePlanID ?? '' })
  const left = batches(1).reduce((sum, { SurplusCount }) => sum + SurplusCount, 0)
  expect(lines.find(({ ItemID }) => ItemID === eggs)?.SurplusCount).toBeCloseTo(left)
})

test('picking locked goods is refused with the reason', () => {
  const { world, on } = testServers()
  const post = on('A')
  const { StorageID } = ledger(world)[demoCodes.locked]
  const [{ ItemID: ProductPackageID }] = stock(world).filter(({ ID }) => ID === StorageID)
  const [listed] = post('/api/Product/QueryProductStoragesGroupByPackage', {
    ...anyTime,
    PageSize: 99,
  }).ArrayData.filter((row) => row.ProductPackageID === ProductPackageID)

  const pick = () =>
    post('/api/Product/CreateCustomStoragePickings', [
      {
        ...listed,
        ...{ ItemID: ProductPackageID, PickingCount: 1, PickingTime: '', Pickinger: '' },
        ...{ PickingerID: '', OutItemJson: JSON.stringify([{ StorageID, OutCount: 1 }]) },
      },
    ])
  expect(pick).toThrow(/【核桃桃酥】批次 \d+ 质检锁定/)
  const CodesCheckResult = post('/api/Collect/CheckProductStorageCodes', {
    Codes: [{ Code: demoCodes.locked }],
  })
  expect(() =>
    post('/api/Collect/SubmitProductStorageScanPicking', { CodesCheckResult, Remark: '' }),
  ).toThrow(`${demoCodes.locked} 质检锁定`)
})

test('a batch that was found bad is not for sale', () => {
  const { world, on } = testServers()
  const post = on('A')
  const [made] = post('/api/produce/QueryProducePlans', { PlanStatus: '3,4' }).ArrayData
  const { ProductPackageID } = made
  const offered = () =>
    post('/api/product/QueryProductStorageByProduceID', {
      ProductPackageID,
      HaveSurplus: 1,
      IsSale: 1,
    }).map(({ ProduceBatchNo }) => ProduceBatchNo)
  const states = () =>
    post('/api/Product/QueryBatchProductStorageItems', { ProductID: made.ProductID, StoreID: '' })
      .ArrayData.filter(({ ProduceBatchNo }) => ProduceBatchNo === made.BatchNo)
      .map(({ Status }) => Status)
  expect(offered()).toContain(made.BatchNo)
  expect(states()).toEqual([1])
  const [report] = detections(world).filter((one) => one.ProducePlanID === made.ProducePlanID)
  report.FactoryReportResult = '不合格'
  expect(offered()).not.toContain(made.BatchNo)
  expect(states()).toEqual(['不合格'])
})

test('a code shows how to store its product, and whether its batch has failed', () => {
  const post = testServers().on('A')
  const read = (Code: string) => post('/api/TraceCode/QueryCodeInfo', { Code })?.Produce
  expect(read(demoCodes.bag)?.Remark).toBe('')
  expect(read(demoCodes.locked)?.Remark).toContain('质检不合格')
  const CustomTags = JSON.stringify({ 储存条件: '冷冻' })
  post('/api/product/ModifyProduct', { ProductID: 'P1001', CustomTags })
  expect(read(demoCodes.bag)?.ProductInfo).toBe(CustomTags)
})
