import type { ConfiguredSaleItem } from './sales'

/** The events by which screens talk to each other and to the scanner host, with their payloads. */
export interface AppEvents {
  /** Asks for one camera scan. The requester, if given, receives the raw text. */
  StartScan: ScanRequester | Record<string, never>
  /** Speaks a text, either after the current speech (`append`) or in its place. */
  tts: { txt: string; append?: boolean }
  /** A new menu tree was loaded. */
  ReloadApplications: undefined
  /** A task of any kind was stored, changed or submitted on this device. */
  ReLoadUnfinishedPlans: undefined
  /** A scanning screen was closed, leaving its in-collection task with these counts. */
  ReLoadSingleUnfinishedPlan: { TaskID: string; RealCount: number; IsUseStack: number }
  /** The server has accepted an in-collection task. */
  SubmitInCollectd: { TaskID: string }
  /** Scanning screens were closed after changing these out-collection tasks. */
  OutCollectOver: string[]
  /** Codes held back from a shipment were sent again. */
  ReLoadDelaySaleCodeTask: undefined
  /** A return-in task was stored, changed or submitted on this device. */
  ReLoadUnProductRevokePlans: undefined
  /** Scanning screens were closed after changing these return-in tasks. */
  ProductRevokeCollectOver: string[]
  /** A transfer task was stored, changed or booked on this device. */
  LoadProductStorageScanTransferTask: undefined
  /** A production plan was created or changed. */
  Reload_Produce: undefined
  /** A step of a production plan was finished, or its record changed. */
  StepFinish: undefined
  /** The servers have accepted a submission. */
  SubmissionDone: undefined
  /** A submission was refused or got no answer, so records may differ from what is shown. */
  SubmissionFailed: { isUnanswered: boolean }
  /** The user checks whether a submission took effect, so everything shown must be up to date. */
  SubmissionReviewed: undefined
  ReloadStaffs: undefined
  /** A customer or dealer was added or changed, or a contact with one was recorded. */
  ReloadCustomers: undefined
  /** Like `ReloadCustomers`, but emitted by the form that customer choosers open. */
  CustomerAddorEdit: undefined
  /** Codes were ordered, or taken over by a plan. */
  ReloadCodeBatches: undefined
  ReloadStoreOrgs: undefined
  ReloadOrgCustomers: undefined
  /** An order was entered, changed, audited or shipped. */
  ReloadDemandBill: undefined
  /** Bills were created, first those of goods, below those of materials. */
  CreateProductStorageCheckBill: undefined
  CreateProductStorageBreakageBill: undefined
  CreateProductStorageTransferBill: undefined
  CreateProductStoragePickings: undefined
  /** A transfer application was created, audited or carried out. */
  CreateProductStorageTransferApplyBill: undefined
  CreateStorageCheckBill: undefined
  CreateStorageBreakageBill: undefined
  CreateStorageTransferBill: undefined
  CreateCustomStoragePickings: undefined
  reload_products: undefined
  reload_packages: undefined
  ReloadWorkmanships: undefined
  /** A sale was created or changed in any way. */
  ReloadSaleBill: undefined
  /** Lines of a sale with their batches and prices: all lines of an order, or a single one. */
  DemandBillItems: { DemandItems: ConfiguredSaleItem[]; DemandBillinfo: Record<string, string> }
  Add_EditSaleItems: ConfiguredSaleItem
  /** A return request was created or changed, or its goods were moved. */
  ReloadProductRevokeApplyBill: undefined
  ReloadRevokeInBill: undefined
  /** A debt was created or paid off. */
  ReloadSettlements: undefined
  /** A carrier was added or changed, a batch was recalled, or recalled goods were disposed of. */
  Update: undefined
  ReloadSuppliers: undefined
  /** A need was entered or changed. */
  CreateStorageDemandBill: undefined
  /** Something was purchased, or returned to its supplier. */
  isCreate: undefined
  ReloadStorageItems: undefined
  /** Adds a menu entry to the shortcuts on Home. */
  Shortcut: { Title: string; Name: string; Icon: string }
}

export type ScanRequester = (text: string) => void

/** Events without a payload. */
export type Signal = {
  [Name in keyof AppEvents]: AppEvents[Name] extends undefined ? Name : never
}[keyof AppEvents]
