import { expect, test } from 'vitest'
import type { Reply, Request } from '../../src/records'
import type { NewSaleItem } from '../../src/records/sales'
import type { SettlementOrder } from '../../src/records/settlements'
import { demoCodes } from '../company/goods'
import { materials } from '../company/materials'
import { packageOf } from '../company/products'
import { settings } from '../company/settings'
import { stock } from '../stock'
import { anyTime, testServers } from '../testing/testServers'

const juice = 1007
const soyMilk = 1006
const cookies = 1001
const CustomerID = 8010

type Batch = Reply<'/api/product/QueryProductStorageByProduceID'>[number]

/** Returns a company with helpers that buy and sell, and that compare its figures. */
function office() {
  const { world, on } = testServers()
  const post = on('office')

  const inStock = (number: number, level: number) => {
    const { ProductPackageID } = packageOf(world, number, level)
    const where = { PageSize: 1000, HaveSurplus: 1 } as const
    const { ArrayData } = post('/api/Product/QueryProductStoragesGroupByPackage', where)
    return ArrayData.find((row) => row.ProductPackageID === ProductPackageID)?.SurplusCount ?? 0
  }
  const batches = (number: number, level = 2) => {
    const { ProductPackageID } = packageOf(world, number, level)
    const where = { ProductPackageID, HaveSurplus: 1, IsSale: 1 } as const
    return post('/api/product/QueryProductStorageByProduceID', where)
  }
  const line = (
    number: number,
    SingleAmount: number,
    picked: [batch: Batch | undefined, count: number][],
    fields: Partial<NewSaleItem> = {},
  ) => {
    const OutItems = picked.map(([batch, OutCount]) => ({
      StorageID: batch?.StorageID ?? 0,
      OutCount,
      OutRemark: '',
      Cost: 0,
    }))
    const SaleCount = OutItems.reduce((sum, { OutCount }) => sum + OutCount, 0)
    const { ProductPackageID } = packageOf(world, number, 2)
    const OutItemJson = JSON.stringify(OutItems)
    return { ProductPackageID, SaleCount, SingleAmount, OutItemJson, ...fields } as NewSaleItem
  }
  const bill = (Items: NewSaleItem[], money: Partial<SettlementOrder>, fields: object = {}) =>
    ({
      SalerID: CustomerID,
      BillTime: '',
      Items,
      AccountID: 31,
      ...money,
      ...fields,
    }) as unknown as Request<'/api/bill/CreateSaleBill'>
  const tasksOf = (DeviceID: string) =>
    on(DeviceID)('/api/Collect/QueryProductSaleTasks', { DeviceID }).ArrayData
  /** Scans and submits codes for a task, as a device does. */
  const scan = (SyncDeviceID: string, TaskID: string, codes: string[]) => {
    const Codes = codes.map((Code) => ({ Code }))
    const Products = [{ ProductID: 'P1001', CollectCount: Codes.length, Codes }]
    const task = { TaskID, Type: 1, SalerID: CustomerID, Saler: '', CreateTime: '', Products }
    const sent = { ...task, IsFromCode: 1, IsCloudTask: 1 } as const
    const result = on(SyncDeviceID)('/api/Collect/CheckProductSaleOutCollectTaskInfo', sent)
    return on(SyncDeviceID)('/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver', {
      ...result,
      IsFromCode: 1,
      IsSyncDevice: 1,
      SyncDeviceID,
    })
  }
  const money = () => {
    const [account] = post('/api/Store/QueryStoreAccounts', {}).ArrayData
    const buyer = post('/api/Customer/QureyCustomers', {}).ArrayData.find(
      ({ ID }) => ID === CustomerID,
    )
    const { AssetInfo } = post('/api/report/AppHomeStatistics', { Modules: ['AssetInfo'] })
    const { TotalAmount } = post('/api/report/DateSaleAmounts', { Type: '今日' })
    return {
      account: account.AccountBalance,
      buyerOwes: buyer?.DebtAmount ?? 0,
      customersOwe: AssetInfo?.CustomerDebt ?? 0,
      companyOwes: AssetInfo?.SupplierDebt ?? 0,
      soldToday: TotalAmount,
    }
  }
  type Money = ReturnType<typeof money>
  /** Returns by how much `act` changes the company's money. */
  const changed = (act: () => unknown) => {
    const before = money()
    act()
    const changes = Object.entries(money()).map(([name, amount]) => [
      name,
      Math.round((amount - before[name as keyof Money]) * 100) / 100,
    ])
    return Object.fromEntries(changes.filter(([, change]) => change))
  }
  return { world, on, post, inStock, batches, line, bill, tasksOf, scan, changed }
}

