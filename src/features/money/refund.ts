import type { AccountNamed } from '@/records/settlements'
import { $c, centsUpTo } from '@/utils/exact'
import { inUnits } from '@/utils/quantity'

/** A batch of which some can go back. */
export interface RefundLine<Row> {
  ID: number
  row: Row
  name: string
  unit: string
  /** Of one unit. */
  price: number
  /** How many can go back at most. */
  left: number
  /** Missing until it is good. */
  count?: number
  remark: string
}

/** Goods of a bill that go back, as `RefundPage` shows them. */
export interface ReturnBill<Row> {
  read: () => Promise<{ lines: RefundLine<Row>[]; debt: number }>
  /** Whether the debt is for other bills, too: then it doesn't keep this one from coming back whole. */
  sharesDebt: () => boolean
  save: (
    lines: RefundLine<Row>[],
    refund: Refund,
    money: AccountNamed & { StoreAccount: string; StoreRemark: string },
  ) => Promise<unknown>
  saved: () => unknown
  listPage: string
  words: {
    kind: '采购' | '销售'
    money: string
    discount: string
    account: string
    payment: string
    /** Said when nothing can go back, and when nothing was typed. */
    none: string
    nothing: string
  }
}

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
  const discount = centsUpTo(rest, typedDiscount)
  return { total, offset, discount, payment: $c(rest).subtract(discount).value }
}

type Counted = Pick<RefundLine<unknown>, 'count' | 'left'>

/** How many go back: what reads like all that is left means exactly that. */
export const goingBack = ({ count = 0, left }: Counted) => inUnits(count, { size: 1 }, left)

/** What the goods have cost: the exact sum, rounded once. */
export const costOf = (lines: (Counted & { price: number })[]) =>
  lines.reduce((sum, line) => sum.add($c(goingBack(line)).multiply(line.price)), $c(0)).toCents()
    .value
