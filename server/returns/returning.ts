import { billNo, now } from '../clock'
import { customerOf } from '../company/customers'
import type { Signed } from '../handlers'
import { newNumber } from '../kept'
import { onCredit, settleBack, settlements, takeTerms } from '../money/settlements'
import { forAnyDevice } from '../scans/published'
import type { Share } from '../stock'
import type { World } from '../world'
import type { ReturnBill, ReturnLine } from './returnBill'
import { refundFor } from './returnBills'
import { returnRequests } from './returnRequests'

/** Creates a return bill. Missing fields are taken from the customer, or get defaults. */
export function newReturn(
  visit: Signed,
  bill: Pick<ReturnBill, 'CustomerID' | 'WarehouseID' | 'lines'> & Partial<ReturnBill>,
): ReturnBill {
  const { world, member } = visit
  const { Creater, CreaterID } = customerOf(world, bill.CustomerID)
  return {
    BillNo: billNo('CPTH', newNumber(visit)),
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
    ...forAnyDevice(),
    isOpen: false,
    ...bill,
  }
}

/** Creates a return line, with the stock entries that its goods were added to, if they have arrived. */
export const returnLine = (
  visit: Signed,
  line: Omit<ReturnLine, 'ID' | 'ins'>,
  shares: Share[] = [],
): ReturnLine => {
  const { ProductPackageID, RevokeCount, RevokePrice, RevokeRemark, SaleBillNo } = line
  const own = { ProductPackageID, RevokeCount, RevokePrice, RevokeRemark, SaleBillNo }
  return { ...own, ID: newNumber(visit), ins: insOf(visit, shares) }
}

export const insOf = (visit: Signed, shares: Share[]): ReturnLine['ins'] =>
  shares.map(({ line: { ID: StorageID }, count, remark = '' }) => ({
    ID: newNumber(visit),
    StorageID,
    count,
    remark,
  }))

/** Returns the settlement that was created at the audit of a request, if any. */
export const settledAtAudit = (world: World, request: string) =>
  request ? settlements(world).find(({ ApplyBillNo }) => ApplyBillNo === request) : undefined

/** Settles returned goods: with their request, by agreed terms, or else as a debt of the company. */
export function settleReturn(visit: Signed, bill: ReturnBill) {
  const { world } = visit
  const { BillNo, ApplyBillNo, Creater, lines } = bill
  const byRequest = settledAtAudit(world, ApplyBillNo)
  if (byRequest) {
    byRequest.bills.push(BillNo)
    return
  }
  const { ID, SalerName: name } = customerOf(world, bill.CustomerID)
  const cost = refundFor(lines)
  const terms = bill.terms ? takeTerms(bill.terms, cost) : onCredit(cost)
  const request = returnRequests(world).find((one) => one.BillNo === ApplyBillNo)
  const settled = { kind: 'return' as const, Creater, ApplyBillNo, bills: [BillNo] }
  const SaleBillNo = request?.SaleBillNo ?? ''
  settleBack(visit, { ...settled, SaleBillNo }, { ID, name }, terms)
}
