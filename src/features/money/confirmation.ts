import { showView } from '@/screen'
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
