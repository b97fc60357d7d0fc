import type { Operation, PagedOperation } from './operations'
import type { ProductStorage, StoredPackage } from './productStock'

/** What a customer has ordered. */
export interface ProductDemandBill {
  BillNo: string
  /**
   * -1 waits for its audit, -11 in audit, -2 refused, -3 voided; 0 waits to be shipped, 1 is planned,
   * 2 made and sold, 3 sold; 4 closed.
   */
  Status: -11 | -3 | -2 | -1 | 0 | 1 | 2 | 3 | 4
  StoreID: number
  /** The customer. */
  Saler: string
  SalerID: number
  /** Who receives the goods. */
  Customer: string
  CustomerTel: string
  CustomerAddress: string
  /** The salesperson; of several, the names and the ids are joined by ",". */
  Principal: string
  PrincipalID: number | string
  CreaterID: number
  CreateTime: string
  /** When the customer wants it. */
  DemandEndTime: string
  TotalAmount: number
  /** Numbers that others gave it, joined by ",". */
  ThirdPartyBillNo: string
  /** Addresses of documents, joined by ",". */
  DocUrls: string
  Remark: string
  /** Its lines in one text. */
  Content: string
  PrepaidDeposit: number
  Auditer: string
  AuditerID: number | null
  AuditResult: string
  AuditTime: string
}

/** Of each package an order has at most one line. Counts are in packages. */
export interface ProductDemandItem extends StoredPackage {
  ID: number
  /** Of `PackageWeight`. */
  WeightUnit: string
  /** Of a smallest unit. */
  Weight: number
  /** The outer packing. */
  PackageRemark: string
  DemandCount: number
  Price: number
  /** What is planned already. */
  ProduceCount: number
  /** What no longer waits: it has been sold, or an open task takes it. */
  SaleCount: number
  Remark: string
}

/** A line that still waits, with the stock from which it can be shipped. */
export interface WaitingItem extends StoredPackage {
  ID: number
  WeightUnit: string
  /** Of a smallest unit. */
  Weight: number
  /** What was ordered, what has been sold, and what is still to be. */
  SourceDemandCount: number
  SaledCount: number
  DemandCount: number
  SurplusCount: number
  SingleAmount: number
  Remark: string
  StorgeItems: ProductStorage[]
}

export interface OrderOperations {
  '/api/product/QueryProductDemandBills': PagedOperation<
    ProductDemandBill,
    {
      /** States, joined by ",": those from which goods can leave are "0,1,2,3". */
      Status?: string
    }
  >
  /** An order with those of its lines that still wait to be shipped. */
  '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo': Operation<
    { BillNo: string },
    { BillInfo: ProductDemandBill; BillItems: ProductDemandItem[] }
  >
  '/api/product/QueryProductDemandAllItemsIncludeStorageByBillNo': Operation<
    { BillNo: string; IsSale?: 1 },
    WaitingItem[]
  >
}
