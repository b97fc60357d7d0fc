import type { Operation } from './operations'

/** Bills that are audited by rules, by one role after another. */
export type AuditedBillType = 'ProductDemandBill' | 'ProductTransferBill'

export interface StoreBillAuditRecord {
  AuditId: number
  RoleName: string
  /** 0 still open, -1 refused, any other value passed. */
  IsAudit: number
  /** 1 if it is the user's turn. */
  IsWaitAudit: 0 | 1
  StatusMsg: string
}

/** The fields of a line that an auditor may change. */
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
  /** `BillHistory` is JSON text: `BillInfo` and `BillItems` as recorded for this step. */
  '/api/bill/StoreBillAuditInfo': Operation<{ Id: number | string }, { BillHistory: string }>
  '/api/bill/SubmitStoreBillAuditInfo': Operation<
    {
      AuditId: number | string
      /** 2 passes the step, -1 refuses the bill. */
      AuditStatus: 2 | -1
      AuditResult?: string
      /** All lines, if the auditor passes the step and changes any of them. */
      EditItems?: EditedItem[]
    },
    unknown
  >
}
