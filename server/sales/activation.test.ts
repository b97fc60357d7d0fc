import { expect, test } from 'vitest'
import type { Reply, Request } from '../../src/records'
import type { ActivatedLine, PackCode } from '../../src/records/activation'
import type { ProductDemandItem } from '../../src/records/orders'
import { productWarehouses } from '../company/places'
import { packageOf } from '../company/products'
import { settings } from '../company/settings'
import { stockWhere, sums } from '../stock'
import { inPackages } from '../stock/items'
import { testServers } from '../testing/testServers'

const SalerID = 8001
const oats = 1010
const cakes = 1003

/** Returns a company with helpers that sell bags by the codes of their packs, as the app does. */
function packing() {
  const { world, on } = testServers()
  const post = on('A')
  const pack = (Code: string): PackCode => ({ Code, CodeLevel: Code.includes('-') ? 2 : 3 })
  const inStock = (number: number, level: number) => {
    const { ProductPackageID: ItemID } = packageOf(world, number, level)
    return inPackages(world, ItemID, sums(stockWhere(world, { ItemID })).SurplusCount)
  }
  const owed = () =>
    post('/api/Customer/QureyCustomers', {}).ArrayData.find(({ ID }) => ID === SalerID)
      ?.DebtAmount ?? 0
  const lastSale = () => post('/api/Bill/ProductStorageSaleBillsIncludeItems', {}).ArrayData[0]
  return { world, post, pack, inStock, owed, lastSale }
}

type Resolved = Reply<'/api/Collect/CheckPreCollectionLevelCodes'>
const handedBack = ({ LevelCodes, TraceCodes }: Resolved) => [...LevelCodes, ...TraceCodes]

type Wanted = [number: number, level: number, count: number, price: number]

/** Creates an order, with helpers that sell bags for it. */
function ordering(wanted: Wanted[], rules = {}) {
  const { world, post, pack, ...company } = packing()
  Object.assign(settings(world), rules)
  const Items = wanted.map(([number, level, DemandCount, Price]) => {
    const { ProductPackageID } = packageOf(world, number, level)
    return { ProductPackageID, DemandCount, Price, PackageRemark: '' }
  })
  const Bill = { SalerID, CreateTime: '2026-01-05' }
  const order = { Bill, Items } as unknown as Request<'/api/Product/CreateProductDemandBill'>
  post('/api/Product/CreateProductDemandBill', order)
  const [{ BillNo }] = post('/api/product/QueryProductDemandBills', {}).ArrayData
  const waiting = () =>
    post('/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo', { BillNo }).BillItems
  const check = (codes: Record<string, string[]>) => {
    const lists = Object.entries(codes).map(([id, labels]) => [id, labels.map(pack)])
    const ProductCodes = Object.fromEntries(lists)
    return post('/api/Collect/CheckPreCollectionMultiProductLevelCodes', { ProductCodes })
  }
  /** Returns what a phone submits for these lines after its codes were checked. */
  function sale(items: ProductDemandItem[], codes: Record<string, string[]>) {
    const found = check(codes)
    const line = ({ ID, ...item }: ProductDemandItem): ActivatedLine => ({
      ...item,
      DemandItemID: ID,
      ProducePlanID: 0,
      BatchNo: '',
      LevelCodes: (codes[item.ProductID] ?? []).map(pack),
      ActivationSaleCount: found[item.ProductID]?.TraceCodes.length ?? 0,
      TraceCodes: found[item.ProductID] && handedBack(found[item.ProductID]),
    })
    return {
      CreateTime: '2026-01-05',
      BatchNo: '20260105',
      StoreRemark: '',
      WarehouseName: '',
      WarehouseID: productWarehouses(world)[0].ID,
      Source: '',
      DemandBillNo: BillNo,
      ProductCodes: Object.fromEntries(items.map((item) => [item.ProductID, line(item)])),
    }
  }
  const submit = (sent: ReturnType<typeof sale>) =>
    post('/api/Collect/SubmitPreCollectionFromDemandBill', sent)
  return { ...company, post, BillNo, waiting, check, sale, submit }
}

