import { expect, test } from 'vitest'
import type { DeductionModel } from '../../src/records/stock'
import { daysAgo } from '../clock'
import { dividedCompany, testServers } from '../testing/testServers'

const BillTime = '2025-03-04 10:00'
const head = (DeductionModel: DeductionModel) => ({ BillTime, DeductionModel })
const checker = { Checker: '', CheckerID: '' } as const
const breaker = { Breakager: '', BreakagerID: '' } as const
const places = { factoryGoods: 413, factoryMaterials: 414, otherGoods: 415, otherMaterials: 416 }
const route = (OutWarehouseID: number, InWarehouseID: number) => ({
  OutWarehouseID,
  InWarehouseID,
  OutWarehouseName: '',
  InWarehouseName: '',
  OutStoreID: 0,
  InStoreID: 0,
  Transfer: '石建军',
  TransferID: 305,
})

function materials(keyword: string) {
  const { on } = testServers()
  const post = on('A')
  const item = () => post('/api/Storage/StorageItemsCount', { Keyword: keyword }).ArrayData[0]
  const batches = () =>
    post('/api/storage/StoragePurchaseItemByItemID', { ItemID: item().ItemID, HaveSurplus: 1 })
  return { post, item, batches }
}

test('a material is counted and then broken to exactly nothing', () => {
  const { post, item, batches } = materials('糖桂花')
  const byHand = (count: number) =>
    JSON.stringify(batches().map(({ ID }) => ({ ID, OutCount: count, OutRemark: '' })))
  const check = (OutItemJson: string) =>
    post('/api/bill/CreateStorageCheckBill', {
      ...head('Config'),
      ...checker,
      Items: [{ ...item(), CheckCount: 98, OutItemJson }],
    })
  expect(item().SurplusCount).toBe(100)
  expect(() => check(byHand(2))).toThrow('不一致')
  expect(() => check(byHand(0))).toThrow('大于0')
  expect(item().SurplusCount).toBe(100)
  check(byHand(1))
  expect(batches().map(({ SurplusCount }) => SurplusCount)).toEqual([59, 39])

  post('/api/bill/CreateStorageBreakageBill', {
    ...head('Config'),
    ...breaker,
    Items: [{ ...item(), BreakageCount: 98, OutItemJson: '' }],
  })
  expect(batches()).toEqual([])
  const { ItemID } = item()
  expect(post('/api/Bill/StorageBreakageBillAndItems', {}).ArrayData[0]).toMatchObject({
    Breakager: '沈清和',
    LoseAmount: 1813,
    Items: [{ BreakageCount: 98, StorageAvgAmount: 18.5 }],
  })
  const logs = post('/api/Storage/StorageItemLogs', { ItemID }).ArrayData
  expect(logs.map(({ CountChange }) => CountChange).sort()).toEqual([-1, -1, -39, -59, 40, 60])
})

test('goods are counted by packages: a loss leaves, a gain comes to the batch that is named', () => {
  const post = testServers().on('A')
  const rows = () =>
    post('/api/Product/QueryProductStoragesGroupByPackage', { Keyword: '核桃桃酥' }).ArrayData
  const [one, other] = rows()
  const batchOf = (ProductPackageID: string) =>
    post('/api/product/QueryProductStorageByProduceID', { ProductPackageID })[0]
  const share = (StorageID: number, count: object) =>
    JSON.stringify([{ StorageID, ...count, OutRemark: '' }])
  const third = 1 / 3
  post('/api/bill/CreateProductStorageCheckBill', {
    ...head('Config'),
    ...checker,
    Items: [
      {
        ...one,
        CheckCount: one.SurplusCount - third,
        ItemChangeJson: share(batchOf(one.ProductPackageID).StorageID, { OutCount: third }),
      },
      {
        ...other,
        CheckCount: other.SurplusCount + 2,
        ItemChangeJson: share(batchOf(other.ProductPackageID).StorageID, { InCount: 2 }),
      },
    ],
  })
  expect(rows()[0].SurplusCount).toBeCloseTo(one.SurplusCount - third, 10)
  expect(rows()[1].SurplusCount).toBe(other.SurplusCount + 2)
  const { ProductID } = one
  const [item] = post('/api/Bill/QueryProductStorageCheckBillItems', {
    ItemID: '',
    ProductID,
  }).ArrayData
  expect(item).toMatchObject({ SurplusCount: one.SurplusCount, Checker: '沈清和' })
})

