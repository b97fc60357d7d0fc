import type { Operation, PagedOperation, Whole } from './operations'
import type { StoredPackage } from './productStock'
import type { SettlementOrder } from './settlements'

/** A customer's request to return goods. */
export interface RevokeApplyBill {
  BillNo: string
  /**
   * -1 awaits audit, -2 refused, -3 voided; 0 awaits the goods, 1 being scanned, 2 in stock, 3 sold to
   * another customer.
   */
  BillStatus: -3 | -2 | -1 | 0 | 1 | 2 | 3
  BillTime: string
  Customer: string
  CustomerID: number
  /** The salesperson. */
  Creater: string
  CreaterID: number | string | null
  /** Who entered the request. */
  RecorderID: number
  /** The warehouse that the goods go to. */
  WarehouseName: string
  WarehouseID: number | null
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** Comma-separated document URLs. */
  DocUrls: string
  /** Comma-separated numbers given by other parties. */
  ThirdPartyBillNo: string
  /** The remark as entered (`Remark`), and as shown in lists (`StoreRemark`). */
  Remark: string
  StoreRemark: string
  /** The person who is to audit the request. */
  Auditer: string
  AuditerID: number | string | null
  AuditResult: string
  AuditTime: string
  TotalAmount: number
  /** The sale that the goods were part of; empty for a request without a sale. */
  SaleBillNo: string
  /** Numbers of the bills by which the goods entered stock, or were sold again. */
  RevokeBillNo: string
  ReSaleBillNo: string
  /** 1 if the goods are identified by their codes. */
  IsHaveCode: 0 | 1
  StoreID: number
}

/** Counts are in packages. Prices are per package. */
export interface RevokeApplyItem extends StoredPackage {
  ID: number
  /** Weight of a smallest unit. */
  Weight: number
  WeightUnit: string
  /** The outer packing. */
  PackageRemark: string
  RevokeCount: number
  RevokePrice: number
  RevokeRemark: string
  /** From the line of the sale: quantity sold, quantity returned before, and price. */
  SaleCount: number
  ReturnCount: number
  SingleAmount: number
}

/** A line as entered. It has either the fields that concern its sale, or the others if there is no sale. */
type NewRevokeApplyItem = Partial<RevokeApplyItem> &
  StoredPackage &
  Pick<RevokeApplyItem, 'WeightUnit' | 'RevokeCount' | 'RevokePrice'>

/** A request as entered. The servers add the rest. */
type NewRevokeApplyBill = Partial<RevokeApplyBill> &
  Pick<RevokeApplyBill, 'CustomerID' | 'BillTime' | 'WarehouseID'> & {
    Items: NewRevokeApplyItem[]
  }

export interface RevokeVerdict {
  BillNo: string
  /** 1 passes. A refusal must state its reason. */
  AuditStatus: 0 | 1
  AuditResult: string
  /** The person who takes the goods into stock. */
  StorageInStaff?: string
  StorageInStaffID?: number
}

export interface ReturnRequestOperations {
  '/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems': PagedOperation<
    RevokeApplyBill & { Items: RevokeApplyItem[] },
    {
      /** Comma-separated states. */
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
  /** Voids the request. */
  '/api/bill/ProductRevokeApplyBillStatus': Operation<{ BillNo: string; Status: -3 }, unknown>
  '/api/bill/ProductStorageRevokeApplyBillAudit': Operation<RevokeVerdict, unknown>
  /** Passes the request and settles the customer's refund. */
  '/api/bill/ProductStorageRevokeApplyBillAuditAndSettlement': Operation<
    RevokeVerdict & { Order: SettlementOrder },
    unknown
  >
  /** Takes back all goods of the request by their codes, without any payment. */
  '/api/bill/OneKeyAcceptReturnBill': Operation<{ ApplyBillNo: string }, unknown>
}
