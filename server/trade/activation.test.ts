/*
 * Sells bags by the codes of their packs through the terminal server, once for an order and once
 * for a production plan. In both tests the codes are checked first, and what the check resolves
 * goes back with the submission. Debt and stock are read before and after through the same
 * helpers, so the tests compare differences and don't depend on the opening figures. The steps of
 * a test share one world, so their order matters.
 */
import { expect, test } from 'vitest'
import type { Reply, Request } from '../../src/records'
import type { ActivatedLine, PackCode } from '../../src/records/activation'
import type { ProductDemandItem } from '../../src/records/orders'
import { goodsStores } from '../company/places'
import { packageOf } from '../company/products'
import { stockAt, sums } from '../stock'
import { inPackages } from '../stock/wares'
import { testServers } from '../testServers'

const SalerID = 8001
const oats = 1010
const cakes = 1003

/** A company that sells bags by the codes of their packs, as the app asks it to. */
function packing() {
  const { world, on } = testServers()
  const post = on('A')
  // The level follows from the label: "B13-1" has a hyphen and gets level 2, "B12" gets level 3.
  const pack = (Code: string): PackCode => ({ Code, CodeLevel: Code.includes('-') ? 2 : 3 })
  const inStock = (number: number, level: number) => {
    const { ProductPackageID: ItemID } = packageOf(world, number, level)
    return inPackages(world, ItemID, sums(stockAt(world, { ItemID })).SurplusCount)
  }
  // A customer who isn't listed, or has no debt amount, counts as owing 0.
  const owed = () =>
    post('/api/Customer/QureyCustomers', {}).ArrayData.find(({ ID }) => ID === SalerID)
      ?.DebtAmount ?? 0
  const lastSale = () => post('/api/Bill/ProductStorageSaleBillsIncludeItems', {}).ArrayData[0]
  return { world, post, pack, inStock, owed, lastSale }
}

type Resolved = Reply<'/api/Collect/CheckPreCollectionLevelCodes'>
/**
 * Submissions must return both lists of a check. The second test shows that the bags alone are
 * refused.
 */
const handedBack = ({ LevelCodes, TraceCodes }: Resolved) => [...LevelCodes, ...TraceCodes]

