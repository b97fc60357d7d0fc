import type { DebtRefund, DebtRefundBill } from '@/records/settlements'
import { $c, centsUpTo } from '@/utils/exact'
import type { Balance } from './refund'

/** A debt that is paid off in parts: of a customer, or of the company. */
export interface Debt {
  DebtAmount: number
  DebtRefundAmount: number
  /** 1 while some of it is open. */
  DebtStatus: number
}

export const openDebt = ({ DebtAmount, DebtRefundAmount }: Omit<Debt, 'DebtStatus'>) =>
  $c(DebtAmount).subtract(DebtRefundAmount).value

/** How the money for a sale stands. Of its debt, `undue` is for goods that never leave. */
export type SaleMoney = Balance & { undue?: number }

export type Payment = Omit<DebtRefundBill, 'SettlementBillNo'>
type NewPayment = Omit<DebtRefund, 'SettlementBillNo'>

/** Whose debts are paid off, in its words and by its operations. */
export interface Repayment<Owed extends Debt = Debt> {
  /** What a payment is called. */
  word: '收款' | '付款' | '还款'
  readDebt: (BillNo: string) => Promise<Owed>
  readPayments: (BillNo: string) => Promise<Payment[]>
  /** Of the sale that the debt is about: the other side may owe, too. Nothing where nobody can tell. */
  readSale?: (debt: Owed, BillNo: string) => Promise<SaleMoney | undefined>
  pay: (BillNo: string, payment: NewPayment) => Promise<unknown>
}

/** What of a debt for returned goods the customer has neither paid nor owes: he isn't due it. */
export const neverPaid = (open: number, { paid, debt }: Pick<SaleMoney, 'paid' | 'debt'>) =>
  Math.max($c(open).subtract(Math.max(paid, 0)).subtract(Math.max(debt, 0)).value, 0)

/** What a payment clears, and the money for it. It never exceeds the debt, nor its allowance the amount. */
export function paymentOf(amount: number, allowance: number, open: number) {
  const DebtRefundAmount = centsUpTo(open, amount)
  const DebtRefundDiscountAmount = centsUpTo(DebtRefundAmount, allowance)
  return {
    DebtRefundAmount,
    DebtRefundDiscountAmount,
    DebtRefundPaymentAmount: $c(DebtRefundAmount).subtract(DebtRefundDiscountAmount).value,
  }
}
