import type { StoredMaterial } from './materialStock'
import type { Operation, PagedOperation, Whole } from './operations'

/** A need: a request by staff to purchase materials. */
export interface StorageDemandBill {
  BillNo: string
  /** -1 awaits audit, -2 refused, 0 awaits purchase, 1 partly purchased, 2 closed, -3 voided. */
  Status: -3 | -2 | -1 | 0 | 1 | 2
  /** All lines as one text. */
  Content: string
  /** Comma-separated document URLs. */
  DocUrls: string
  /** The person responsible, and who entered the need. */
  Creater: string
  CreaterID: number | null
  RecorderID: number
  /** When the materials are needed. */
  DemandEndTime: string
  Remark: string
  Auditer: string
  AuditResult: string
  AuditTime: string
  StoreID: number
}

/** Counts are in smallest units. */
export interface StorageDemandItem extends StoredMaterial {
  DemandCount: number
  Remark: string
}

/** A material wanted by several needs, with details of its last purchase. */
export interface MergedDemandItem extends StorageDemandItem {
  /** Comma-separated numbers of the needs. */
  DemandBillNo: string
  /** Price of a largest package. */
  SingleAmount: number
  OriginPlace: string
  ExpireMon: number
  ProductionDate: string
  BatchNo: string
}

/** A need as entered by the user. `Creater` defaults to the signed-in user. */
interface SentBill
  extends Partial<Pick<StorageDemandBill, 'Creater' | 'DemandEndTime' | 'DocUrls' | 'Remark'>> {
  /** Null to have the servers assign a number. */
  BillNo: string | null
  CreaterID?: number | null | ''
}

interface SentNeed {
  Bill: Whole<SentBill>
  Items: Whole<
    Partial<StorageDemandItem> &
      Pick<StorageDemandItem, 'ItemID' | 'DemandCount' | 'Remark'> & {
        /** The typed quantity, in largest packages. */
        DemandCount_p?: number
      }
  >[]
}

export interface NeedOperations {
  '/api/storage/QueryStorageDemandBills': PagedOperation<StorageDemandBill, { Status?: string }>
  '/api/Storage/QueryStorageDemandBillInfoByBillNo': Operation<
    { BillNo: string },
    StorageDemandBill
  >
  '/api/Storage/QueryStorageDemandItemsByBillNo': PagedOperation<
    StorageDemandItem,
    { BillNo: string }
  >
  '/api/Storage/CreateStorageDemandBill': Operation<SentNeed, unknown>
  '/api/Storage/ModifyStorageDemandBill': Operation<SentNeed, unknown>
  /** 2 closes the need, -3 voids it. */
  '/api/Storage/ModifyStorageDemandBillStatus': Operation<
    { BillNo: string; Status: 2 | -3 },
    unknown
  >
  '/api/Storage/StorageDemandBillAudit': Operation<
    { BillNo: string; AuditStatus: 0 | 1; AuditResult: string },
    unknown
  >
  /** `BillNos` are comma-separated. */
  '/api/Storage/QueryStorageDemandBillMergeItems': Operation<
    { BillNos: string },
    MergedDemandItem[]
  >
}
