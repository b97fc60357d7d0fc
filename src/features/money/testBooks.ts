import type { SettlementOrder } from '../../records/settlements'
import { $c, sumOf } from '../../utils/amounts/exact'
import type { paymentOf } from './repayment'

export const cents = (amount: Parameters<typeof $c>[0]) => $c(amount).toCents().value
export const costOf = (lines: [count: number, price: number][]) =>
  cents(sumOf(lines.map(([count, price]) => $c(count).multiply(price))))

/** Random numbers that are the same each time. */
export function randomFrom(seed: number) {
  let state = seed
  const next = () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  const upTo = (most: number) => Math.floor(next() * (most + 1))
  return {
    upTo,
    isOf: (share: number) => next() < share,
    pick: <T>(all: readonly T[]) => all[upTo(all.length - 1)],
    /** Returns a part of an amount: often nothing or all. */
    part: (most: number) => cents([0, most, most / 2, next() * most][upTo(3)]),
  }
}

/** What a clerk notes about a settlement, and pays back by the rules alone. */
export class Book {
  /** Price of the goods that the customer has or will get, and what was let off for them. */
  value = 0
  discounts = 0
  /** The part of the price that was let off at the start. */
  private agreed = 0
  debt = 0
  paid = 0

  settle({ TotalAmount, DiscountAmount, DebtAmount, PaymentAmount }: SettlementOrder) {
    this.value += TotalAmount
    this.discounts += DiscountAmount
    this.agreed = TotalAmount && DiscountAmount / TotalAmount
    this.debt += DebtAmount
    this.paid += PaymentAmount
  }
  collect(payment: ReturnType<typeof paymentOf>) {
    this.debt -= payment.DebtRefundAmount
    this.discounts += payment.DebtRefundDiscountAmount
    this.paid += payment.DebtRefundPaymentAmount
  }
  /**
   * Forgets the goods that will never be shipped, and what is owed for them. Returns whether the books can't tell
   * for which goods something was let off, as some of the others were paid too.
   */
  close(never: number) {
    const isAllowed = this.discounts > this.value * this.agreed + 0.05
    this.value -= never
    this.discounts -= never * this.agreed
    const owed = this.value - this.discounts - this.paid
    this.debt = Math.min(Math.max(owed, 0), this.debt)
    return isAllowed && owed < -0.05
  }
  /** Returns what is deducted from the debt for goods, at full price, and what is paid back. */
  due(price: number) {
    const offset = Math.min(price, this.debt)
    const share = this.value > 0 ? (this.discounts * price) / this.value : 0
    return { offset, payment: Math.min(Math.max(price - offset - share, 0), this.paid) }
  }
  giveBack(price: number, offset: number, payment: number) {
    const waived = price - offset - payment
    this.value -= price
    this.debt -= offset
    this.discounts -= waived
    this.paid -= payment
  }
}
