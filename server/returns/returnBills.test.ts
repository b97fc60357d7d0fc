import { expect, test } from 'vitest'
import type { Request } from '../../src/records'
import type { RevokeInShare } from '../../src/records/returnBills'
import type { NewSaleItem } from '../../src/records/sales'
import type { SettlementOrder } from '../../src/records/settlements'
import { demoCodes, openingCode } from '../company/goods'
import { warehouses } from '../company/places'
import { packageOf } from '../company/products'
import { settings } from '../company/settings'
import { owed } from '../money/settlements'
import { saleBill } from '../sales/saleBills'
import { ledger } from '../scans/ledger'
import { testServers } from '../testing/testServers'

const juice = 1007
const CustomerID = 8010
const REGISTER = '/api/bill/CreateProductStorageRevokeBill'
const StoreAccount = '清河农商银行基本户'
const PUBLISH = '/api/bill/CreateProductStorageRevokeBillCollectTask'

/** Returns a company with helpers that sell goods and take them back. */
function office() {
  const { world, on } = testServers()
  const post = on('office')
  const [store] = warehouses(world).filter(({ Name }) => Name === '成品常温库')
  const { ProductPackageID } = packageOf(world, juice, 2)
  const batches = (WarehouseID?: number) =>
    post('/api/product/QueryProductStorageByProduceID', { ProductPackageID, WarehouseID })
  const inStock = (WarehouseID?: number) =>
    batches(WarehouseID).reduce((sum, { SurplusCount }) => sum + SurplusCount, 0)
  const money = () => ({
    account: post('/api/Store/QueryStoreAccounts', {}).ArrayData[0].AccountBalance,
    owed: owed(world, 'return'),
  })
  const returns = () =>
    post('/api/Bill/QueryProductStorageRevokeBillsIncludeItems', { PageSize: 50 }).ArrayData
  const requests = () =>
    post('/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems', {}).ArrayData

  /** Sells packages at 96 yuan each, on credit by default. */
  function sell(count: number, terms: Partial<SettlementOrder> = {}) {
    const batch = batches().find(({ SurplusCount }) => SurplusCount >= count)
    const OutItemJson = JSON.stringify([{ StorageID: batch?.StorageID, OutCount: count }])
    const item = { ProductPackageID, SaleCount: count, SingleAmount: 96, OutItemJson }
    post('/api/bill/CreateSaleBill', {
      SalerID: CustomerID,
      BillTime: '',
      ...terms,
      Items: [item as NewSaleItem],
    } as unknown as Request<'/api/bill/CreateSaleBill'>)
    return post('/api/Bill/ProductStorageSaleBills', {}).ArrayData[0].BillNo
  }

  const line = (RevokeCount: number, InItems: Partial<RevokeInShare>[] = [], RevokePrice = 90) => ({
    ProductPackageID,
    RevokeCount,
    RevokePrice,
    InItems,
  })
  const bill = (Items: object[], fields: object = {}) =>
    ({ CustomerID, WarehouseID: store.ID, StoreAccount, Items, ...fields }) as unknown as Request<
      typeof REGISTER
    >
  const terms = (
    TotalAmount: number,
    DiscountAmount = 0,
    DebtAmount = 0,
  ): Partial<SettlementOrder> => ({
    TotalAmount,
    DiscountAmount,
    DebtAmount,
    PaymentAmount: TotalAmount - DiscountAmount - DebtAmount,
  })

  /** Requests a return. Unless requests are audited, the goods can come immediately. */
  function ask(Items: object[], SaleBillNo = '', customer = CustomerID) {
    const sent = { SaleBillNo, CustomerID: customer, WarehouseID: store.ID, Items }
    post(
      '/api/bill/CreateProductStorageRevokeApplyBill',
      sent as unknown as Request<'/api/bill/CreateProductStorageRevokeApplyBill'>,
    )
    return requests()[0].BillNo
  }
  settings(world).ProductRevokeAudit = '0'
  return {
    ...{ world, on, post, store, batches, inStock, money, returns, requests },
    ...{ sell, line, bill, terms, ask },
  }
}

