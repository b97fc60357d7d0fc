import { billNo, now } from '../clock'
import { customerOf } from '../company/customers'
import { type MemberContext, Refusal } from '../handlers'
import {
  cents,
  onCredit,
  type SettlementBill,
  settle,
  settlements,
  splitOffTerms,
} from '../money/settlements'
import { whyLocked } from '../scans/ledger'
import { unassigned } from '../scans/published'
import { type Share, total } from '../stock'
import { batchText } from '../stock/items'
import { newNumber } from '../storedRecords'
import type { World } from '../world'
import { findOrder } from './orders'
import type { SaleBill, SaleLine } from './saleBill'
import { priceOf, saleBill } from './saleBills'

/** Creates a sale bill. Missing fields are taken from the order or the customer, or get defaults. */
export function newBill(
  context: MemberContext,
  bill: Pick<SaleBill, 'SalerID' | 'lines'> & Partial<SaleBill>,
): SaleBill {
  const { world, member } = context
  const customer = customerOf(world, bill.SalerID)
  const order = bill.DemandBillNo ? findOrder(world, bill.DemandBillNo) : undefined
  const ID = newNumber(context)
  const BillNo = billNo('CPXS', ID)
  const known = Object.entries(bill).filter(([, value]) => value !== undefined && value !== null)
  return {
    ID,
    BillNo,
    StoreID: member.CurrentStoreID,
    BillTime: now(),
    RecordTime: now(),
    Contact: order?.Customer ?? customer.Contacter,
    ContactTel: order?.CustomerTel ?? customer.Tel,
    ContactAddress: order?.CustomerAddress ?? customer.Address,
    Creater: order?.Principal ?? customer.Creater,
    CreaterID: order?.PrincipalID ?? customer.CreaterID,
    Recorder: member.StaffName,
    DemandBillNo: '',
    StoreRemark: '',
    SaleDocImgs: '',
    ThirdPartyBillNo: '',
    IsFromCode: 0,
    TaskID: BillNo,
    ...unassigned(),
    isOpen: false,
    ...Object.fromEntries(known),
    SalerID: customer.ID,
    lines: bill.lines,
  }
}

export function refuseLocked(world: World, shares: Share[]) {
  for (const { line } of shares) {
    const lock = whyLocked(world, { StorageID: line.ID })
    if (lock) throw new Refusal(-1, `${batchText(world, line)} ${lock}`)
  }
}

/** Records the stock that a line has taken. */
export const addOutItems = (line: SaleLine, shares: Share[], Creater: string) =>
  line.outItems.push(
    ...shares.map(({ line: { ID }, count, remark = '' }) => ({
      StorageID: ID,
      count,
      remark,
      Creater,
      returns: [],
    })),
  )

/** Returns the settlement that was created at the audit of an order, if any. */
export const settledByOrder = (world: World, number: string | undefined) =>
  number
    ? settlements(world).find(
        ({ kind, DemandBillNo }) => kind === 'sale' && DemandBillNo === number,
      )
    : undefined

/** Returns how much of newly shipped goods the settlement of their order covers. */
function coveredBy(
  world: World,
  { TotalAmount, bills }: SettlementBill,
  bill: SaleBill,
  price: number,
) {
  const shipped = [...new Set([...bills, bill.BillNo])].flatMap((one) => saleBill(world, one).lines)
  return Math.max(Math.min(price, total([TotalAmount, price, -priceOf(shipped)])), 0)
}

/**
 * Settles shipped goods: by agreed terms, with their order, or else as a debt. The settlement of an order
 * covers its amount only once, even if goods came back, as they were paid back.
 */
export function settleGoods(context: MemberContext, bill: SaleBill, price: number) {
  const { world } = context
  const byOrder = settledByOrder(world, bill.DemandBillNo)
  const covered = byOrder ? coveredBy(world, byOrder, bill, price) : 0
  if (byOrder && covered && !byOrder.bills.includes(bill.BillNo)) byOrder.bills.push(bill.BillNo)
  const cost = cents(price - covered)
  if (byOrder && !cost) return
  const { ID, SalerName: name } = customerOf(world, bill.SalerID)
  const terms = bill.terms ? splitOffTerms(bill.terms, cost) : onCredit(cost)
  settle(
    context,
    { kind: 'sale', Creater: bill.Creater, bills: [bill.BillNo] },
    { ID, name },
    terms,
  )
}
