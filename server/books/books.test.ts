import { expect, test } from 'vitest'
import type { Request } from '../../src/records'
import { testServers } from '../testing/testServers'

test('sales reports show the present quality report of each batch', () => {
  const { on } = testServers()
  const post = on('office')
  const [plan] = post('/api/Produce/QueryProduceDetections', { PageSize: 100 }).ArrayData.filter(
    ({ ProductName }) => ProductName === '绿豆饼',
  )
  const stored = post('/api/Product/QueryProductStorages', { PageSize: 1000 }).ArrayData
  const cakes = stored.filter(({ Name, Brand }) => Name === '绿豆饼' && Brand === '禾溪谷')
  const checked = cakes.find(({ ProduceBatchNo }) => ProduceBatchNo === plan.BatchNo)
  const other = cakes.find(
    ({ ProductPackageID, ProduceBatchNo, SurplusCount }) =>
      ProductPackageID === checked?.ProductPackageID &&
      ProduceBatchNo !== plan.BatchNo &&
      SurplusCount > 0,
  )
  const OutItems = [
    { StorageID: checked?.StorageID, OutCount: 2 },
    { StorageID: other?.StorageID, OutCount: 1 },
  ]
  post('/api/bill/CreateSaleBill', {
    SalerID: 8010,
    BillTime: '2020-01-05 10:00:00',
    AccountID: 31,
    Items: [
      {
        ProductPackageID: checked?.ProductPackageID,
        SaleCount: 3,
        SingleAmount: 0,
        OutItemJson: JSON.stringify(OutItems),
      },
    ],
  } as unknown as Request<'/api/bill/CreateSaleBill'>)

  const days = { BillSTime: '2020-01-05', BillETime: '2020-01-06' }
  const results = () =>
    [
      post('/api/bill/ProductStorageSaleOutItems', days).ArrayData,
      post('/api/Product/QueryProductStorageDateSaleLogs', { ...days, Type: '' }).ArrayData,
    ].map((rows) =>
      rows.map(({ OutCount, FactoryReportResult }) => [OutCount, FactoryReportResult]),
    )

  const both = (result: string) => [
    [2, result],
    [1, '合格'],
  ]
  expect(results()).toEqual([both('合格'), both('合格')])
  post('/api/produce/SaveProduceDetection', {
    ...plan,
    DetectionID: plan.ID,
    StepName: '质检',
    FactoryReportResult: '不合格',
  })
  expect(results()).toEqual([both('不合格'), both('不合格')])
})

test('a cleaning whose shares do not add up takes nothing', () => {
  const { on } = testServers()
  const post = on('office')
  const query = { ItemType: '消杀剂', PageNum: 1 }
  const stock = () => post('/api/Storage/StorageItemsCount', query).ArrayData
  const [{ ItemID, SurplusCount }] = stock()
  const [batch] = post('/api/storage/StoragePurchaseItemByItemID', { ItemID, HaveSurplus: 1 })
  const clean = (UseCount: number, OutCount: number) =>
    post('/api/Ledger/CreateClearningLog', {
      Area: '冷却间',
      ConsumablesJson: JSON.stringify([
        { ItemID, UseCount, OutItemJson: JSON.stringify([{ ID: batch.ID, OutCount }]) },
      ]),
    })
  expect(() => clean(10, 9)).toThrow('不一致')
  expect(() => clean(13, 13)).toThrow('库存不足')
  expect(stock()[0].SurplusCount).toBe(SurplusCount)
  clean(2.5, 2.5)
  const used = { ItemType: '消杀剂', LogType: '扣减' } as const
  expect(post('/api/Storage/StorageItemLogs', used).ArrayData[0].CountChange).toBe(-2.5)
})
