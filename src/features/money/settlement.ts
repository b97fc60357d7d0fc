import type { SettlementOrder } from '@/records/settlements'
import { $c, centsUpTo } from '@/utils/exact'
import { type Balance, letOffWith, refundOf, setOff } from './refund'

/** What the user says of the money. All else follows from the total. */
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

/** For other goods nothing is agreed yet; the account stays chosen. */
export const agreeAnew = ({ StoreAccount }: Terms): Terms => ({ ...noTerms, StoreAccount })

/**
 * How a bill begins to be settled. Goods of a sale that come back take along their part of what was let
 * off, and what the customer still owes for them stays on credit.
 */
export function usualTerms(total: number, sale?: Balance): Terms {
  const standing = sale && setOff(sale)
  const DiscountAmount = letOffWith(total, standing)
  return { ...noTerms, DiscountAmount, DebtAmount: refundOf(total, standing).offset }
}

/**
 * How a total is settled. No discount exceeds it and no credit what is left, however the total has
 * changed since they were typed. For goods of a sale, no money is paid that hasn't come in for them.
 */
export function settle(TotalAmount: number, terms: Terms, sale?: Balance): SettlementOrder {
  const least = refundOf(TotalAmount, sale && setOff(sale), 0)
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

/** What the amounts are called. Without a word for the credit, none can be typed. */
export interface SettlementWords {
  total: string
  discount: string
  receivable?: string
  /** With the word for what is due before it. */
  credit?: string
  payment: string
  account: string
}

export const saleWords: SettlementWords = {
  total: '订单总额',
  discount: '订单折扣',
  receivable: '应收金额',
  credit: '挂账金额',
  payment: '实收金额',
  account: '收款账户',
}

/** For goods that a customer sends back. */
export const refundWords: SettlementWords = {
  total: '退货总额',
  discount: '付款折扣',
  receivable: '应付金额',
  credit: '挂账金额',
  payment: '实付金额',
  account: '付款账户',
}
