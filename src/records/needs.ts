import type { StoredMaterial } from './materialStock'
import type { Operation, PagedOperation } from './operations'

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
  CreaterID: number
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

type SentBill = Partial<Omit<StorageDemandBill, 'BillNo' | 'CreaterID'>> & {
  BillNo: string | null
  CreaterID?: number | ''
}

interface SentNeed {
  Bill: SentBill
  Items: Pick<StorageDemandItem, 'ItemID' | 'DemandCount' | 'Remark'>[]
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
