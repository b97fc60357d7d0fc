import type { Card } from '@/components/card'
import type { Fact } from '@/components/Facts.vue'
import type { Balance } from '@/features/money/refund'
import type { Verdict } from './VerdictPopup.vue'

/** What an auditor sees of a bill. */
export interface AuditedBill {
  about: Record<string, Fact>
  lines: Card[]
  total: number
  /** Of the sale whose goods come back. */
  sale?: Balance
}

/** His decision, with who moves the goods after a pass. */
export interface ClerkVerdict extends Verdict {
  BillNo: string
  /** Nobody, when nobody was chosen. */
  Clerk?: string
  ClerkID?: number
}
