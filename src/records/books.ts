import type { Operation, PagedOperation } from './operations'

/** Fields shared by most food safety records. */
interface BookRecord {
  ID: number
  /** The person responsible. */
  Actioner: string
  ActionerID: number | string
  Remark: string
  /** Comma-separated file URLs. */
  DocUrls: string
}

export interface StaffHealthDoc extends Omit<BookRecord, 'Actioner' | 'ActionerID'> {
  /** The person examined. */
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
  /** Title of the training plan. */
  Title: string
  TitleID: string
  Desc: string
  /** Comma-separated names and `StaffID`s of all participants, in the same order. */
  Staffs: string
  StaffsID: string
  Address: string
  TrainingDate: string
}

export interface StaffExamineLog extends BookRecord {
  /** Comma-separated names and `StaffID`s of everyone examined, in the same order. */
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
  /** Free text, including the unit. */
  Count: string
  /** The firm and the person that collected the waste, and who treats it. */
  Transport: string
  Transporter: string
  Disposal: string
}

export interface ClearningLog extends Omit<BookRecord, 'DocUrls'> {
  Area: string
  CleanTime: string
  /** The disinfectants, as free text. */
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
  /** Only for the check item that asks for it. */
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

/** A disinfectant used for a cleaning, in smallest units. */
export interface UsedDisinfectant {
  ItemID: string
  UseCount: number
  UseRemark?: string
  /** JSON text of the shares by `ID` of a purchased batch, with `OutCount` and `OutRemark`. */
  OutItemJson: string
}

/** The food safety record books. Those of temperature and humidity are declared with production. */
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
