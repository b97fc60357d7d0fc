import type { SettlementOrder } from '@/records/settlements'
import { $c, centsUpTo } from '@/utils/amounts/exact'
import { type Balance, netBalance, splitRefund } from './refund'

/** What the user decides about the money. The other amounts follow from the total. */
export type Terms = Pick<
  SettlementOrder,
  'DiscountAmount' | 'DebtAmount' | 'DebtRemark' | 'StoreAccount'
>

export type Credit = Pick<Terms, 'DebtAmount' | 'DebtRemark'>

export const noTerms: Readonly<Terms> = Object.freeze({
  DiscountAmount: 0,
  DebtAmount: 0,
  DebtRemark: '',
  StoreAccount: '',
})

/** Resets the terms for other goods, but keeps the account. */
export const resetTerms = ({ StoreAccount }: Terms): Terms => ({ ...noTerms, StoreAccount })

/**
 * Returns the initial terms of a bill. Returned goods are settled as `splitRefund` does; on credit while it is
 * unknown what was paid for them.
 */
export function initialTerms(total: number, saleBalance?: Balance): Terms {
  if (saleBalance?.problem) return { ...noTerms, DebtAmount: total }
  const { discount, offset } = splitRefund(total, saleBalance && netBalance(saleBalance))
  return { ...noTerms, DiscountAmount: discount, DebtAmount: offset }
}

/** What the amounts of a bill depend on, besides its terms. */
interface Basis {
  total: number
  /** Balance of the sale whose goods are returned. */
  saleBalance?: Balance
}

/**
 * Returns the terms of a bill whose total or balance a colleague has changed. Typed amounts stay, and what was
 * wholly on credit still is, as it would otherwise be booked as paid.
 */
export function renewedTerms(terms: Terms, before: Basis, now: Basis): Terms {
  const [preset, { DiscountAmount, DebtAmount }] = [before, now].map(({ total, saleBalance }) =>
    initialTerms(total, saleBalance),
  )
  if (terms.DiscountAmount === preset.DiscountAmount && terms.DebtAmount === preset.DebtAmount)
    return { ...terms, DiscountAmount, DebtAmount }
  const settled = settle(before.total, terms, before.saleBalance)
  const isOnCredit = settled.DebtAmount > 0 && settled.PaymentAmount === 0
  return isOnCredit && now.total !== before.total ? { ...terms, DebtAmount: now.total } : terms
}

/**
 * Settles a total. Limits the discount to the total and the credit to the rest, as the total may have changed
 * since they were typed. For goods of a sale, never refunds more than was paid for them.
 */
export function settle(TotalAmount: number, terms: Terms, saleBalance?: Balance): SettlementOrder {
  const least = splitRefund(TotalAmount, saleBalance && netBalance(saleBalance), 0)
  const DiscountAmount = Math.max(centsUpTo(TotalAmount, terms.DiscountAmount), least.discount)
  const ReceivableAmount = $c(TotalAmount).subtract(DiscountAmount).value
  const DebtAmount = Math.min(
    Math.max(centsUpTo(ReceivableAmount, terms.DebtAmount), least.offset),
    ReceivableAmount,
  )
  return {
    ...terms,
    TotalAmount,
    DiscountAmount,
    ReceivableAmount,
    DebtAmount,
    PaymentAmount: $c(ReceivableAmount).subtract(DebtAmount).value,
  }
}

/** Labels of the amounts. */
export interface SettlementWords {
  total: string
  discount: string
  /** What is left after the discount, and how much of it is put on credit. Without them, nothing can be. */
  credit?: { receivable: string; debt: string }
  payment: string
  account: string
}

export const saleWords: SettlementWords = {
  total: '订单总额',
  discount: '订单折扣',
  credit: { receivable: '应收金额', debt: '挂账金额' },
  payment: '实收金额',
  account: '收款账户',
}

/** For goods that a customer returns. */
export const refundWords: SettlementWords = {
  total: '退货总额',
  discount: '付款折扣',
  credit: { receivable: '应付金额', debt: '挂账金额' },
  payment: '实付金额',
  account: '付款账户',
}