test('a transfer takes goods from its own warehouse, even if another has the same name', () => {
  const { post, item, batches } = materials('低筋小麦粉')
  const [{ ID, WarehouseID, SurplusCount: oldest }, second] = batches()
  const transfer = (out: number, into: number, OutItemJson = '') =>
    post('/api/bill/CreateStorageTransferBill', {
      ...head(OutItemJson ? 'Config' : 'CreateTime'),
      ...route(out, into),
      Items: [{ ...item(), SourceSurplusCount: oldest, TransferCount: 20, OutItemJson }],
    })
  expect(() => transfer(WarehouseID, WarehouseID)).toThrow('不能相同')
  transfer(WarehouseID, places.factoryMaterials)
  transfer(places.factoryMaterials, places.otherMaterials)
  const elsewhere = JSON.stringify([{ ID: second.ID, OutCount: 20 }])
  expect(() => transfer(places.otherMaterials, WarehouseID, elsewhere)).toThrow('不在')
  const [bill] = post('/api/Bill/StorageTransferBillAndItems', {}).ArrayData
  expect(bill).toMatchObject({ OutWarehouseName: '原料库', InWarehouseName: '原料库' })
  expect(bill.OutStoreID).not.toBe(bill.InStoreID)
  const there = batches().filter((batch) => batch.WarehouseID === places.otherMaterials)
  expect(there.map(({ SurplusCount }) => SurplusCount)).toEqual([oldest, 20 - oldest])
  expect(batches().some((batch) => batch.ID === ID)).toBe(false)
})

test('a picking is listed with goods or with materials, and costs what was used', () => {
  const { post, item, batches } = materials('核桃仁')
  const [{ ID }] = batches()
  const picked = { PickingTime: BillTime, Pickinger: '', PickingerID: '' } as const
  const pick = (OutItemJson: string) =>
    post('/api/Storage/CreateCustomStoragePickings', [
      { ...item(), ...picked, PickingCount: 3, OutItemJson },
    ])
  expect(() => pick('')).toThrow('【核桃仁】请配置')
  pick(JSON.stringify([{ ID, OutCount: 3 }]))
  const list = (where: object) => post('/api/produce/QueryProducePlanPickings', where).ArrayData
  const known = { PickingCount: 3, PutCount: 3, SingleAmount: 380, Unit: '箱' }
  expect(list({})[0]).toMatchObject(known)
  expect(list({ ItemSource: 'ProductItem' })).not.toContainEqual(expect.objectContaining(known))
})

test("materials that were never bought have no stock, and an empty count isn't 0", () => {
  const { post, item } = materials('抹茶粉')
  const { ItemID } = item()
  expect(post('/api/storage/StorageSingleItemCount', { ItemID })).toBeNull()
  const Items = [{ ...item(), CheckCount: '' as never }]
  const bill = { ...head('CreateTime'), ...checker, Items }
  expect(() => post('/api/bill/CreateStorageCheckBill', bill)).toThrow('未填写')
})

test('all records of an event have the same time, in both companies', () => {
  const toTheMinute = (times: string[]) => [...new Set(times.map((time) => time.slice(0, 16)))]
  for (const post of [testServers().on('A'), dividedCompany().as('cangguan')]) {
    const [item] = post('/api/Storage/StorageItemsCount', { Keyword: '白砂糖' }).ArrayData
    // Found yesterday, and entered today.
    post('/api/bill/CreateStorageBreakageBill', {
      ...{ ...head('CreateTime'), ...breaker, BillTime: daysAgo(1, '17:45') },
      Items: [{ ...item, BreakageCount: 1, OutItemJson: '' }],
    })
    const logs = [
      ...post('/api/Storage/StorageItemLogs', {}).ArrayData,
      ...post('/api/Product/QueryProductItemLogs', {}).ArrayData,
    ]
    const bills = [
      ...post('/api/Bill/StorageCheckBillAndItems', {}).ArrayData,
      ...post('/api/Bill/StorageBreakageBillAndItems', {}).ArrayData,
      ...post('/api/Bill/StorageTransferBillAndItems', {}).ArrayData,
      ...post('/api/Bill/QueryProductStorageCheckBillsIncludeItems', {}).ArrayData,
      ...post('/api/Bill/QueryProductStorageBreakageBillsIncludeItems', {}).ArrayData,
      ...post('/api/Bill/QueryProductStorageTransferBillsIncludeItems', {}).ArrayData,
    ]
    expect(bills.length).toBeGreaterThanOrEqual(7)
    for (const { BillNo, BillTime, Items } of bills) {
      const changes = logs.filter((log) => log.CorrelationBillNo === BillNo)
      expect(toTheMinute(changes.map(({ LogTime }) => LogTime))).toEqual([BillTime])
      expect(toTheMinute(Items.map(({ CreateTime }) => CreateTime))).toEqual([BillTime])
    }

    const plans = post('/api/produce/QueryProducePlanActions', { IsPickinged: 1 }).ArrayData
    for (const { ProducePlanID, PlanSteps } of plans) {
      const [picked] = PlanSteps.filter(({ StepName }) => StepName === '领料')
      const changes = logs.filter((log) => log.CorrelationBillNo === ProducePlanID)
      const taken = changes.filter(({ Desc }) => Desc === '生产领料')
      const items = post('/api/produce/QueryProducePlanPickings', { ProducePlanID }).ArrayData
      expect(new Set(taken.map(({ LogTime }) => LogTime))).toEqual(new Set([picked.ActionTime]))
      expect(new Set(items.map((one) => one.PickingTime))).toEqual(new Set([picked.ActionTime]))
    }
  }
})