test('a sale by hand moves goods, debts and money as it says, or nothing', () => {
  const { post, inStock, batches, line, bill, changed } = office()
  const [first, second] = batches(juice).filter(({ SurplusCount }) => SurplusCount > 1)
  const small = [first, second].find(({ SurplusCount }) => SurplusCount === 2)
  const large = batches(juice).find(({ SurplusCount }) => SurplusCount > 4)
  const [soy] = batches(soyMilk)
  const lines = [
    line(juice, 96, [
      [small, 2],
      [large, 4],
    ]),
    line(soyMilk, 48, [[soy, 5]]),
  ]
  const terms = { TotalAmount: 816, DiscountAmount: 16, DebtAmount: 300, PaymentAmount: 500 }
  const sell = (items = lines, money: Partial<SettlementOrder> = terms, fields = {}) =>
    post('/api/bill/CreateSaleBill', bill(items, money, fields))

  const refused: [string, () => unknown][] = [
    ['收款账户', () => sell(lines, terms, { AccountID: undefined })],
    ['请选择客户', () => sell(lines, terms, { SalerID: 1 })],
    ['总额', () => sell(lines, { ...terms, TotalAmount: 800 })],
    ['之和', () => sell(lines, { ...terms, PaymentAmount: 400 })],
    [
      '库存不足',
      () => sell([line(juice, 96, [[small, 3]])], { PaymentAmount: 288, TotalAmount: 288 }),
    ],
    ['各批次', () => sell([line(juice, 96, [[small, 2]], { SaleCount: 1 })], {})],
    [
      '大于0',
      () =>
        sell(
          [
            line(juice, 96, [
              [small, -3],
              [large, 8],
            ]),
          ],
          {},
        ),
    ],
    ['大于0', () => sell([line(juice, 96, [], { SaleCount: 0 })], {})],
  ]
  const tryAll = () => {
    for (const [why, act] of refused) expect(act).toThrow(why)
  }
  expect(changed(tryAll)).toEqual({})
  expect([inStock(juice, 2), inStock(soyMilk, 2)]).toEqual([29, 26])

  const makeProduct = () => post('/api/product/CreateProduct', { Name: '杂粮饼', Type: '糕点' })
  expect(changed(makeProduct)).toEqual({})
  expect(changed(sell)).toEqual({
    account: 500,
    buyerOwes: 300,
    customersOwe: 300,
    soldToday: 816,
  })
  expect([inStock(juice, 2), inStock(soyMilk, 2)]).toEqual([23, 21])
  const [{ BillStatus, BillNo }] = post('/api/Bill/ProductStorageSaleBills', {}).ArrayData
  expect(BillStatus).toBe(1)
  const [settlement] = post('/api/Bill/QuerySaleSettlementBills', { Keyword: BillNo }).ArrayData
  const repay = (DebtRefundAmount: number, DebtRefundDiscountAmount = 0) =>
    post('/api/bill/CreateSaleDebtRefundBill', {
      SettlementBillNo: settlement.BillNo,
      DebtRefundAmount,
      DebtRefundDiscountAmount,
      AccountID: 31,
    } as Request<'/api/bill/CreateSaleDebtRefundBill'>)
  expect(changed(() => repay(299.7, 0.3))).toEqual({
    account: 299.4,
    buyerOwes: -299.7,
    customersOwe: -299.7,
  })
  expect(() => repay(0.4)).toThrow('0.30')
  repay(0.3)
  expect(post('/api/bill/ProductSaleBillInfo', { BillNo }).BillStatus).toBe(2)
})