test('an order takes the bags in its packs, once, and only while it waits for them', () => {
  const { world, post, pack, inStock, owed, lastSale } = packing()
  const debt = owed()
  const stocked = [inStock(oats, 1), inStock(cakes, 2)]
  const line = (number: number, level: number, DemandCount: number, Price: number) => {
    const { ProductPackageID } = packageOf(world, number, level)
    return { ProductPackageID, DemandCount, Price, PackageRemark: '' }
  }
  post('/api/Product/CreateProductDemandBill', {
    Bill: { SalerID, CreateTime: '2026-01-05' },
    Items: [line(oats, 1, 16, 15), line(cakes, 2, 1, 130)],
  } as unknown as Request<'/api/Product/CreateProductDemandBill'>)
  // The number is taken from the first row of the list, so the order just entered must come first
  // there.
  const [{ BillNo }] = post('/api/product/QueryProductDemandBills', {}).ArrayData
  const waiting = () =>
    post('/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo', { BillNo }).BillItems
  const check = (codes: Record<string, string[]>) =>
    post('/api/Collect/CheckPreCollectionMultiProductLevelCodes', {
      ProductCodes: Object.fromEntries(
        Object.entries(codes).map(([id, labels]) => [id, labels.map(pack)]),
      ),
    })
  /** What a phone submits that has read these lines, once its codes have been checked. */
  const sale = (items: ProductDemandItem[], codes: Record<string, string[]>) => {
    // Checks the codes anew for each sale that is built. A line without codes is still sent, with
    // a count of 0.
    const found = check(codes)
    // The open count is what was ordered less what was taken: 16 bags of oats at first, 16 - 12 =
    // 4 after the first sale. Entries are keyed by product, so two lines of one product would
    // leave only the later one.
    const entries = items.map(
      ({ ID, DemandCount, SaleCount, ...item }): [string, ActivatedLine] => [
        item.ProductID,
        {
          ...item,
          DemandCount: DemandCount - SaleCount,
          DemandItemID: ID,
          ProducePlanID: 0,
          BatchNo: '',
          LevelCodes: (codes[item.ProductID] ?? []).map(pack),
          ActivationSaleCount: found[item.ProductID]?.TraceCodes.length ?? 0,
          TraceCodes: found[item.ProductID] && handedBack(found[item.ProductID]),
        },
      ],
    )
    return {
      CreateTime: '2026-01-05',
      BatchNo: '20260105',
      StoreRemark: '',
      WarehouseName: '',
      WarehouseID: goodsStores(world)[0].ID,
      Source: '',
      DemandBillNo: BillNo,
      ProductCodes: Object.fromEntries(entries),
    }
  }
  const submit = (sent: ReturnType<typeof sale>) =>
    post('/api/Collect/SubmitPreCollectionFromDemandBill', sent)

  // One of the bags in pack B12. Naming it next to its pack would count it twice, and it can't
  // pass as another product either.
  const bag = (check({ P1010: ['B12'] }).P1010.TraceCodes[0] as { Code: string }).Code
  expect(() => check({ P1010: ['B12', bag] })).toThrow(bag)
  expect(() => check({ P1003: [bag] })).toThrow('不是该产品')
  // Kept from before the first sale, to be submitted again below when it is outdated.
  const seen = waiting()
  submit(sale(seen, { P1010: ['B12'], P1003: ['B12'] }))
  expect(lastSale()).toMatchObject({
    DemandBillNo: BillNo,
    Items: [
      { SaleCount: 12, PackageUnit: '袋' },
      { SaleCount: 1, PackageUnit: '箱' },
    ],
  })
  // 12 bags at 15 and one box at 130 make 310. The stock of both products stays as it was.
  expect([owed() - debt, inStock(oats, 1), inStock(cakes, 2)]).toEqual([310, ...stocked])

  // The old reading still claims 16 open bags, so the refusal has to come from the order's present
  // state, which leaves 4.
  expect(() => submit(sale(seen, { P1010: ['B13'] }))).toThrow('剩余待发货 4袋')
  // Read anew, the order has only its oats line left. The request is built once, so sending it
  // again below tests the submission itself and not the check of the codes.
  const rest = sale(waiting(), { P1010: ['B13-1'] })
  submit(rest)
  expect(() => submit(rest)).toThrow(`B13-1 已售出，销售单 ${lastSale().BillNo}`)
  // The last 4 bags at 15 add 60 to the 310, and a line with nothing left to ship drops out of the
  // list.
  expect([owed() - debt, waiting()]).toEqual([370, []])
})

test('bags of a finished task leave its batch, and look-ups tell who has them', () => {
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
  // `change` is spread last, so a caller can spoil a single field of an otherwise valid
  // submission.
  const submit = (change = {}) => {
    const checked = { SaleCount: found.TraceCodes.length, TraceCodes: handedBack(found) }
    post('/api/Collect/SubmitPreCollectionSaleTask', { ...sent, ...checked, ...change })
  }
  expect(() => submit({ WarehouseID: goodsStores(world)[1].ID })).toThrow('所选库房')
  expect(() => submit({ ProductNum: oats })).toThrow('不符')
  expect(() => submit({ TraceCodes: found.TraceCodes })).toThrow('重新核验')
  submit()
  // Two packs at 130 each. Both figures are compared with those from before the three refused
  // attempts, so anything these had booked would show here.
  expect([owed() - debt, stocked - inStock(cakes, 2)]).toEqual([260, 2])
  expect(submit).toThrow('B12 已售出')
  // The look-up is given a single bag, although only packs were scanned. It must still lead to the
  // sale and to the batch of the plan.
  const [{ Code }] = found.TraceCodes as { Code: string }[]
  expect(post('/api/TraceCode/QueryCodeInfo', { Code })).toMatchObject({
    Code: { Status: 2, RelatedBillNo: lastSale().BillNo },
    Produce: { BatchNo: plan.BatchNo },
  })
})
