import type { Operation, PagedOperation, Whole } from './operations'
import type { StoredPackage } from './productStock'
import type { SettlementOrder } from './settlements'

/** What a customer wants to send back. */
export interface RevokeApplyBill {
  BillNo: string
  /**
   * -1 waits for its audit, -2 refused, -3 voided; 0 waits for its goods, 1 is being scanned, 2 in stock,
   * 3 sold to another customer.
   */
  BillStatus: -3 | -2 | -1 | 0 | 1 | 2 | 3
  BillTime: string
  Customer: string
  CustomerID: number
  /** The salesperson. */
  Creater: string
  CreaterID: number | string | null
  /** Who has entered it. */
  RecorderID: number
  /** Where the goods go. */
  WarehouseName: string
  WarehouseID: number | null
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** Addresses of documents, joined by ",". */
  DocUrls: string
  /** Numbers that others gave it, joined by ",". */
  ThirdPartyBillNo: string
  /** As it is entered, and as lists show it. */
  Remark: string
  StoreRemark: string
  /** Who is to audit it. */
  Auditer: string
  AuditerID: number | string | null
  AuditResult: string
  AuditTime: string
  TotalAmount: number
  /** The sale that it is for; empty for a free one. */
  SaleBillNo: string
  /** The bill by which its goods came into stock, or were sold again. */
  RevokeBillNo: string
  ReSaleBillNo: string
  /** 1 when its goods are known by their codes. */
  IsHaveCode: 0 | 1
  StoreID: number
}

/** Counts are in packages, and prices for one. */
export interface RevokeApplyItem extends StoredPackage {
  ID: number
  /** Of a smallest unit. */
  Weight: number
  WeightUnit: string
  /** The outer packing. */
  PackageRemark: string
  RevokeCount: number
  RevokePrice: number
  RevokeRemark: string
  /** What the line of its sale says: what was sold, what had come back, and the price. */
  SaleCount: number
  ReturnCount: number
  SingleAmount: number
}

/** A line as it is entered. What concerns its sale is missing from a free one, the rest from that of a sale. */
type NewRevokeApplyItem = Partial<RevokeApplyItem> &
  StoredPackage &
  Pick<RevokeApplyItem, 'WeightUnit' | 'RevokeCount' | 'RevokePrice'>

/** As it is entered; the servers own the rest. */
type NewRevokeApplyBill = Partial<RevokeApplyBill> &
  Pick<RevokeApplyBill, 'CustomerID' | 'BillTime' | 'WarehouseID'> & {
    Items: NewRevokeApplyItem[]
  }

export interface RevokeVerdict {
  BillNo: string
  /** 1 passes; a refusal names its reason. */
  AuditStatus: 0 | 1
  AuditResult: string
  /** Who takes the goods into stock. */
  StorageInStaff?: string
  StorageInStaffID?: number
}

export interface ReturnRequestOperations {
  '/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems': PagedOperation<
    RevokeApplyBill & { Items: RevokeApplyItem[] },
    {
      /** States, joined by ",". */
      BillStatus?: string
    }
  >
  '/api/bill/QueryProductStorageRevokeApplyBillInfo': Operation<
    { BillNo: string },
    { Bill: RevokeApplyBill; Items: RevokeApplyItem[] }
  >
  '/api/bill/QueryProductStorageRevokeApplyBill': Operation<{ BillNo: string }, RevokeApplyBill>
  '/api/bill/QueryProductStorageRevokeApplyItems': Operation<
    { BillNo: string; PageSize?: number },
    RevokeApplyItem[]
  >
  '/api/bill/CreateProductStorageRevokeApplyBill': Operation<NewRevokeApplyBill, unknown>
  '/api/bill/EditProductStorageRevokeApplyBill': Operation<
    Whole<NewRevokeApplyBill & { BillNo: string }>,
    unknown
  >
  /** Voids it. */
  '/api/bill/ProductRevokeApplyBillStatus': Operation<{ BillNo: string; Status: -3 }, unknown>
  '/api/bill/ProductStorageRevokeApplyBillAudit': Operation<RevokeVerdict, unknown>
  /** Passes it, and settles what the customer gets. */
  '/api/bill/ProductStorageRevokeApplyBillAuditAndSettlement': Operation<
    RevokeVerdict & { Order: SettlementOrder },
    unknown
  >
  /** Takes all of its goods back by their codes, without any money. */
  '/api/bill/OneKeyAcceptReturnBill': Operation<{ ApplyBillNo: string }, unknown>
}
