import { $c } from '@/utils/exact'

/** How the price of goods that go back is paid. */
export interface Refund {
  /** What they have cost, to the cent. */
  total: number
  /** What of it cancels a debt. */
  offset: number
  /** What is let go. */
  discount: number
  /** What is paid. */
  payment: number
}

/** What is still owed for the goods comes first; no discount exceeds the rest. */
export function refundOf(total: number, openDebt: number, typedDiscount: number): Refund {
  const offset = Math.min(total, Math.max(openDebt, 0))
  const rest = $c(total).subtract(offset).value
  const discount = Math.min(Math.max($c(typedDiscount).toCents().value, 0), rest)
  return { total, offset, discount, payment: $c(rest).subtract(discount).value }
}
