import type { GoodsRefund } from '../../src/records/settlements'
import { $c } from '../../src/utils/exact'
import { unitsIn } from '../company/products'
import {
  cents,
  debtOf,
  keptOf,
  returnsFor,
  roundingOf,
  type SettlementBill,
  settlementsOf,
} from '../money/settlements'
import { heldOf } from '../sales/comebacks'
import { findOrder } from '../sales/orders'
import type { SaleBill, SaleLine } from '../sales/saleBill'
import { priceOf, saleBills } from '../sales/saleBills'
import { total } from '../stock'
import type { World } from '../world'
import { returnsOf } from './returnHistory'

const CLOSED = 4

/** Returns the amount settled with a closed order for goods that will never be shipped. */
function unshipped(world: World, { DemandBillNo, TotalAmount }: SettlementBill) {
  if (!DemandBillNo || findOrder(world, DemandBillNo).Status !== CLOSED) return 0
  const sales = saleBills(world).filter((sale) => sale.DemandBillNo === DemandBillNo)
  return Math.max(total([TotalAmount, -priceOf(sales.flatMap(({ lines }) => lines))]), 0)
}

/** Whether part of a line was returned in opened packages. */
const isOpened = (world: World) => (line: SaleLine) =>
  line.outs.some(({ back }) =>
    back.some(({ count }) => count % unitsIn(world, line.ProductPackageID) !== 0),
  )

/**
 * Returns how the money stands for a sale and everything settled together with it: the value of the goods not
 * yet returned, what of it is owed, and what was paid. Goods that will never be shipped don't count, nor does
 * what was settled for them.
 */
export function standingOf(world: World, sale: SaleBill) {
  const settled = settlementsOf(world, 'sale', sale.BillNo)
  const sales = [...new Set(settled.flatMap(({ bills }) => bills))]
  const before = sales.flatMap((number) => returnsOf(world, number)).map((one) => one.BillInfo)
  const sum = (field: Extract<keyof GoodsRefund, `${string}Amount`>) =>
    total(before.map((one) => one[field]))
  const never = total(settled.map((settlement) => unshipped(world, settlement)))
  const price = total(settled.map(({ TotalAmount }) => TotalAmount))
  const letOff = total(settled.map(({ DiscountAmount }) => DiscountAmount))
  // Settled requests whose goods haven't arrived yet.
  const ahead = returnsFor(world, settled).filter(({ bills }) => !bills.length)
  const coming = total(ahead.map(({ TotalAmount }) => TotalAmount))
  const value = total([price, -sum('RepaymentAmount'), -coming, -never])
  const owedBack = total([
    sum('RepaymentAmount'),
    -sum('DebtOffsetAmount'),
    -sum('RevokeDiscountAmount'),
    -sum('RevokeInComeAmount'),
    debtOf(ahead),
  ])
  const [debt, kept] = [debtOf(settled), keptOf(world, settled)]

  const agreed = (goods: number) =>
    goods > 0 ? cents($c(price).subtract(letOff).multiply(goods).divide(price)) : 0
  const beyond = total([debt, kept, -owedBack, -agreed(value)])
  const undue = Math.max(Math.min(beyond, agreed(never)), 0)
  const undueDebt = Math.min(undue, debt)

  const opened = sale.lines.filter(isOpened(world)).map(({ SingleAmount }) => SingleAmount)
  return {
    value,
    owedBack,
    debt: total([debt, -undueDebt]),
    paid: total([kept, undueDebt, -undue]),
    /** Whether no other sale was settled together with this one. */
    isAlone: sales.length === 1,
    rounding: roundingOf(before.length + ahead.length, opened),
  }
}

/**
 * Returns how to settle returned goods of a sale at their selling price: they are first offset against the
 * debt for the sale, then paid back. They take along their share of the discount.
 */
export function worthOf(world: World, sale: SaleBill, price: number) {
  const { value, owedBack, isAlone, rounding, ...standing } = standingOf(world, sale)
  // Cancel out what both sides owe each other.
  const debt = Math.max(total([standing.debt, -owedBack]), 0)
  const credit = Math.max(total([owedBack, -standing.debt]), 0)
  const paid = total([standing.paid, -credit])

  // The last goods take whatever value is left, which evens out rounding.
  const isLast = isAlone && sale.lines.every(({ outs }) => outs.every((out) => !heldOf(out)))
  const cost = isLast && Math.abs(value - price) <= rounding ? value : price

  const offset = Math.min(cost, debt)
  const rest = cents(cost - offset)
  const letOff = Math.max(total([value, -debt, -paid]), 0)
  const share = value > 0 ? cents($c(letOff).multiply(Math.min(cost, value)).divide(value)) : 0
  const discount = Math.max(Math.min(share, rest), cents(rest - Math.max(paid, 0)))
  return { cost, offset, discount }
}
