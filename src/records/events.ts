import type { ConfiguredSaleItem } from './sales'

/** The events by which screens talk to each other and to the scanner host, with their payloads. */
export interface AppEvents {
  /** Asks for one camera scan; the requester, when given, gets the raw text. */
  StartScan: ScanRequester | Record<string, never>
  /** Speaks a text: behind what is being spoken, or in its place. */
  tts: { txt: string; append?: boolean }
  /** A new menu tree has been loaded. */
  ReloadApplications: undefined
  /** A task of any kind has been stored, changed or submitted on this device. */
  ReLoadUnfinishedPlans: undefined
  /** A scanning screen has closed and left its in-collection task with these counts. */
  ReLoadSingleUnfinishedPlan: { TaskID: string; RealCount: number; IsUseStack: number }
  /** The server has taken over an in-collection task. */
  SubmitInCollectd: { TaskID: string }
  /** Scanning screens have closed and left these out-collection tasks changed. */
  OutCollectOver: string[]
  /** Codes held back from a shipment have been sent again. */
  ReLoadDelaySaleCodeTask: undefined
  /** A return-in task has been stored, changed or submitted on this device. */
  ReLoadUnProductRevokePlans: undefined
  /** Scanning screens have closed and left these return-in tasks changed. */
  ProductRevokeCollectOver: string[]
  /** A task of goods that go to another warehouse has been stored, changed or booked on this device. */
  LoadProductStorageScanTransferTask: undefined
  /** A production plan has been made or changed. */
  Reload_Produce: undefined
  /** A step of a production plan is done, or its record was changed. */
  StepFinish: undefined
  /** The servers have taken what was submitted. */
  SubmissionDone: undefined
  /** What was submitted was refused, or no answer came: records may differ from what is shown. */
  SubmissionFailed: { isUnanswered: boolean }
  /** The user looks whether what he has submitted took effect: nothing is shown to him as it was before. */
  SubmissionReviewed: undefined
  ReloadStaffs: undefined
  /** A customer or dealer has been added or changed, or a contact with one was noted. */
  ReloadCustomers: undefined
  /** The same, by the form that the choosers of customers open. */
  CustomerAddorEdit: undefined
  /** Codes have been ordered, or taken over by a plan. */
  ReloadCodeBatches: undefined
  ReloadStoreOrgs: undefined
  ReloadOrgCustomers: undefined
  /** An order has been entered, changed, audited or shipped. */
  ReloadDemandBill: undefined
  /** Bills of goods, and then those of materials, have been made. */
  CreateProductStorageCheckBill: undefined
  CreateProductStorageBreakageBill: undefined
  CreateProductStorageTransferBill: undefined
  CreateProductStoragePickings: undefined
  /** An application for a transfer has been made, audited or carried out. */
  CreateProductStorageTransferApplyBill: undefined
  CreateStorageCheckBill: undefined
  CreateStorageBreakageBill: undefined
  CreateStorageTransferBill: undefined
  CreateCustomStoragePickings: undefined
  reload_products: undefined
  reload_packages: undefined
  ReloadWorkmanships: undefined
  /** A sale was made, or something has happened to one. */
  ReloadSaleBill: undefined
  /** Lines of a sale with their batches and prices: those of an order, or a single one. */
  DemandBillItems: { DemandItems: ConfiguredSaleItem[]; DemandBillinfo: Record<string, string> }
  Add_EditSaleItems: ConfiguredSaleItem
  /** A return request was made or changed, or its goods have moved. */
  ReloadProductRevokeApplyBill: undefined
  ReloadRevokeInBill: undefined
  /** A debt was made or paid off. */
  ReloadSettlements: undefined
  /** A carrier has been added or changed, a batch called back, or its goods disposed of. */
  Update: undefined
  ReloadSuppliers: undefined
  /** A need has been entered or changed. */
  CreateStorageDemandBill: undefined
  /** Something was bought, or went back to its supplier. */
  isCreate: undefined
  ReloadStorageItems: undefined
  /** Adds a menu entry to the shortcuts on Home. */
  Shortcut: { Title: string; Name: string; Icon: string }
}

export type ScanRequester = (text: string) => void

/** The events that only say what has happened. */
export type Signal = {
  [Name in keyof AppEvents]: AppEvents[Name] extends undefined ? Name : never
}[keyof AppEvents]