test('an order takes the bags in its packs once, and only as many as it waits for', () => {
  const { BillNo, waiting, check, sale, submit, inStock, owed, lastSale } = ordering([
    [oats, 1, 16, 15],
    [cakes, 2, 1, 130],
  ])
  const debt = owed()
  const stocked = [inStock(oats, 1), inStock(cakes, 2)]
  const bag = (check({ P1010: ['B12'] }).P1010.TraceCodes[0] as { Code: string }).Code
  expect(() => check({ P1010: ['B12', bag] })).toThrow(bag)
  expect(() => check({ P1003: [bag] })).toThrow('不是该产品')

  const seen = waiting()
  submit(sale(seen, { P1010: ['B12'], P1003: ['B12'] }))
  expect(lastSale()).toMatchObject({
    DemandBillNo: BillNo,
    Items: [
      { SaleCount: 12, PackageUnit: '袋' },
      { SaleCount: 1, PackageUnit: '箱' },
    ],
  })
  expect([owed() - debt, inStock(oats, 1), inStock(cakes, 2)]).toEqual([310, ...stocked])

  const changed = seen.map((item) => ({ ...item, DemandCount: 20 }))
  expect(() => submit(sale(changed, { P1010: ['B13'] }))).toThrow('订单已修改')
  const rest = sale(waiting(), { P1010: ['B13-1'] })
  submit(rest)
  expect(() => submit(rest)).toThrow(`B13-1 已售出，销售单 ${lastSale().BillNo}`)
  expect([owed() - debt, waiting()]).toEqual([370, []])
})

test('if an order was settled at its audit, only goods beyond it are owed', () => {
  const audits = { ProductOrderAuditRule: '财务', SaleSettlementOpportunity: '1' }
  const { BillNo, post, waiting, sale, submit, owed } = ordering([[oats, 1, 16, 15]], audits)
  const debt = owed()
  const BillType = 'ProductDemandBill'
  const [{ AuditId }] = post('/api/bill/StoreBillAuditRecords', { BillNo, BillType })
  post('/api/bill/SubmitStoreBillAuditInfo', { AuditId, AuditStatus: 2 })
  expect(owed() - debt).toBe(240)
  submit(sale(waiting(), { P1010: ['B12'] }))
  expect(owed() - debt).toBe(240)
  submit(sale(waiting(), { P1010: ['B13'] }))
  expect(owed() - debt).toBe(360)
  // Both sales share one settlement, as returns of one affect the other.
  const sales = post('/api/Bill/ProductStorageSaleBills', {}).ArrayData.slice(0, 2)
  const last = post('/api/bill/SaleBillAndOutItems', { BillNo: sales[0].BillNo })
  expect(last.SettlementBillInfo?.SaleBillNo.split(',').sort()).toEqual(
    sales.map((sold) => sold.BillNo).sort(),
  )
})

test('three thirds of a carton are all that an order waits for', () => {
  const { waiting, check, sale, submit, owed } = ordering([[oats, 2, 1, 180]])
  const debt = owed()
  const early = sale(waiting(), { P1010: ['B12'] })
  for (const label of ['B12-1', 'B12-2']) submit(sale(waiting(), { P1010: [label] }))
  expect(() => submit(early)).toThrow('B12 中有袋已售出')
  expect(check({ P1010: ['B12'] }).P1010.TraceCodes).toHaveLength(4)
  submit(sale(waiting(), { P1010: ['B12'] }))
  expect([owed() - debt, waiting()]).toEqual([180, []])
})

test('bags of a finished task are taken from its batch, and a look-up shows their customer', () => {
  const { world, post, pack, inStock, owed, lastSale } = packing()
  const [plan] = post('/api/produce/QueryProducePlans', { PlanStatus: '3,4' }).ArrayData
  const [debt, stocked] = [owed(), inStock(cakes, 2)]
  const sent = {
    CreateTime: plan.CreateTime,
    BatchNo: plan.BatchNo,
    ProductPackageID: plan.ProductPackageID,
    ProductID: plan.ProductID,
    ProductNum: cakes,
    Saler: '',
    SalerID,
    WarehouseID: Number(plan.WarehouseID),
    SaleDocImgs: '' as const,
    StoreRemark: '',
    Source: plan.Remark,
    ProducePlanID: plan.ProducePlanID,
    Codes: ['1003_B12', '1003_B13'].map(pack),
  }
  const found = post('/api/Collect/CheckPreCollectionLevelCodes', sent)
  const submit = (change = {}) => {
    const checked = { SaleCount: found.TraceCodes.length, TraceCodes: handedBack(found) }
    post('/api/Collect/SubmitPreCollectionSaleTask', { ...sent, ...checked, ...change })
  }
  expect(() => submit({ WarehouseID: productWarehouses(world)[1].ID })).toThrow('所选库房')
  expect(() => submit({ ProductNum: oats })).toThrow('不符')
  expect(() => submit({ TraceCodes: found.TraceCodes })).toThrow('重新核验')
  submit()
  expect([owed() - debt, stocked - inStock(cakes, 2)]).toEqual([260, 2])
  expect(submit).toThrow('B12 已售出')
  const [{ Code }] = found.TraceCodes as { Code: string }[]
  expect(post('/api/TraceCode/QueryCodeInfo', { Code })).toMatchObject({
    Code: { Status: 2, RelatedBillNo: lastSale().BillNo },
    Produce: { BatchNo: plan.BatchNo },
  })
})