test('free goods come back apart from the paid ones of their batch', () => {
  const { post, batches, bill, line, ask } = office()
  const [{ StorageID }] = batches()
  const sold = (SaleCount: number, SingleAmount: number) => {
    const OutItems = [{ StorageID, OutCount: SaleCount }]
    return { ...line(0), SaleCount, SingleAmount, OutItems }
  }
  const Items = [sold(3, 96), sold(2, 0)]
  const sale = { SalerID: CustomerID, BillTime: '', Items }
  post('/api/bill/CreateSaleBill', sale as unknown as Request<'/api/bill/CreateSaleBill'>)
  const [{ BillNo: SaleBillNo }] = post('/api/Bill/ProductStorageSaleBills', {}).ArrayData
  const outs = () => post('/api/bill/SaleBillAndOutItems', { BillNo: SaleBillNo }).Items
  const returned = () => outs().map(({ HisRevokeCount }) => HisRevokeCount)

  const free = line(1, [{ StorageID, InCount: 1 }], 0)
  const ApplyBillNo = ask([{ ...free, SingleAmount: 0 }], SaleBillNo)
  post(REGISTER, bill([free], { ApplyBillNo }))
  expect(returned()).toEqual([0, 1])
  const back = { SaleBillNo, Items: [{ ...outs()[1], RevokeCount: 1 }] }
  post('/api/bill/CreateSaleRevokeBill', back as Request<'/api/bill/CreateSaleRevokeBill'>)
  expect(returned()).toEqual([0, 2])
})

test('a requested return is booked into its warehouse and paid for, once', () => {
  const { post, store, batches, inStock, money, returns, requests, ...trade } = office()
  const { sell, line, bill, terms, ask } = trade
  const SaleBillNo = sell(6)
  const [there, all, before] = [inStock(store.ID), inStock(), money()]
  const ApplyBillNo = ask([line(3)], SaleBillNo)
  const [own, other] = [true, false].map(
    (isOwn) => batches().find(({ Warehouse }) => (Warehouse === store.Name) === isOwn)?.StorageID,
  )
  const shared = (...counts: number[]) =>
    line(
      3,
      counts.map((InCount, index) => ({ StorageID: index ? other : own, InCount })),
    )
  const enter = (item: object, money = terms(270, 20, 250)) =>
    post(REGISTER, bill([item], { ...money, ApplyBillNo }))

  const refused: [string, () => unknown][] = [
    ['之和', () => enter(shared(2, 2))],
    ['大于0', () => enter(shared(-3, 6))],
    ['与退货申请单不一致', () => enter({ ...shared(2, 1), RevokePrice: 900 })],
    ['单据总额', () => enter(shared(2, 1), terms(300))],
    // The customer hasn't paid anything yet.
    ['本单已付 ¥0.00', () => enter(shared(2, 1), terms(270, 20, 50))],
  ]
  for (const [reason, act] of refused) expect(act).toThrow(reason)
  expect([inStock(), money()]).toEqual([all, before])

  enter(shared(2, 1))
  // Goods added to a stock line in another warehouse are counted there.
  expect([inStock(store.ID), inStock()]).toEqual([there + 2, all + 3])
  // The customer owes more for the sale.
  expect(money()).toEqual(before)
  expect(() => enter(shared(2, 1))).toThrow('状态已变更')
  const [back] = returns()
  expect(back).toMatchObject({ BillStatus: 2, ApplyBillNo, SaleBillNo })
  expect(requests()[0]).toMatchObject({ BillStatus: 2, RevokeBillNo: back.BillNo })
  expect(() => ask([line(4)], SaleBillNo)).toThrow('剩余可退 3')
})

test('a new batch of returned goods is in stock, but not for sale', () => {
  const { post, batches, inStock, bill, line, money } = office()
  const [there, before] = [inStock(), money()]
  const InItems = [{ StorageID: 0, InCount: 2, ProduceBatchNo: 'TH_2026010108' }]
  post(REGISTER, bill([line(2, InItems)]))
  expect(inStock()).toBe(there + 2)
  const [batch] = batches().filter(({ ProduceBatchNo }) => ProduceBatchNo === 'TH_2026010108')
  const { ProductPackageID, StorageID } = batch
  const offered = post('/api/product/QueryProductStorageByProduceID', {
    ProductPackageID,
    IsSale: 1,
  })
  expect(offered.some((one) => one.StorageID === StorageID)).toBe(false)
  // Without terms, the amount is owed.
  expect(money()).toEqual({ ...before, owed: before.owed + 180 })
})