test('goods locked by quality control are neither offered nor sold', () => {
  const { world, post, batches, line, bill } = office()
  const offered = batches(cookies, 3)
  const all = stock(world).filter(({ ItemID }) => ItemID === offered[0].ProductPackageID)
  const locked = all.find(({ ID }) => !offered.some(({ StorageID }) => StorageID === ID))
  expect(offered).toHaveLength(all.length - 1)
  const { ProductPackageID } = offered[0]
  const batch = { StorageID: locked?.ID } as Batch
  const sale = bill([line(cookies, 78, [[batch, 1]], { ProductPackageID })], {})
  expect(() => post('/api/bill/CreateSaleBill', sale)).toThrow('质检锁定')
})

test('if the company books stock late, a sale adds the missing quantity to its batch', () => {
  const { world, post, batches, line, bill } = office()
  settings(world).ProductSaleAutoInventory = '1'
  const [batch] = batches(soyMilk)
  const sale = bill([line(soyMilk, 48, [[batch, batch.SurplusCount + 2]])], {})
  post('/api/bill/CreateSaleBill', sale)
  expect(batches(soyMilk)).not.toContainEqual(
    expect.objectContaining({ StorageID: batch.StorageID }),
  )
})

test('thirds of a box can come from two batches', () => {
  const { post, batches, line, bill } = office()
  const [one, other] = batches(juice)
  const thirds = line(juice, 100, [
    [one, 0.33],
    [other, 0.33],
  ])
  post('/api/bill/CreateSaleBill', bill([thirds], {}))
  expect(post('/api/Bill/ProductStorageSaleBills', {}).ArrayData[0].TotalAmount).toBe(66)
})

test('an order gives no more than it waits for, and nothing to another customer', () => {
  const { post, batches, line, bill } = office()
  const [order] = post('/api/product/QueryProductDemandBills', {
    Status: '0,1,2,3',
    Keyword: '山楂汁 10箱',
  }).ArrayData
  const { BillNo: DemandBillNo, SalerID } = order
  const waiting = () =>
    post('/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo', { BillNo: DemandBillNo })
      .BillItems
  const [{ ID: DemandItemID }] = waiting()
  const items = (count: number) => [
    line(juice, 96, [[batches(juice).find(({ SurplusCount }) => SurplusCount >= count), count]], {
      DemandItemID,
    }),
  ]
  const sell = (count: number, fields = {}) =>
    post('/api/bill/CreateSaleBill', bill(items(count), {}, { SalerID, DemandBillNo, ...fields }))
  expect(() => sell(6, { SalerID: CustomerID })).toThrow('客户')
  sell(6)
  expect(() => sell(10)).toThrow('待发货 4箱')
  const task = bill(items(3), {}, { SalerID, DemandBillNo })
  post('/api/bill/CreateSaleCollectTask', task)
  expect(waiting()).toMatchObject([{ DemandCount: 10, SaleCount: 9 }])
  expect(() => sell(4)).toThrow('待发货 1箱')
  sell(1)
  expect(waiting()).toEqual([])
  expect(post('/api/product/QueryProductDemandBills', {}).ArrayData).toContainEqual(
    expect.objectContaining({ BillNo: DemandBillNo, Status: 3 }),
  )
})

test('a sale by scanning moves goods and money when its codes are submitted', () => {
  const { on, inStock, line, bill, changed, post, tasksOf, scan } = office()
  const before = inStock(cookies, 2)
  const Items = [line(cookies, 39, [], { SaleCount: 2 })]
  const money = { TotalAmount: 78, PaymentAmount: 78 }
  const publish = () => post('/api/bill/CreateSaleCollectTask', bill(Items, money))
  expect(changed(publish)).toEqual({})
  const [{ BillNo }] = tasksOf('A')
  on('A')('/api/collect/ProductSaleTaskMarkSync', { BillNo, DeviceID: 'A' })
  expect(tasksOf('B')).not.toContainEqual(expect.objectContaining({ BillNo }))
  const ship = () => scan('A', BillNo, demoCodes.boxes)
  expect(changed(ship)).toEqual({ account: 78, soldToday: 78 })
  expect(ship).toThrow('已销售')
  expect([inStock(cookies, 3), inStock(cookies, 2)]).toEqual([6, before])
})

