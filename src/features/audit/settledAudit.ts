import type { Balance } from '@/features/money/refund'
import type { AuditedRecord } from './auditedRecord'
import type { Verdict } from './VerdictPopup.vue'

/** A bill that may be settled when it is approved. */
export interface AuditedBill extends AuditedRecord {
  /** False once somebody has decided. */
  isWaiting: boolean
  total: number
  /** Balance of the sale whose goods are returned. */
  saleBalance?: Balance
}

/** A decision, with the clerk who moves the goods after an approval. */
export interface ClerkVerdict extends Verdict {
  BillNo: string
  /** Missing if nobody was chosen. */
  Clerk?: string
  ClerkID?: number
}
