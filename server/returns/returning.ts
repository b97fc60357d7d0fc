import { billNo, now } from '../clock'
import { customerOf } from '../company/customers'
import type { MemberContext } from '../handlers'
import { onCredit, settlements, settleWithOffset, splitOffTerms } from '../money/settlements'
import { unassigned } from '../scans/published'
import type { Share } from '../stock'
import { newNumber } from '../storedRecords'
import type { World } from '../world'
import type { ReturnBill, ReturnLine } from './returnBill'
import { refundFor } from './returnBills'
import { returnRequests } from './returnRequests'

/** Creates a return bill. Missing fields are taken from the customer, or get defaults. */
export function newReturn(
  context: MemberContext,
  bill: Pick<ReturnBill, 'CustomerID' | 'WarehouseID' | 'lines'> & Partial<ReturnBill>,
): ReturnBill {
  const { world, member } = context
  const { Creater, CreaterID } = customerOf(world, bill.CustomerID)
  return {
    BillNo: billNo('CPTH', newNumber(context)),
    StoreID: member.CurrentStoreID,
    BillTime: now(),
    InTime: now(),
    ApplyBillNo: '',
    Creater,
    CreaterID,
    Recorder: member.StaffName,
    StorageIner: member.StaffName,
    Contact: '',
    ContactTel: '',
    ContactAddress: '',
    DocUrls: '',
    ThirdPartyBillNo: '',
    StoreRemark: '',
    IsFromCode: 0,
    ...unassigned(),
    isOpen: false,
    ...bill,
  }
}

/** Creates a return line, with the stock lines that its goods were added to, if they have arrived. */
export const returnLine = (
  context: MemberContext,
  line: Omit<ReturnLine, 'ID' | 'inItems'>,
  shares: Share[] = [],
): ReturnLine => {
  const { ProductPackageID, RevokeCount, RevokePrice, RevokeRemark, SaleBillNo } = line
  const own = { ProductPackageID, RevokeCount, RevokePrice, RevokeRemark, SaleBillNo }
  return { ...own, ID: newNumber(context), inItems: inItemsOf(context, shares) }
}

export const inItemsOf = (context: MemberContext, shares: Share[]): ReturnLine['inItems'] =>
  shares.map(({ line: { ID: StorageID }, count, remark = '' }) => ({
    ID: newNumber(context),
    StorageID,
    count,
    remark,
  }))

/** Returns the settlement that was created at the audit of a request, if any. */
export const settledAtAudit = (world: World, request: string) =>
  request ? settlements(world).find(({ ApplyBillNo }) => ApplyBillNo === request) : undefined

/** Settles returned goods: with their request, by agreed terms, or else as a debt of the company. */
export function settleReturn(context: MemberContext, bill: ReturnBill) {
  const { world } = context
  const { BillNo, ApplyBillNo, Creater, lines } = bill
  const byRequest = settledAtAudit(world, ApplyBillNo)
  if (byRequest) {
    byRequest.bills.push(BillNo)
    return
  }
  const { ID, SalerName: name } = customerOf(world, bill.CustomerID)
  const cost = refundFor(lines)
  const terms = bill.terms ? splitOffTerms(bill.terms, cost) : onCredit(cost)
  const request = returnRequests(world).find((one) => one.BillNo === ApplyBillNo)
  const settled = { kind: 'return' as const, Creater, ApplyBillNo, bills: [BillNo] }
  const SaleBillNo = request?.SaleBillNo ?? ''
  settleWithOffset(context, { ...settled, SaleBillNo }, { ID, name }, terms)
}
