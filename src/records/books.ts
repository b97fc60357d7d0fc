import type { Operation, PagedOperation } from './operations'

/** What most records of food safety hold. */
interface BookRecord {
  ID: number
  /** Who is responsible. */
  Actioner: string
  ActionerID: number | string
  Remark: string
  /** Addresses of files, joined by ",". */
  DocUrls: string
}

export interface StaffHealthDoc extends Omit<BookRecord, 'Actioner' | 'ActionerID'> {
  /** Who was examined. */
  StaffName: string
  StaffID: number | string
  Health: string
  CheckDate: string
}

export interface StaffTrainingPlan extends BookRecord {
  Title: string
  Desc: string
  People: string
  Address: string
  PlanDate: string
}

export interface StaffTrainingLog extends BookRecord {
  /** Of its plan. */
  Title: string
  TitleID: string
  Desc: string
  /** Names and `StaffID`s of all who were there, joined by "," in the same order. */
  Staffs: string
  StaffsID: string
  Address: string
  TrainingDate: string
}

export interface StaffExamineLog extends BookRecord {
  /** Names and `StaffID`s of all who were examined, joined by "," in the same order. */
  StaffName: string
  StaffID: string
  ExamineContent: string
  ExamineResult: string
  ExamineDate: string
}

export interface MicrobialDetectionLog extends BookRecord {
  /** Where the sample was taken. */
  Area: string
  CheckTime: string
  CheckItem: string
  CheckType: string
  CheckValue: number | string
  CheckResult: string
}

export interface SanitationCheckLog extends BookRecord {
  Area: string
  CheckTime: string
  CheckType: string
  CheckResult: string
}

export interface WasteDisposalLog extends BookRecord {
  CheckTime: string
  WasteType: string
  /** In words, with its unit. */
  Count: string
  /** Who fetched it: the firm and the person; and who treats it. */
  Transport: string
  Transporter: string
  Disposal: string
}

export interface ClearningLog extends Omit<BookRecord, 'DocUrls'> {
  Area: string
  CleanTime: string
  /** The disinfectants, in words. */
  Consumables: string
}

export interface ComplaintLog extends BookRecord {
  ComplaintType: string
  ComplaintContent: string
  ComplaintSource: string
  Solution: string
  ComplaintTime: string
}

export interface FoodSelfCheckLog extends BookRecord {
  CheckItem: string
  /** Only of the item that asks for it. */
  Risk?: string
  CheckResult: string
  Solution: string
  CheckDate: string
}

export interface RehearseLog extends BookRecord {
  RehearseContent: string
  ParticipatStaffs: string
  RehearseAddress: string
  RehearseSummary: string
  RehearseTime: string
}

/** A disinfectant that a cleaning has used, in smallest units. */
export interface UsedDisinfectant {
  ItemID: string
  UseCount: number
  UseRemark?: string
  /** JSON text of the shares by `ID` of a purchased batch, with `OutCount` and `OutRemark`. */
  OutItemJson: string
}

/** The record books of food safety. Those of temperature and humidity belong to production, too. */
export interface BookOperations {
  '/api/Ledger/QueryStaffHealthDocs': PagedOperation<StaffHealthDoc>
  '/api/Ledger/CreateStaffHealthDoc': Operation<Partial<StaffHealthDoc>, unknown>
  '/api/Ledger/QueryStaffTrainingPlans': PagedOperation<StaffTrainingPlan>
  '/api/Ledger/CreateStaffTrainingPlan': Operation<Partial<StaffTrainingPlan>, unknown>
  '/api/Ledger/QueryStaffTrainingLogs': PagedOperation<StaffTrainingLog>
  '/api/Ledger/CreateStaffTrainingLog': Operation<Partial<StaffTrainingLog>, unknown>
  '/api/Ledger/QueryStaffExamineLogs': PagedOperation<StaffExamineLog>
  '/api/Ledger/CreateStaffExamineLog': Operation<Partial<StaffExamineLog>, unknown>
  '/api/Ledger/QueryMicrobialDetectionLogs': PagedOperation<MicrobialDetectionLog>
  '/api/Ledger/CreateMicrobialDetectionLog': Operation<Partial<MicrobialDetectionLog>, unknown>
  '/api/Ledger/QuerySanitationCheckLogs': PagedOperation<SanitationCheckLog>
  '/api/Ledger/CreateSanitationCheckLog': Operation<Partial<SanitationCheckLog>, unknown>
  '/api/Ledger/QueryBugCheckLogs': PagedOperation<SanitationCheckLog>
  '/api/Ledger/CreateBugCheckLog': Operation<Partial<SanitationCheckLog>, unknown>
  '/api/Ledger/QueryWasteDisposalLogs': PagedOperation<WasteDisposalLog>
  '/api/Ledger/CreateWasteDisposalLog': Operation<Partial<WasteDisposalLog>, unknown>
  '/api/Ledger/QueryClearningLogs': PagedOperation<ClearningLog>
  '/api/Ledger/CreateClearningLog': Operation<
    Partial<ClearningLog> & {
      /** JSON text of `UsedDisinfectant`s. */
      ConsumablesJson: string
    },
    unknown
  >
  '/api/Ledger/QueryComplaintLogs': PagedOperation<ComplaintLog>
  '/api/Ledger/CreateComplaintLog': Operation<Partial<ComplaintLog>, unknown>
  '/api/Ledger/QueryFoodSelfCheckLogs': PagedOperation<FoodSelfCheckLog>
  '/api/Ledger/CreateFoodSelfCheckLog': Operation<Partial<FoodSelfCheckLog>, unknown>
  '/api/Ledger/QueryRehearseLogs': PagedOperation<RehearseLog>
  '/api/Ledger/CreateRehearseLog': Operation<Partial<RehearseLog>, unknown>
}
