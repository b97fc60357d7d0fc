import type { Balance } from '@/features/money/refund'
import type { AuditedRecord } from './asRead'
import type { Verdict } from './VerdictPopup.vue'

/** A bill that may be settled with its audit. */
export interface AuditedBill extends AuditedRecord {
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