test('a task goes from device to device, and only the one that has it ships it', () => {
  const { on, post, line, bill, tasksOf, scan } = office()
  const [first, second] = ['PDA-2024-1', 'PDA-2024-2']
  const Items = [line(cookies, 39, [], { SaleCount: 2 })]
  post('/api/bill/CreateSaleCollectTask', bill(Items, {}, { SyncDeviceID: first }))
  const [{ BillNo }] = tasksOf(first)
  const isOffered = (device: string) => tasksOf(device).some((task) => task.BillNo === BillNo)
  const take = (DeviceID: string) =>
    on(DeviceID)('/api/collect/ProductSaleTaskMarkSync', { BillNo, DeviceID })
  const release = (device: string) =>
    on(device)('/api/collect/ProductSaleTaskCancleMarkSync', { BillNo })
  const assign = (DeviceID: string, Cover: 0 | 1) =>
    post('/api/Collect/DispatchSaleBillToCollectDevice', { BillNo, DeviceID, Cover })
  const remove = () => post('/api/bill/DelSaleBill', { BillNo })

  expect([isOffered(first), isOffered(second)]).toEqual([true, false])
  expect(() => take(second)).toThrow('其他设备')
  take(first)
  for (const change of [() => assign(second, 1), remove]) expect(change).toThrow('已被设备同步')
  release('office')
  expect(() => assign(second, 0)).toThrow('已指派')
  assign(second, 1)
  expect(() => scan(first, BillNo, demoCodes.boxes)).toThrow('其他设备')
  take(second)
  release(first)
  expect([isOffered(first), isOffered(second)]).toEqual([false, true])
  release(second)
  expect(isOffered(first)).toBe(false)
  release('office')
  expect(isOffered(first)).toBe(true)
  remove()
  expect(() => scan(second, BillNo, demoCodes.boxes)).toThrow('已删除')
})

test('codes that were held back join their bill when they leave', () => {
  const { world, post, line, bill, tasksOf, scan, changed } = office()
  const Items = [line(cookies, 39, [], { SaleCount: 2 })]
  const money = { TotalAmount: 78, DebtAmount: 50, PaymentAmount: 28 }
  post('/api/bill/CreateSaleCollectTask', bill(Items, money))
  const [{ BillNo }] = tasksOf('A')
  const [box] = demoCodes.boxes
  let shipment: unknown
  const ship = () => {
    shipment = scan('A', BillNo, [box, demoCodes.locked])
  }
  expect(changed(ship)).toEqual({ buyerOwes: 39, customersOwe: 39, soldToday: 39 })
  settings(world).QualityLock = '0'
  const shipRest = () => scan('A', `${BillNo}_${shipment}`, [demoCodes.locked])
  expect(changed(shipRest)).toEqual({ account: 28, buyerOwes: 11, customersOwe: 11, soldToday: 39 })
  expect(post('/api/Bill/SaleBillItems', { BillNo }).ArrayData).toMatchObject([{ SaleCount: 2 }])
})

test('no more is loaded than has left', () => {
  const { post, batches, line, bill } = office()
  const [batch] = batches(soyMilk)
  // The second line is free.
  post(
    '/api/bill/CreateSaleBill',
    bill([line(soyMilk, 48, [[batch, 7]]), line(soyMilk, 0, [[batch, 3]])], {}),
  )
  const [{ BillNo: SaleBillNo }] = post('/api/Bill/ProductStorageSaleBills', {}).ArrayData
  const waiting = () =>
    post('/api/bill/QueryAvailableProductSaleTransportItemsBySaleBillNo', { SaleBillNo })
  const load = (...counts: number[]) => {
    const items = waiting()
    const head = { Responsible: '', TransportType: '', CardID: '', TransportTime: '', To: '' }
    const Items = counts.map((Count, index) => ({ ...items[index], Count, Remark: '' }))
    const sent = { ...head, Remark: '', SaleBillNo, Items }
    post('/api/bill/CreateProductSaleTransportBill', sent)
  }
  load(6)
  expect(() => load(10)).toThrow('剩余可装 4箱')
  load(1, 3)
  expect(waiting()).toEqual([])
  expect(post('/api/bill/ProductSaleBillInfo', { BillNo: SaleBillNo }).TransportCount).toBe(2)
})

