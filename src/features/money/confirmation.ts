import { showView } from '@/screen'
import ConfirmPayment from './ConfirmPayment.vue'
import type { Credit, Terms } from './settlement'

export interface PaymentQuestion {
  question: string
  total: number
  terms: Terms
  /** Asks what stays on credit. */
  asksCredit: boolean
}

/** Shows the user what is paid. He answers with what stays on credit, or gives it up. */
export const confirmPayment = (question: PaymentQuestion) =>
  showView<Credit>(ConfirmPayment, question)
