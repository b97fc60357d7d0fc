import type { DebtRefund, DebtRefundBill } from '@/records/settlements'
import { $c, centsUpTo } from '@/utils/amounts/exact'
import type { Balance } from './refund'

/** A debt that is paid off in parts, by a customer or by the company. */
export interface Debt {
  DebtAmount: number
  DebtRefundAmount: number
  /** 1 while some of it is unpaid. */
  DebtStatus: number
}

export const openDebt = ({ DebtAmount, DebtRefundAmount }: Omit<Debt, 'DebtStatus'>) =>
  $c(DebtAmount).subtract(DebtRefundAmount).value

export type Payment = Omit<DebtRefundBill, 'SettlementBillNo'>
type NewPayment = Omit<DebtRefund, 'SettlementBillNo'>

/** Whose debts are paid off, with their texts and operations. */
export interface Repayment<Owed extends Debt = Debt> {
  /** What a payment is called. */
  word: '收款' | '付款' | '还款'
  readDebt: (BillNo: string) => Promise<Owed>
  readPayments: (BillNo: string) => Promise<Payment[]>
  /**
   * Reads the balance of the debt's sale, as the other side may owe money too. Undefined if the servers don't tell;
   * null if nobody can, as the order was closed and some of its goods were returned, or repayments are missing.
   */
  readBalance?: (debt: Owed, BillNo: string) => Promise<Balance | null | undefined>
  pay: (BillNo: string, payment: NewPayment) => Promise<unknown>
}

/** Returns the part of a debt for returned goods that the customer neither paid nor owes: it isn't due. */
export const neverPaid = (open: number, { paid, debt }: Pick<Balance, 'paid' | 'debt'>) =>
  Math.max($c(open).subtract(Math.max(paid, 0)).subtract(Math.max(debt, 0)).value, 0)

/** Returns the part of a customer's debt that is for goods which a closed order never shipped: it isn't due. */
export const neverShipped = (open: number, { debt }: Pick<Balance, 'debt'>) =>
  $c(open).subtract(debt).value

/** Limits a payment to the debt, and its allowance to the payment. Returns the resulting amounts. */
export function paymentOf(amount: number, allowance: number, open: number) {
  const DebtRefundAmount = centsUpTo(open, amount)
  const DebtRefundDiscountAmount = centsUpTo(DebtRefundAmount, allowance)
  return {
    DebtRefundAmount,
    DebtRefundDiscountAmount,
    DebtRefundPaymentAmount: $c(DebtRefundAmount).subtract(DebtRefundDiscountAmount).value,
  }
}
