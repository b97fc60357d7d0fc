import type { Id } from './ids'
import type { Operation, PagedOperation, PlainPages, Whole } from './operations'
import type { ProductStorage, StoredPackage } from './productStock'
import type { SettlementOrder } from './settlements'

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
  PrincipalID: number | string | null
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
  AuditerID?: number | null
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

/** An order as it is entered. When it is edited, all that the servers have sent comes back. */
export interface NewDemandBill
  extends Omit<
    ProductDemandBill,
    'BillNo' | 'Status' | 'StoreID' | 'CreaterID' | 'Content' | 'AuditResult' | 'AuditTime'
  > {
  /** The organisation that is to own it; null when the company isn't divided. */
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

/** What is made for an order. */
export interface OrderPlan extends StoredPackage {
  /** Of `PackageWeight`. */
  WeightUnit: string
  ProduceCount: number
  BatchNo: string
  FactoryName: string
}

/** What a sale has shipped of an order. */
export interface OrderSale extends StoredPackage {
  /** The sale bill. */
  BillNo: string
  SaleCount: number
}

/** One person's decision about an order. */
export interface OrderVerdict {
  BillNo: string
  /** 1 passes, 0 refuses. */
  AuditStatus: 0 | 1
  AuditResult: string
  /** The clerk who is to ship the goods. */
  Consigner?: string
  ConsignerID?: number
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
  /** Not every server tells it. */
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
  /** Its audit begins anew. */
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
  /** A pass that settles the order as well. */
  '/api/Product/ProductDemandBillAuditAndSettlement': Operation<
    OrderVerdict & { Order: SettlementOrder },
    unknown
  >
  '/api/produce/QueryProducePlansByDemandBillNo': Operation<{ BillNo: string }, OrderPlan[]>
  '/api/bill/QueryProductSaleInfosByDemandBillNo': Operation<
    { BillNo: string; PageSize: number },
    OrderSale[]
  >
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
