import { agrees, showView } from '@/screen'
import { moneyText } from '@/utils/QLib/money'
import ConfirmPayment from './ConfirmPayment.vue'
import type { Credit, Terms } from './settlement'

export interface PaymentQuestion {
  question: string
  total: number
  terms: Terms
  /** Whether to ask for the amount on credit. */
  asksCredit: boolean
}

/** Shows what will be paid. Resolves to the amount on credit, or to undefined if the user cancels. */
export const confirmPayment = (question: PaymentQuestion) =>
  showView<Credit>(ConfirmPayment, question)

/**
 * Asks about a bill whose total has fallen below the discount and credit that were typed for it, as nothing is
 * paid then. Pass the resulting amounts by their labels.
 */
export const confirmZeroPayment = (total: number, amounts: Record<string, number>) =>
  agrees({
    title: '请核对结算金额',
    message: [`总额现为 ${moneyText(total)}`]
      .concat(Object.entries(amounts).map(([label, amount]) => `${label} ${moneyText(amount)}`))
      .join('\n'),
  })
