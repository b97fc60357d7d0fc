import type { DebtRefundBill } from '../../src/records/settlements'
import { $c } from '../../src/utils/amounts/exact'
import {
  cents,
  debtOf,
  netPaid,
  returnsFor,
  type SettlementBill,
  settlementsOf,
} from '../money/settlements'
import { findOrder } from '../sales/orders'
import type { SaleBill } from '../sales/saleBill'
import { priceOf, saleBill } from '../sales/saleBills'
import { total } from '../stock'
import type { World } from '../world'
import { returnsOf } from './returnHistory'

/** How far the price of the last goods of a sale may differ from the rest of its value. */
const ROUNDING = 0.05

const CLOSED = 4

/**
 * Returns how the money stands for a sale and all that was settled with it: the price of the goods not yet
 * returned, the discounts for them, what is owed, and what was paid and is not to be paid back yet.
 */
export function balanceOf(world: World, sale: string) {
  const settled = settlementsOf(world, 'sale', sale)
  const sales = [...new Set(settled.flatMap(({ bills }) => bills))]
  const back = sales.flatMap((one) => returnsOf(world, one)).map(({ BillInfo }) => BillInfo)
  const discounts = total([
    ...settled.map(({ DiscountAmount }) => DiscountAmount),
    ...settled.flatMap(({ refunds }) => refunds.map(allowanceOf)),
    ...back.map(({ RevokeDiscountAmount }) => -RevokeDiscountAmount),
  ])
  const refundable = total([netPaid(world, settled), -debtOf(returnsFor(world, settled))])
  return {
    settled,
    value: total([
      ...settled.map(({ TotalAmount }) => TotalAmount),
      ...back.map(({ RepaymentAmount }) => -RepaymentAmount),
    ]),
    discounts: Math.max(discounts, 0),
    debt: debtOf(settled),
    refundable: Math.max(refundable, 0),
  }
}

/** Debt that was cleared without a payment wasn't for goods that customers have. */
const allowanceOf = (one: DebtRefundBill) =>
  one.DebtRefundPaymentAmount && one.DebtRefundDiscountAmount

/** Returns how much of the settled goods will never be shipped, as their order is closed. */
function unshipped(world: World, { DemandBillNo }: SaleBill, settled: SettlementBill[]) {
  if (!DemandBillNo || findOrder(world, DemandBillNo).Status !== CLOSED) return 0
  const sales = new Set(settled.flatMap(({ bills }) => bills))
  const shipped = priceOf([...sales].flatMap((one) => saleBill(world, one).lines))
  return total([...settled.map(({ TotalAmount }) => TotalAmount), -shipped])
}

/**
 * Returns how to settle returned goods of a sale: their price is deducted from the customer's debt, then paid
 * back, less their share of the discount. Nothing is owed for goods that will never be shipped.
 */
export function splitRefund(world: World, sale: SaleBill, price: number) {
  const { settled, value, discounts, debt, refundable } = balanceOf(world, sale.BillNo)
  const never = unshipped(world, sale, settled)
  const sum = (field: 'TotalAmount' | 'DiscountAmount') => total(settled.map((bill) => bill[field]))
  const agreed = value && $c(sum('DiscountAmount')).multiply(value).divide(sum('TotalAmount')).value
  // Discounts granted with payments after that were for goods that never left.
  const waived = never ? Math.min(agreed, discounts) : discounts
  const dueFor = (goods: number) =>
    value > 0 ? cents($c(value).subtract(waived).multiply(goods).divide(value)) : 0
  const cost = Math.abs(value - price) < ROUNDING ? value : price
  const owed = never ? Math.max(total([dueFor(total([value, -never])), -refundable]), 0) : debt
  const offset = Math.min(cost, debt, owed)
  const payment = Math.max(Math.min(total([dueFor(cost), -offset]), refundable), 0)
  return { cost, offset, discount: total([cost, -offset, -payment]) }
}
