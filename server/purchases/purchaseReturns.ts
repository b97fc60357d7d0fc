import type { Request } from '../../src/records'
import type { PurchaseRevokeBill } from '../../src/records/purchases'
import { $c, sumOf } from '../../src/utils/amounts/exact'
import { billNo } from '../clock'
import { suppliers } from '../company/suppliers'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { cents, netPaid, openDebt, payBack, repay, settlementsOf } from '../money/settlements'
import { page } from '../paging'
import { isInStock, stock, takeOut, total } from '../stock'
import { materialInfo, materialOf } from '../stock/items'
import { assertOwn, newNumber } from '../storedRecords'
import { type World, worldState } from '../world'
import { findPurchase, type Purchase } from './purchases'

interface Revoke extends PurchaseRevokeBill {
  PurchaseBillNo: string
  StoreID: number
  BillItems: (PurchaseRevokeBill['BillItems'][number] & { ID: number; StorageID: number })[]
}

/** All returns to suppliers, newest first. */
export const purchaseReturns = worldState<Revoke[]>('purchaseReturns', () => [])

const supplierOf = (world: World, { SupplierID: ID }: Purchase) => ({
  ID,
  name: suppliers(world).find((one) => one.ID === ID)?.SupplierName ?? '',
})

function settlementOf(world: World, BillNo: string) {
  const [settlement] = settlementsOf(world, 'purchase', BillNo)
  if (!settlement) throw new Refusal(-1, '该采购单没有结算记录')
  return settlement
}

/** Returns the stock lines of a purchase, in all warehouses. */
export const boughtBy = (world: World, { BillNo, lines }: Purchase) =>
  stock(world).filter(
    (line) => line.BillNo === BillNo && lines.some(({ ItemID }) => ItemID === line.ItemID),
  )

/** Reads how much of each batch is returned. Throws if that exceeds the stock, or if a batch is missing. */
function readShares(world: World, bill: Purchase, Items: Sent['Items'] = []) {
  const named = Items.map(({ StorageId }) => Number(StorageId))
  const left = boughtBy(world, bill).filter(isInStock)
  if (left.some(({ ID }) => !named.includes(ID)))
    throw new Refusal(-1, '退货项目不完整，请刷新后重试')
  const wanted = Items.filter(({ RevokeCount }) => $c(RevokeCount).value !== 0)
  if (!wanted.length) throw new Refusal(-1, '请填写本次退货数量')
  return wanted.map(({ StorageId, RevokeCount, RevokeRemark }) => {
    const line = boughtBy(world, bill).find(({ ID }) => ID === Number(StorageId))
    if (!line) throw new Refusal(-1, '退货项目不在该采购单中')
    const count = $c(RevokeCount).value
    const { ItemName, Unit } = materialOf(world, line.ItemID)
    if (!(count > 0) || count > line.SurplusCount)
      throw new Refusal(-1, `【${ItemName}】剩余 ${line.SurplusCount}${Unit}，请重新填写退货数量`)
    return { line, count, remark: RevokeRemark ?? '' }
  })
}

type Sent = Request<'/api/bill/CreatePurchaseRevokeBill'>

/** Sends goods back to their supplier: takes them out of stock and books the refund, or changes nothing. */
function giveBack(sent: Sent, context: MemberContext) {
  const { world, member } = context
  const bill = findPurchase(world, sent.PurchaseBillNo)
  assertOwn(bill.StoreID, context)
  const shares = readShares(world, bill, sent.Items)
  const cost = cents(sumOf(shares.map(({ line, count }) => $c(count).multiply(line.SingleAmount))))
  const BillNo = billNo('CGTH', newNumber(context))
  const terms = {
    offset: sent.DebtOffsetAmount,
    discount: Number(sent.RevokeDiscountAmount) || 0,
    payment: sent.RevokeInComeAmount,
    StoreAccount: sent.StoreAccount,
    AccountID: sent.AccountID,
  }
  const before = purchaseReturns(world).filter((back) => back.PurchaseBillNo === bill.BillNo)
  const settlement = settlementOf(world, bill.BillNo)
  const about = {
    cost,
    value: total([
      settlement.TotalAmount,
      ...before.map(({ BillInfo }) => -BillInfo.RepaymentAmount),
    ]),
    debt: openDebt(settlement),
    refundable: netPaid(world, [settlement]),
    BillNo,
    StoreRemark: sent.StoreRemark ?? '',
  }
  const BillInfo = payBack(context, [settlement], supplierOf(world, bill), terms, about)
  const BillItems = shares.map(({ line, count, remark }) => ({
    ...materialInfo(world, line.ItemID),
    ID: newNumber(context),
    StorageID: line.ID,
    SurplusCount: line.SurplusCount,
    RevokeCount: count,
    RevokeRemark: remark,
  }))
  takeOut(world, shares, { Desc: '采购退货', BillNo, Loger: member.StaffName })
  purchaseReturns(world).unshift({
    PurchaseBillNo: bill.BillNo,
    StoreID: bill.StoreID,
    BillInfo,
    BillItems,
  })
  if (bill.lines.every((line) => unreturnedPurchaseCount(world, bill, line) === 0))
    bill.isCancelled = true
}

/** Returns the quantity of a purchase line that wasn't returned. */
export function unreturnedPurchaseCount(
  world: World,
  { BillNo }: Pick<Purchase, 'BillNo'>,
  { ItemID, PurchaseCount }: Pick<Purchase['lines'][number], 'ItemID' | 'PurchaseCount'>,
) {
  const back = purchaseReturns(world)
    .filter(({ PurchaseBillNo }) => PurchaseBillNo === BillNo)
    .flatMap(({ BillItems }) => BillItems.filter((item) => item.ItemID === ItemID))
  return total([PurchaseCount, ...back.map(({ RevokeCount }) => -RevokeCount)])
}

export const hasReturns = (world: World, number: string) =>
  purchaseReturns(world).some(({ PurchaseBillNo }) => PurchaseBillNo === number)

export const purchaseReturnOperations: Handlers = {
  '/api/bill/StoragePurchaseRevokeItems': (query, { world }) => {
    const rows = purchaseReturns(world)
      .flatMap(({ BillInfo, BillItems, StoreID }) =>
        BillItems.map((item) => ({
          ...item,
          RevokeBillNo: BillInfo.BillNo,
          CreateTime: BillInfo.BillTime,
          StoreID,
        })),
      )
      .filter(({ ItemID }) => !query.ItemID || ItemID === query.ItemID)
    return page(rows, query, ['ItemName', 'RevokeBillNo'])
  },
  '/api/bill/CreatePurchaseRevokeBill': giveBack,
  '/api/bill/QueryPurchaseRevokeBills': ({ PurchaseBillNo }, { world }) =>
    purchaseReturns(world).filter((bill) => bill.PurchaseBillNo === PurchaseBillNo),
  '/api/bill/QueryPurchaseDebtRefundBills': ({ PurchaseBillNo }, { world }) =>
    settlementsOf(world, 'purchase', PurchaseBillNo).flatMap(({ refunds }) => refunds),
  '/api/bill/CreatePurchaseDebtRefundBill': ({ PurchaseBillNo, ...sent }, context) => {
    const { world } = context
    const settlement = settlementOf(world, PurchaseBillNo)
    const supplier = supplierOf(world, findPurchase(world, PurchaseBillNo))
    repay(context, settlement, supplier, { ...sent, SettlementBillNo: settlement.BillNo })
  },
}
