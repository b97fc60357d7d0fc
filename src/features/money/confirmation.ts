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

/** Asks the user to check how a bill is settled. Pass the amounts that result from its total by their labels. */
export const confirmAmounts = (total: number, amounts: Record<string, number>) =>
  agrees({
    title: '请核对结算金额',
    message: [`总额 ${moneyText(total)}`]
      .concat(Object.entries(amounts).map(([label, amount]) => `${label} ${moneyText(amount)}`))
      .join('\n'),
  })
