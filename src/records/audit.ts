import type { Operation } from './operations'

/** The bills that are audited by rules: one role after the other. */
export type AuditedBillType = 'ProductDemandBill' | 'ProductTransferBill'

export interface StoreBillAuditRecord {
  AuditId: number
  RoleName: string
  /** 0 still open, -1 refused, any other value passed. */
  IsAudit: number
  /** 1 when it is the user's turn. */
  IsWaitAudit: 0 | 1
  StatusMsg: string
}

/** What an auditor may change of a line. */
export interface EditedItem {
  ID: number
  Price: number
  Count: number
}

export interface AuditOperations {
  '/api/bill/StoreBillAuditRecords': Operation<
    { BillNo: string; BillType: AuditedBillType },
    StoreBillAuditRecord[]
  >
  /** `BillHistory` is JSON text: `BillInfo` and `BillItems` as they were recorded for the step. */
  '/api/bill/StoreBillAuditInfo': Operation<{ Id: number | string }, { BillHistory: string }>
  '/api/bill/SubmitStoreBillAuditInfo': Operation<
    {
      AuditId: number | string
      /** 2 passes the step, -1 refuses the bill. */
      AuditStatus: 2 | -1
      AuditResult?: string
      /** All the lines, when a pass changes one. */
      EditItems?: EditedItem[]
    },
    unknown
  >
}
