import type { DebtRefundBill } from '../../src/records/settlements'
import {
  cents,
  debtOf,
  netPaid,
  paid,
  returnsFor,
  type SettlementBill,
  settlementsOf,
} from '../money/settlements'
import { costOf, findOrder } from '../sales/orders'
import type { SaleBill } from '../sales/saleBill'
import { priceOf, saleBill } from '../sales/saleBills'
import { total } from '../stock'
import type { World } from '../world'
import { returnsOf } from './returnHistory'

/** How far the price of the last goods of a sale may differ from the rest of its value. */
const ROUNDING = 0.05

const CLOSED = 4

/** Returns how much of the settled goods will never be shipped, as their order is closed. */
function unshipped(world: World, { DemandBillNo }: SaleBill, settled: SettlementBill[]) {
  if (!DemandBillNo || findOrder(world, DemandBillNo).Status !== CLOSED) return 0
  const sales = new Set(settled.flatMap(({ bills }) => bills))
  const shipped = priceOf([...sales].flatMap((one) => saleBill(world, one).lines))
  return Math.max(total([...settled.map(({ TotalAmount }) => TotalAmount), -shipped]), 0)
}

/**
 * Returns how the money stands for a sale and all that was settled with it: the price of the goods that left or
 * will, and of those not yet returned, what is owed, and what was paid and is not to be paid back yet.
 */
export function balanceOf(world: World, sale: SaleBill) {
  const settled = settlementsOf(world, 'sale', sale.BillNo)
  const sales = [...new Set(settled.flatMap(({ bills }) => bills))]
  const back = sales.flatMap((one) => returnsOf(world, one)).map(({ BillInfo }) => BillInfo)
  const all = settled.map(({ TotalAmount }) => TotalAmount)
  const sold = total([...all, -unshipped(world, sale, settled)])
  const value = total([sold, ...back.map(({ RepaymentAmount }) => -RepaymentAmount)])
  const refundable = total([netPaid(world, settled), -debtOf(returnsFor(world, settled))])
  return { settled, back, sold, value, debt: debtOf(settled), refundable: Math.max(refundable, 0) }
}

/** Debt that was cleared without a payment wasn't for goods that customers have. */
const allowanceOf = (one: DebtRefundBill) =>
  one.DebtRefundPaymentAmount && one.DebtRefundDiscountAmount

/**
 * Returns how to settle returned goods of a sale: their price is deducted from the customer's debt, then paid
 * back, less what was let off for these. Nothing is owed for goods that will never be shipped.
 */
export function splitRefund(world: World, sale: SaleBill, price: number) {
  const { settled, back, sold, value, debt, refundable } = balanceOf(world, sale)
  const sum = (field: 'TotalAmount' | 'DiscountAmount') => total(settled.map((bill) => bill[field]))
  const agreed = sold && cents((sum('DiscountAmount') * sold) / sum('TotalAmount'))
  const allowed = total([agreed, ...settled.flatMap(({ refunds }) => refunds.map(allowanceOf))])
  const cleared = [...settled.map(paid), ...back.map(({ DebtOffsetAmount }) => DebtOffsetAmount)]
  const unpaid = total([sold, -total(cleared)])
  // Goods that are shipped again are settled again.
  const { DemandBillNo } = sale
  const ordered = (DemandBillNo && costOf(findOrder(world, DemandBillNo))) || sold
  let [left, discounts] = [Math.min(ordered, sold), Math.min(allowed, Math.max(unpaid, agreed))]
  const oldestFirst = [...back].reverse().sort((a, b) => a.BillTime.localeCompare(b.BillTime))
  for (const one of oldestFirst) {
    left = Math.max(left, one.RepaymentAmount)
    const share = left > 0 ? (discounts * one.RepaymentAmount) / left : 0
    // What was deducted beyond that was for damage. Other goods don't bring it back.
    discounts -= Math.min(one.RevokeDiscountAmount, share)
    left -= one.RepaymentAmount
  }
  const owed = total([unpaid, -allowed])
  const cost = Math.abs(value - price) < ROUNDING ? value : price
  const share = value > 0 ? (discounts * Math.min(cost, value)) / value : 0
  const offset = Math.max(Math.min(cost, debt, owed), 0)
  const payment = Math.max(Math.min(cents(cost - offset - share), refundable), 0)
  return { cost, offset, discount: total([cost, -offset, -payment]) }
}
