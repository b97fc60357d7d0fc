import type { StoredMaterial } from './materialStock'
import type { Operation, PagedOperation, Whole } from './operations'

/** What staff need bought. */
export interface StorageDemandBill {
  BillNo: string
  /** -1 waits for its audit, -2 refused, 0 waits, 1 partly bought, 2 closed, -3 voided. */
  Status: -3 | -2 | -1 | 0 | 1 | 2
  /** Its lines in one text. */
  Content: string
  /** Addresses of documents, joined by ",". */
  DocUrls: string
  /** Who answers for it, and who has entered it. */
  Creater: string
  CreaterID: number | null
  RecorderID: number
  /** When it is needed. */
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

/** What several needs want of a material, with what the last purchase says of it. */
export interface MergedDemandItem extends StorageDemandItem {
  /** The needs, joined by ",". */
  DemandBillNo: string
  /** Of a largest package. */
  SingleAmount: number
  OriginPlace: string
  ExpireMon: number
  ProductionDate: string
  BatchNo: string
}

/** What is typed of a need. Without a name, who is signed in answers for it. */
interface SentBill
  extends Partial<Pick<StorageDemandBill, 'Creater' | 'DemandEndTime' | 'DocUrls' | 'Remark'>> {
  /** Null for a number that the servers give. */
  BillNo: string | null
  CreaterID?: number | null | ''
}

interface SentNeed {
  Bill: Whole<SentBill>
  Items: Whole<
    Partial<StorageDemandItem> &
      Pick<StorageDemandItem, 'ItemID' | 'DemandCount' | 'Remark'> & {
        /** In largest packages, as it was typed. */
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
  /** 2 closes it, -3 voids it. */
  '/api/Storage/ModifyStorageDemandBillStatus': Operation<
    { BillNo: string; Status: 2 | -3 },
    unknown
  >
  '/api/Storage/StorageDemandBillAudit': Operation<
    { BillNo: string; AuditStatus: 0 | 1; AuditResult: string },
    unknown
  >
  /** `BillNos` are joined by ",". */
  '/api/Storage/QueryStorageDemandBillMergeItems': Operation<
    { BillNos: string },
    MergedDemandItem[]
  >
}
