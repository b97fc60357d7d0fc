import type { GoodsRefund } from '../../src/records/settlements'
import { $c } from '../../src/utils/exact'
import { cents, debtOf, keptOf, roundingOf, settlementsOf } from '../money/settlements'
import { heldOf } from '../sales/comebacks'
import type { SaleBill } from '../sales/saleBill'
import { total } from '../stock'
import type { World } from '../world'
import { returnsOf } from './saleReturns'

/**
 * What goods of a sale are worth that have just come back, at what they have cost: first they cancel what
 * is owed for it, then they bring what was paid. They take along their part of what was let off.
 */
export function worthOf(world: World, sale: SaleBill, price: number) {
  const settled = settlementsOf(world, 'sale', sale.BillNo)
  const sales = [...new Set(settled.flatMap(({ bills }) => bills))]
  const before = sales.flatMap((number) => returnsOf(world, number)).map((one) => one.BillInfo)
  const sum = (field: Extract<keyof GoodsRefund, `${string}Amount`>) =>
    total(before.map((one) => one[field]))
  const value = total([...settled.map(({ TotalAmount }) => TotalAmount), -sum('RepaymentAmount')])
  const owedBack = total([
    sum('RepaymentAmount'),
    -sum('DebtOffsetAmount'),
    -sum('RevokeDiscountAmount'),
    -sum('RevokeInComeAmount'),
  ])
  // What each side owes the other is nobody's any more.
  const debt = Math.max(total([debtOf(settled), -owedBack]), 0)
  const credit = Math.max(total([owedBack, -debtOf(settled)]), 0)
  const paid = total([keptOf(world, settled), -credit])

  // The last part takes what the others have left.
  const isLast =
    sales.length === 1 && sale.lines.every(({ outs }) => outs.every((out) => !heldOf(out)))
  const prices = sale.lines.map(({ SingleAmount }) => SingleAmount)
  const isRounding = Math.abs(value - price) <= roundingOf(prices, before.length)
  const cost = isLast && isRounding ? value : price

  const offset = Math.min(cost, debt)
  const rest = cents(cost - offset)
  const letOff = Math.max(total([value, -debt, -paid]), 0)
  const share = value > 0 ? cents($c(letOff).multiply(Math.min(cost, value)).divide(value)) : 0
  const discount = Math.max(Math.min(share, rest), cents(rest - Math.max(paid, 0)))
  return { cost, offset, discount }
}
