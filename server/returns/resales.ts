import type { Request } from '../../src/records'
import { CodeState } from '../../src/records/trace'
import { customerOf } from '../company/customers'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { readTerms, settleWithoutRequest } from '../money/settlements'
import { recordReturn } from '../sales/returnedGoods'
import type { SaleLine } from '../sales/saleBill'
import { priceOf, saleBill, saleBills } from '../sales/saleBills'
import { headOf, readLines } from '../sales/saleEntry'
import { lineFor, parcelsOf } from '../sales/scannedSales'
import { addOutItems, newBill, refuseLocked, settleGoods } from '../sales/selling'
import { allContentsOf, noteCodes } from '../scans/ledger'
import { type Cause, total } from '../stock'
import { splitRefund } from './balance'
import { refundFor } from './returnBills'
import { settledAtAudit } from './returning'
import { codesFor, ownRequest, type ReturnRequest } from './returnRequests'

/** Throws unless exactly the returned goods are sold. */
function refuseOthers({ lines }: ReturnRequest, sold: SaleLine[]) {
  const textOf = (counts: [ProductPackageID: string, count: number][]) =>
    counts.map(String).sort().join()
  const wanted = textOf(lines.map((line) => [line.ProductPackageID, line.RevokeCount]))
  if (textOf(sold.map((line) => [line.ProductPackageID, line.SaleCount])) !== wanted)
    throw new Refusal(-1, '转售产品与退货申请单不一致，请重新打开')
}

/** Credits the returning customer with what the goods are worth, as no screen settles this return. */
function credit(context: MemberContext, request: ReturnRequest) {
  const { world } = context
  const { BillNo: ApplyBillNo, SaleBillNo, CustomerID, Creater, lines } = request
  if (settledAtAudit(world, ApplyBillNo)) return
  const { ID, SalerName: name } = customerOf(world, CustomerID)
  const settled = { kind: 'return' as const, Creater, ApplyBillNo, SaleBillNo, bills: [] }
  const refund = splitRefund(world, saleBill(world, SaleBillNo), refundFor(lines))
  settleWithoutRequest(context, settled, { ID, name }, refund)
}

/** Sells the goods of a request to another customer. They go there directly, so no stock changes. */
function resell(
  sent: Request<'/api/bill/ProductStorageRevokeApplyBillToSale'>,
  context: MemberContext,
) {
  const { world, member } = context
  const request = ownRequest(context, sent.RevokeApplyBillNo, [0])
  const codes = codesFor(world, request)
  const parcels = parcelsOf(world, codes)
  for (const { shares } of parcels) refuseLocked(world, shares)
  const lines = readLines(context, sent)
  refuseOthers(request, lines)
  const price = total(lines.map((line) => priceOf([line])))
  const terms = readTerms(context, 'sale', sent, price)
  const head = headOf(sent)
  const bill = newBill(context, {
    ...head,
    ...(!head.Creater && { Creater: member.StaffName, CreaterID: member.StaffID }),
    SalerID: sent.SalerID,
    terms,
    lines,
  })

  const back: Cause = { Desc: '退货转售', BillNo: request.BillNo, Loger: member.StaffName }
  for (const parcel of parcels) {
    recordReturn(world, request.SaleBillNo, parcel, back, 'scan')
    addOutItems(lineFor(context, bill, parcel.ProductPackageID), parcel.shares, member.StaffName)
  }
  noteCodes(world, allContentsOf(world, codes).codes, bill, CodeState.sold)
  saleBills(world).unshift(bill)
  settleGoods(context, bill, price)
  credit(context, request)
  Object.assign(request, { BillStatus: 3, ReSaleBillNo: bill.BillNo })
}

export const resaleOperations: Handlers = {
  '/api/bill/ProductStorageRevokeApplyBillToSale': resell,
}