test('a return settled by its audit takes the requested goods without another payment', () => {
  const { world, on, post, returns, requests, money, ask, bill } = office()
  settings(world).ProductRevokeSettlementOpportunity = '1'
  const { ProductPackageID } = packageOf(world, 1003, 1)
  const item = { ProductPackageID, RevokeCount: 1, RevokePrice: 6 }
  const items = [item, { ...item, RevokePrice: 4 }]
  const { SalerID: holder } = saleBill(world, ledger(world)[demoCodes.sold].BillNo)
  const ApplyBillNo = ask(items, '', holder)
  post('/api/bill/ProductStorageRevokeApplyBillAuditAndSettlement', {
    ...{ BillNo: ApplyBillNo, AuditStatus: 1, AuditResult: '' },
    ...{ StorageInStaff: '某', StorageInStaffID: 1 },
    Order: { TotalAmount: 10, DebtAmount: 10 } as SettlementOrder,
  })
  const before = money()
  post(PUBLISH, bill(items, { ApplyBillNo }))
  expect(requests()[0].BillStatus).toBe(1)
  const [{ BillNo: TaskID, BillStatus }] = returns()
  expect(BillStatus).toBe(3)

  const scan = (...codes: string[]) => {
    const Products = [{ Codes: codes.map((Code) => ({ Code })) }]
    const task = {
      TaskID,
      WarehouseID: 405,
      CustomerID,
      Products,
    } as unknown as Request<'/api/Collect/CheckProductStorageRevokeCollectTaskInfo'>
    const result = on('A')('/api/Collect/CheckProductStorageRevokeCollectTaskInfo', task)
    const from = { IsFromCode: 1, IsSyncDevice: 1, SyncDeviceID: 'A' } as const
    on('A')('/api/Collect/SubmitProductStorageRevokeCollectTask', { ...result, ...from })
  }
  expect(() => scan(...demoCodes.soldBags, openingCode(4, 0, 1, 2))).toThrow('超过退货单的数量')
  scan(...demoCodes.soldBags)
  expect(requests()[0]).toMatchObject({ BillStatus: 2, RevokeBillNo: TaskID })
  expect(returns()[0]).toMatchObject({
    BillStatus: 0,
    Items: items.map(({ RevokePrice }) => ({ RevokePrice, RevokeCount: 1 })),
  })
  expect(money()).toEqual(before)
})

test('goods that the office has taken back by hand enter no second time with their codes', () => {
  const { world, post, store, returns, ask, bill } = office()
  const [Code] = demoCodes.withDealers
  const sale = saleBill(world, ledger(world)[Code].BillNo)
  const [{ ProductPackageID }] = sale.lines
  const batches = () => post('/api/product/QueryProductStorageByProduceID', { ProductPackageID })
  const total = () => batches().reduce((sum, { SurplusCount }) => sum + SurplusCount, 0)
  const before = total()
  const item = { ProductPackageID, RevokeCount: 1, RevokePrice: 100 }
  const ApplyBillNo = ask([item], sale.BillNo, sale.SalerID)
  const batch = batches().find(({ SurplusCount }) => SurplusCount)
  const InItems = [{ StorageID: batch?.StorageID, InCount: 1 }]
  post(REGISTER, bill([{ ...item, InItems }], { ApplyBillNo }))
  expect(total()).toBe(before + 1)
  const [{ BillNo }] = returns()

  const result = post('/api/Collect/CheckReturnInScanMixCodes', { Codes: [{ Code }] })
  post('/api/Collect/SubmitScanMixCodesReturnIn', {
    ...result,
    ...{ WarehouseID: store.ID, WarehouseName: store.Name },
  })
  expect(total()).toBe(before + 1)
  const info = post('/api/TraceCode/QueryCodeInfo', { Code })
  expect(info).toMatchObject({ Code: { RelatedBillNo: BillNo }, WarehouseName: store.Name })
  expect(returns()[0].BillNo).toBe(BillNo)
})

test('goods returned by a scan get a bill, and are owed at the price of their sale', () => {
  const { world, post, store, returns } = office()
  const [Code] = demoCodes.soldBags
  const sale = saleBill(world, ledger(world)[Code].BillNo)
  const result = post('/api/Collect/CheckReturnInScanMixCodes', { Codes: [{ Code }] })
  post('/api/Collect/SubmitScanMixCodesReturnIn', {
    ...result,
    ...{ WarehouseID: store.ID, WarehouseName: store.Name },
  })
  const found = post('/api/TraceCode/QueryCodeInfo', { Code, IncludeSub: 1 })
  const [back] = returns()
  expect(back).toMatchObject({ BillNo: found?.Code?.RelatedBillNo, SaleBillNo: sale.BillNo })
  expect(found?.BillCodes).toMatchObject([{ BillType: '退货', BillNo: back.BillNo }])
  const price = Number(back.Items[0].RevokePrice)
  expect(price).toBeGreaterThan(0)
  expect(owed(world, 'return', sale.SalerID)).toBe(price)
})

