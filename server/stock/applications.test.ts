/*
 * Follows applications to move goods from the factory to the sales organisation through their
 * audit. The seller applies, then the storekeeper and the accountant of the giving side decide one
 * after the other. All tests share one company, so the applications of earlier tests are still
 * there in later ones.
 */
import { expect, test } from 'vitest'
import { factoryOrg, salesOrg } from '../company/organisations'
import { dividedCompany } from '../testing/testServers'

const { as } = dividedCompany()
const [seller, keeper, accountant] = ['liangdi', 'cangguan', 'caiwu'].map(as)

const goodsStores = { factory: 413, sales: 415 }
const query = (StoreID: number) => ({ StoreID, IsSale: 1, Keyword: '核桃桃酥' }) as const

/**
 * Each count belongs to the stock row at the same index, so `[3, 1]` asks for 3 of the first
 * product package and 1 of the second.
 */
function apply(counts: number[], InStoreID = salesOrg) {
  const path = '/api/Product/QueryProductStoragesGroupByProductPackageID'
  const rows = seller(path, query(factoryOrg)).ArrayData
  seller('/api/Bill/CreateProductStorageTransferApplyBill', {
    OutStoreID: factoryOrg,
    OutWarehouseID: goodsStores.factory,
    OutWarehouseName: '成品库',
    InStoreID,
    InWarehouseID: goodsStores.sales,
    InWarehouseName: '成品库',
    TotalAmount: 0,
    Items: counts.map((TransferCount, index) => {
      // The application names the weight fields differently from the stock query, so they are
      // taken out of the row and added again under the other names.
      const { LiteWeight: Weight, LiteWeightUnit: WeightUnit, PackageUnit, ...row } = rows[index]
      const weight = { Weight, WeightUnit, LiteWeightUnit: WeightUnit }
      const wanted = { TransferCount, Price: 0 }
      return { ...row, ...weight, PackageUnit, PackageRemark: PackageUnit, ...wanted }
    }),
  })
  // Relies on the list starting with the application that was just made.
  return seller('/api/Bill/QueryProductStorageTransferApplyBillsIncludeItems', {}).ArrayData[0]
}
const steps = (post: typeof seller, BillNo: string) =>
  post('/api/bill/StoreBillAuditRecords', { BillNo, BillType: 'ProductTransferBill' })
/**
 * A 1 marks a step that waits for the member who asks, so the same bill gives different results
 * for different members.
 */
const turns = (post: typeof seller, BillNo: string) =>
  steps(post, BillNo).map(({ IsWaitAudit }) => IsWaitAudit)
const historyOf = (post: typeof seller, Id: number) =>
  JSON.parse(post('/api/bill/StoreBillAuditInfo', { Id }).BillHistory)

test("two roles of the giving side audit an application, and the second sees the first one's changes", () => {
  // The receiving organisation is now the factory, but the warehouse is still that of the sales
  // organisation.
  expect(() => apply([3], factoryOrg)).toThrow('不符')
  const { BillNo, Items } = apply([3, 1])
  expect([seller, accountant, keeper].map((post) => turns(post, BillNo))).toEqual([
    [0, 0],
    [0, 0],
    [1, 0],
  ])
  expect(keeper('/api/Customer/QueryStoreNotics', {}).ArrayData[0].MsgBillNo).toBe(BillNo)

  const [first, second] = steps(keeper, BillNo)
  // Without counts no items are edited, and the step is approved with the quantities as they are.
  const submit = (post: typeof seller, AuditId: number, counts: number[] = []) =>
    post('/api/bill/SubmitStoreBillAuditInfo', {
      AuditId,
      AuditStatus: 2,
      EditItems: counts.map((Count, index) => ({ ID: Items[index].ID, Price: 1, Count })),
    })
  // The refused attempts come first and must leave the step open, or the storekeeper's valid
  // submission after them would fail.
  expect(() => submit(accountant, second.AuditId)).toThrow('尚未轮到')
  expect(() => submit(accountant, first.AuditId)).toThrow('权限')
  expect(() => submit(keeper, first.AuditId, [-2, 1])).toThrow('小于0')
  expect(() => submit(keeper, first.AuditId, [9])).toThrow('缺少')
  submit(keeper, first.AuditId, [2, 1])
  expect(() => submit(keeper, first.AuditId)).toThrow('已审核')

  const seen = [historyOf(keeper, first.AuditId), historyOf(accountant, second.AuditId)]
  // The storekeeper's record keeps the 3 that were applied for, while the accountant's shows the 2
  // that the storekeeper left. At a price of 1, the new counts 2 and 1 make a total of 3.
  expect(seen.map(({ BillItems }) => BillItems[0].TransferCount)).toEqual([3, 2])
  expect(seen[1].BillInfo.TransferTotalAmount).toBe(3)
  submit(accountant, second.AuditId)
  const told = (post: typeof seller) =>
    post('/api/Customer/QueryStoreNotics', { Keyword: BillNo }).ArrayData
  expect([keeper, accountant].map((post) => told(post).map(({ MsgStatus }) => MsgStatus))).toEqual([
    [1],
    [1],
  ])
  const path = '/api/Bill/QueryProductStorageTransferApplyBillsIncludeItemsFromBillNo'
  // The count is the audited 2 + 1, not the 3 + 1 of the application.
  expect(seller(path, { BillNo })).toMatchObject({ BillStatus: 1, TransferCount: 3 })
})

test('a refusal or a withdrawal leaves nothing to audit', () => {
  const { BillNo } = apply([1])
  const [{ AuditId }] = steps(keeper, BillNo)
  keeper('/api/bill/SubmitStoreBillAuditInfo', { AuditId, AuditStatus: -1, AuditResult: '缺货' })
  // Only the refused step is still listed; the accountant's step is gone, so nobody is asked to
  // audit a refused application.
  expect(turns(accountant, BillNo)).toEqual([0])
  expect(steps(keeper, BillNo)[0].StatusMsg).toContain('缺货')
  const withdraw = (bill: string, post = seller) =>
    post('/api/Bill/ModifyProductStorageTransferApplyBillStatus', {
      BillNo: bill,
      BillStatus: -3,
    })
  expect(() => withdraw(BillNo)).toThrow('不能撤销')

  const other = apply([1]).BillNo
  // The storekeeper belongs to the giving side, and only the applying side may withdraw. The
  // failed attempt leaves the application open for the seller to withdraw, after which no steps
  // remain.
  expect(() => withdraw(other, keeper)).toThrow('其他组织')
  withdraw(other)
  expect(steps(keeper, other)).toEqual([])
})

test('an application of which nothing is left to move ends', () => {
  const { BillNo, Items } = apply([2])
  const [{ AuditId }] = steps(keeper, BillNo)
  // Approves the step but lowers the only item to 0. The application then ends without reaching
  // the accountant.
  keeper('/api/bill/SubmitStoreBillAuditInfo', {
    AuditId,
    AuditStatus: 2,
    EditItems: [{ ID: Items[0].ID, Price: 1, Count: 0 }],
  })
  const path = '/api/Bill/QueryProductStorageTransferApplyBillsIncludeItemsFromBillNo'
  expect(seller(path, { BillNo }).BillStatus).toBe(2)
  expect(turns(accountant, BillNo)).toEqual([0])
})