test('a purchase creates batches with prices for their smallest units', () => {
  const { world, post, changed } = office()
  const materialID = (name: string) =>
    materials(world).find(({ ItemName }) => ItemName === name)?.ItemID ?? ''
  const [flour, syrup] = ['低筋小麦粉', '糖桂花'].map(materialID)
  const left = (ItemID: string) =>
    post('/api/storage/StorageSingleItemCount', { ItemID })?.SurplusCount ?? 0
  const item = (ItemID: string, PurchaseCount: number, SingleAmount: string) => ({
    ItemID,
    PurchaseCount,
    SingleAmount,
    BatchNo: '20260105',
    ProductionDate: '2026-01-05',
    ExpireMon: '12',
    Checked: 'off',
  })
  const sent = {
    BillNo: 'HX-7',
    SupplierID: '901',
    WarehouseID: 401,
    BillTime: '',
    TotalAmount: 11050,
    DiscountAmount: 50,
    DebtAmount: 3000,
    PaymentAmount: 8000,
    StoreAccount: '清河农商银行基本户',
    Items: [item(flour, 80, '4600'), item(syrup, 100, '55.5')],
  } as unknown as Request<'/api/bill/CreatePurchaseBill'>
  const buy = (change = {}) => post('/api/bill/CreatePurchaseBill', { ...sent, ...change })

  expect(() => buy({ Items: [item(flour, -80, '4600')] })).toThrow('小于0')
  expect(() => buy({ DebtAmount: 0 })).toThrow('之和')
  const [bags, bottles] = [left(flour), left(syrup)]
  expect(changed(buy)).toEqual({ account: -8000, companyOwes: 3000 })
  expect([left(flour), left(syrup)]).toEqual([bags + 80, bottles + 100])
  expect(() => buy()).toThrow('HX-7 已存在')
  const lines = post('/api/Bill/StoragePurchaseItems', { BillNo: 'HX-7' }).ArrayData
  expect(lines).toMatchObject([{ SingleAmount: 115, AcceptanceStatus: 0 }, { SingleAmount: 18.5 }])
  expect(
    post('/api/Bill/StoragePurchaseBillsIncludeItems', { ...anyTime, Status: '1' }).ArrayData[0],
  ).toMatchObject({
    BillNo: 'HX-7',
    DebtAmount: 3000,
    Items: [{ PurchaseCount: 80 }, { PurchaseCount: 100 }],
  })
})

test('a sale taken back in parts leaves stock, account and debt as they were, and is cancelled', () => {
  const { post, inStock, batches, line, bill, changed } = office()
  const [soy] = batches(soyMilk).filter(({ SurplusCount }) => SurplusCount >= 5)
  const before = inStock(soyMilk, 2)
  const money = changed(() => {
    const terms = { TotalAmount: 240, DiscountAmount: 40, DebtAmount: 100, PaymentAmount: 100 }
    post('/api/bill/CreateSaleBill', bill([line(soyMilk, 48, [[soy, 5]])], terms))
    const [{ BillNo }] = post('/api/Bill/ProductStorageSaleBills', {}).ArrayData
    const back = (RevokeCount: number, offset: number, discount: number, payment: number) => {
      const { Items } = post('/api/bill/SaleBillAndOutItems', { BillNo })
      post('/api/bill/CreateSaleRevokeBill', {
        SaleBillNo: BillNo,
        RepaymentAmount: RevokeCount * 48,
        DebtOffsetAmount: offset,
        RevokeDiscountAmount: discount,
        RevokeInComeAmount: payment,
        StoreAccount: '',
        AccountID: 31,
        StoreRemark: '',
        Items: Items.map((item) => ({ ...item, RevokeCount, RevokeRemark: '' })),
      })
    }
    back(1, 48, 0, 0)
    expect(() => back(5, 52, 0, 188)).toThrow('剩余可退 4箱')
    expect(() => back(4, 100, 0, 92)).toThrow('剩余挂账为 ¥52.00')
    back(4, 52, 40, 100)
    expect(post('/api/bill/ProductSaleBillInfo', { BillNo }).BillStatus).toBe(-1)
    expect(post('/api/bill/QuerySaleRevokeBills', { SaleBillNo: BillNo })).toMatchObject([
      { BillInfo: { RevokeInComeAmount: 100 }, BillItems: [{ HisRevokeCount: 1, RevokeCount: 4 }] },
      { BillInfo: { DebtOffsetAmount: 48 }, BillItems: [{ HisRevokeCount: 0, RevokeCount: 1 }] },
    ])
  })
  expect(inStock(soyMilk, 2)).toBe(before)
  expect(money).toEqual({})
})