test('a box returned without its code can be sold again after it was scanned', () => {
  const { world, on, post, store } = office()
  const pieces = () =>
    [2, 3].reduce((sum, level) => {
      const { ProductPackageID } = packageOf(world, 1001, level)
      const batches = post('/api/product/QueryProductStorageByProduceID', { ProductPackageID })
      return sum + batches.reduce((all, one) => all + one.SurplusCount, 0) * (level === 3 ? 2 : 1)
    }, 0)
  const sell = (TaskID: string, codes: string[]) => {
    const Products = [{ Codes: codes.map((Code) => ({ Code })) }]
    const task = {
      TaskID,
      SalerID: CustomerID,
      Products,
    } as unknown as Request<'/api/Collect/CheckProductSaleOutCollectTaskInfo'>
    const result = on('A')('/api/Collect/CheckProductSaleOutCollectTaskInfo', task)
    const from = { IsFromCode: 1, IsSyncDevice: 1, SyncDeviceID: 'A' } as const
    on('A')('/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver', { ...result, ...from })
  }
  const before = pieces()
  sell('t1', demoCodes.boxes)
  const [{ BillNo: SaleBillNo }] = post('/api/Bill/ProductStorageSaleBills', {}).ArrayData
  const { Items } = post('/api/bill/SaleBillAndOutItems', { BillNo: SaleBillNo })
  post('/api/bill/CreateSaleRevokeBill', {
    ...{
      SaleBillNo,
      DebtOffsetAmount: Items[0].SingleAmount,
      Items: [{ ...Items[0], RevokeCount: 1 }],
    },
  } as unknown as Request<'/api/bill/CreateSaleRevokeBill'>)
  expect(pieces()).toBe(before - 1)

  const [Code] = demoCodes.boxes
  expect(() => sell('t2', [Code])).toThrow('退货采集')
  const result = post('/api/Collect/CheckReturnInScanMixCodes', { Codes: [{ Code }] })
  const { ID: WarehouseID, Name: WarehouseName } = store
  post('/api/Collect/SubmitScanMixCodesReturnIn', { ...result, WarehouseID, WarehouseName })
  expect(pieces()).toBe(before - 1)
  sell('t2', [Code])
  expect(pieces()).toBe(before - 2)
})

test("goods of an open request can't be scanned back separately, nor an opened carton as a whole", () => {
  const { world, on, post, store, ask, requests } = office()
  const sellOne = (TaskID: string, Code: string) => {
    const task = { TaskID, SalerID: CustomerID, Products: [{ Codes: [{ Code }] }] }
    const result = on('A')(
      '/api/Collect/CheckProductSaleOutCollectTaskInfo',
      task as unknown as Request<'/api/Collect/CheckProductSaleOutCollectTaskInfo'>,
    )
    const from = { IsFromCode: 1, IsSyncDevice: 1, SyncDeviceID: 'A' } as const
    on('A')('/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver', { ...result, ...from })
    return post('/api/Bill/ProductStorageSaleBills', {}).ArrayData[0].BillNo
  }
  const check = (...codes: string[]) =>
    post('/api/Collect/CheckReturnInScanMixCodes', { Codes: codes.map((Code) => ({ Code })) })
  const { ProductPackageID } = packageOf(world, 1001, 3)
  const half = { ProductPackageID, RevokeCount: 0.5, RevokePrice: 40 }

  const SaleBillNo = sellOne('t1', demoCodes.carton)
  const inner = Object.keys(ledger(world)).filter(
    (code) => ledger(world)[code].PCode === demoCodes.carton,
  )
  expect(inner).toHaveLength(2)
  const { Items } = post('/api/bill/SaleBillAndOutItems', { BillNo: SaleBillNo })
  const DebtOffsetAmount = Number(Items[0].SingleAmount) / 2
  const halfBack = { SaleBillNo, DebtOffsetAmount, Items: [{ ...Items[0], RevokeCount: 0.5 }] }
  post(
    '/api/bill/CreateSaleRevokeBill',
    halfBack as unknown as Request<'/api/bill/CreateSaleRevokeBill'>,
  )
  expect(() => check(demoCodes.carton)).toThrow('已有产品退货')
  ask([half], SaleBillNo)
  const [{ BillNo }] = requests()
  expect(() => check(...inner)).toThrow(`${inner[1]} 的产品已申请退货，请按退货申请单 ${BillNo}`)
  const result = check(inner[0])
  post('/api/Collect/SubmitScanMixCodesReturnIn', {
    ...result,
    ...{ WarehouseID: store.ID, WarehouseName: store.Name },
  })
  expect(() => check(inner[1])).toThrow('已申请退货')
})
