import type { Id } from './ids'
import type { Operation, PagedOperation, PlainPages, Whole } from './operations'
import type { ProductStorage, StoredPackage } from './productStock'
import type { SettlementOrder } from './settlements'

/** The `Status` of a closed order. */
export const CLOSED = 4

/** A customer's order. */
export interface ProductDemandBill {
  BillNo: string
  /**
   * -1 awaits audit, -11 under audit, -2 refused, -3 voided; 0 awaits shipment, 1 planned for production, 2
   * planned and being sold, 3 being sold; 4 closed.
   */
  Status: -11 | -3 | -2 | -1 | 0 | 1 | 2 | 3 | 4
  StoreID: number
  /** The customer. */
  Saler: string
  SalerID: number
  /** The recipient of the goods. */
  Customer: string
  CustomerTel: string
  CustomerAddress: string
  /** The salesperson. Several have comma-separated names and ids. */
  Principal: string
  PrincipalID: number | string | null
  CreaterID: number
  CreateTime: string
  /** When the customer wants the goods. */
  DemandEndTime: string
  TotalAmount: number
  /** Comma-separated numbers given by other parties. */
  ThirdPartyBillNo: string
  /** Comma-separated document URLs. */
  DocUrls: string
  Remark: string
  /** All lines as one text. */
  Content: string
  PrepaidDeposit: number
  Auditer: string
  AuditerID?: number | null
  AuditResult: string
  AuditTime: string
}

/** An order line. An order has at most one per package. Counts are in packages. */
export interface ProductDemandItem extends StoredPackage {
  ID: number
  /** Unit of `PackageWeight`. */
  WeightUnit: string
  /** Weight of a smallest unit. */
  Weight: number
  /** The outer packing. */
  PackageRemark: string
  DemandCount: number
  Price: number
  /** Quantity already planned for production. */
  ProduceCount: number
  /** Quantity that was sold or is reserved by an open task. */
  SaleCount: number
  Remark: string
}

/** An order as entered. When edited, everything that the servers sent is sent back. */
export interface NewDemandBill
  extends Omit<
    ProductDemandBill,
    'BillNo' | 'Status' | 'StoreID' | 'CreaterID' | 'Content' | 'AuditResult' | 'AuditTime'
  > {
  /** The organisation that will own the order; null if the company has no organisations. */
  StoreId?: Id
}

export type NewDemandItem = Omit<ProductDemandItem, 'ID' | 'ProduceCount' | 'SaleCount' | 'Remark'>

/** A line in the journal of all orders. */
export interface OrderedItem
  extends ProductDemandItem,
    Pick<
      ProductDemandBill,
      | 'BillNo'
      | 'Saler'
      | 'Customer'
      | 'CustomerAddress'
      | 'CreateTime'
      | 'DemandEndTime'
      | 'StoreID'
    > {}

/** Goods produced for an order. */
export interface OrderPlan extends StoredPackage {
  /** Unit of `PackageWeight`. */
  WeightUnit: string
  ProduceCount: number
  BatchNo: string
  FactoryName: string
}

/** Goods of an order that were shipped by a sale. */
export interface OrderSale extends StoredPackage {
  /** Number of the sale bill. */
  BillNo: string
  SaleCount: number
}

/** One person's decision about an order. */
export interface OrderVerdict {
  BillNo: string
  /** 1 passes, 0 refuses. */
  AuditStatus: 0 | 1
  AuditResult: string
  /** The clerk who will ship the goods. */
  Consigner?: string
  ConsignerID?: number
}

/** An order line awaiting shipment, with the stock it can be shipped from. */
export interface WaitingItem extends StoredPackage {
  ID: number
  WeightUnit: string
  /** Weight of a smallest unit. */
  Weight: number
  /** Quantities ordered, already sold and still to be sold. */
  SourceDemandCount: number
  SaledCount: number
  DemandCount: number
  SurplusCount: number
  /** Not every server sends it. */
  SingleAmount?: number
  Remark: string
  StorgeItems: ProductStorage[]
}

export interface OrderOperations {
  '/api/Product/QueryProductDemandBillInfo': Operation<{ BillNo: string }, ProductDemandBill>
  '/api/product/QueryProductDemandItemsByBillNo': PlainPages<ProductDemandItem, { BillNo: string }>
  '/api/product/QueryProductDemandItems': PagedOperation<OrderedItem>
  '/api/Product/CreateProductDemandBill': Operation<
    { Bill: NewDemandBill; Items: NewDemandItem[] },
    unknown
  >
  /** Also restarts the audit. */
  '/api/Product/ModifyProductDemandBill': Operation<
    { Bill: Whole<NewDemandBill & { BillNo: string }>; Items: NewDemandItem[] },
    unknown
  >
  /** 4 closes an order, -3 voids it. */
  '/api/Product/ModifyProductDemandBillStatus': Operation<
    { BillNo: string; Status: 4 | -3 },
    unknown
  >
  '/api/Product/ProductDemandBillAudit': Operation<OrderVerdict, unknown>
  /** Passes the order and settles it. */
  '/api/Product/ProductDemandBillAuditAndSettlement': Operation<
    OrderVerdict & { Order: SettlementOrder },
    unknown
  >
  '/api/produce/QueryProducePlansByDemandBillNo': Operation<{ BillNo: string }, OrderPlan[]>
  '/api/bill/QueryProductSaleInfosByDemandBillNo': Operation<
    { BillNo: string; PageSize?: number },
    OrderSale[]
  >
  '/api/product/QueryProductDemandBills': PagedOperation<
    ProductDemandBill,
    {
      /** Comma-separated states. Goods can be shipped in "0,1,2,3". */
      Status?: string
    }
  >
  /** Returns an order with only those lines that still await shipment. */
  '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo': Operation<
    { BillNo: string },
    { BillInfo: ProductDemandBill; BillItems: ProductDemandItem[] }
  >
  '/api/product/QueryProductDemandAllItemsIncludeStorageByBillNo': Operation<
    { BillNo: string; IsSale?: 1 },
    WaitingItem[]
  >
}
