import { expect, test } from 'vitest'
import type { Path, Request } from '../../src/records'
import { stock, stockWhere } from '../stock'
import { testServers } from '../testing/testServers'

const sugar = 'M2007'

function office() {
  const { world, on } = testServers()
  const post = on('A')
  /** Sends only those fields of a request that matter here. */
  const send = <P extends Path>(path: P, sent: object) => post(path, sent as unknown as Request<P>)
  const buy = (PurchaseCount: number, DemandBillNo = '') => {
    const line = { ItemID: sugar, PurchaseCount, SingleAmount: '200', DemandBillNo }
    const batch = { BatchNo: 'B1', ProductionDate: '2026-01-05', ExpireMon: '999' }
    // Another item, which is free.
    const other = { ItemID: 'M2001', PurchaseCount: 5, SingleAmount: '0' }
    const cost = PurchaseCount
    send('/api/bill/CreatePurchaseBill', {
      SupplierID: 930,
      WarehouseID: 401,
      TotalAmount: cost,
      DebtAmount: cost,
      Items: [line, other].map((item) => ({ ...item, ...batch })),
    })
    return post('/api/Bill/StoragePurchaseBills', {}).ArrayData[0].BillNo
  }
  return { world, post, send, buy }
}

test('a demand waits for the rest of its materials, and again for those sent back', () => {
  const { post, send, buy } = office()
  const Items = [{ ItemID: sugar, DemandCount: 10 }]
  send('/api/Storage/CreateStorageDemandBill', { Bill: {}, Items })
  const [{ BillNo }] = post('/api/storage/QueryStorageDemandBills', {}).ArrayData
  send('/api/Storage/StorageDemandBillAudit', { BillNo, AuditStatus: 1 })
  const waiting = () =>
    post('/api/Storage/QueryStorageDemandBillMergeItems', { BillNos: BillNo }).map(
      ({ DemandCount }) => DemandCount,
    )
  buy(4, BillNo)
  expect(waiting()).toEqual([6])
  const PurchaseBillNo = buy(6, BillNo)
  expect(waiting()).toEqual([])
  expect(() => buy(1, BillNo)).toThrow('已采购或已结单')

  // Only the sugar is returned.
  const { BillItems } = post('/api/bill/StoragePurchaseBillAndItems', { BillNo: PurchaseBillNo })
  send('/api/bill/CreatePurchaseRevokeBill', {
    PurchaseBillNo,
    ...{ RepaymentAmount: 6, DebtOffsetAmount: 6, RevokeInComeAmount: 0 },
    Items: BillItems.map((item) => ({
      StorageId: item.ID,
      RevokeCount: item.ItemID === sugar ? item.PurchaseCount : 0,
    })),
  })
  expect(waiting()).toEqual([6])
})

test("goods are sent back from any warehouse, and a supplier can't be deleted while money is owed", () => {
  const { world, post, send, buy } = office()
  const BillNo = buy(10)
  const [line] = stock(world).filter((one) => one.BillNo === BillNo)
  send('/api/bill/CreateStorageTransferBill', {
    DeductionModel: 'CreateTime',
    OutWarehouseID: line.WarehouseID,
    InWarehouseID: 402,
    Items: [
      {
        ItemID: sugar,
        TransferCount: 3,
        OutItemJson: JSON.stringify([{ ID: line.ID, OutCount: 3 }]),
      },
    ],
  })
  expect(() => send('/api/Storage/DelSupplier', { ID: 930 })).toThrow('欠款')
  const query = { BillNo, HaveSurplus: 1 } as const
  const { BillItems } = post('/api/bill/StoragePurchaseBillAndItems', query)
  expect(BillItems.map(({ SurplusCount }) => SurplusCount)).toEqual([7, 5, 3])
  send('/api/bill/CreatePurchaseRevokeBill', {
    PurchaseBillNo: BillNo,
    RepaymentAmount: 10,
    DebtOffsetAmount: 10,
    RevokeInComeAmount: 0,
    Items: BillItems.map(({ ID, SurplusCount }) => ({ StorageId: ID, RevokeCount: SurplusCount })),
  })
  expect(stockWhere(world, { ItemID: sugar }).filter((one) => one.BillNo === BillNo)).toMatchObject(
    [{ SurplusCount: 0 }, { SurplusCount: 0 }],
  )
  expect(post('/api/bill/StoragePurchaseBillInfo', { BillNo }).BillStatus).toBe(-1)
  send('/api/Storage/DelSupplier', { ID: 930 })
})

test('a purchased batch is one record, with all its stock in any warehouse', () => {
  const { post } = office()
  const rows = post('/api/Bill/StoragePurchaseItems', {}).ArrayData
  expect(new Set(rows.map(({ BillNo, ItemID }) => `${BillNo} ${ItemID}`)).size).toBe(rows.length)
  expect(rows.filter((row) => row.SurplusCount > row.PurchaseCount)).toEqual([])
})

test('goods that were sent back need no inspection, but a failed one stays on record', () => {
  const { post, send, buy } = office()
  const PurchaseBillNo = buy(4)
  const listed = () =>
    post('/api/Bill/StoragePurchaseItems', {}).ArrayData.filter(
      ({ BillNo }) => BillNo === PurchaseBillNo,
    )
  const failed = listed().find(({ ItemID }) => ItemID === sugar)
  const verdict = { AcceptanceStatus: '-1', AcceptanceRemark: '受潮' }
  send('/api/storage/StoragePurchaseItemAcceptance', { StorageItemID: failed?.ID, ...verdict })
  send('/api/bill/CreatePurchaseRevokeBill', {
    ...{ PurchaseBillNo, RepaymentAmount: 4, DebtOffsetAmount: 4, RevokeInComeAmount: 0 },
    Items: listed().map(({ ID, PurchaseCount }) => ({
      StorageId: ID,
      RevokeCount: PurchaseCount,
    })),
  })
  expect(listed()).toMatchObject([{ ItemID: sugar, AcceptanceStatus: -1 }])
})
