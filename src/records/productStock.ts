import type { Nothing, Operation, PagedOperation, Whole } from './operations'
import type { Broken, Checked, Picked, StockBill, StockBillHead, Transferred } from './stock'

/** A package of a product as shown in stock lists. Counts of goods refer to this package. */
export interface StoredPackage {
  ProductID: string
  ProductPackageID: string
  Name: string
  Type: string
  /** "-" if the product has none. */
  Brand: string
  ProductPackageName: string
  PackageUnit: string
  PackageWeight: number
  /** Unit of `PackageWeight`. */
  LiteWeightUnit: string
}

/** The total stock of a package, overall or in one warehouse or organisation. */
export interface ProductStorageGroup extends StoredPackage {
  /** Same as `LiteWeightUnit`. */
  WeightUnit: string
  SurplusCount: number
  /** Selling price of one package. Not every server sends it. */
  Price?: number
}

/** A package that can be requested, whether in stock or not. */
export interface OfferedPackage extends ProductStorageGroup {
  ProductNum: number
  /** Weight of a smallest unit. */
  LiteWeight: number
}

/** A batch of a package in one warehouse. */
export interface ProductStorage extends StoredPackage {
  StorageID: number
  ProduceBatchNo: string
  /** Total quantity received, and quantity left. */
  PurchaseCount: number
  SurplusCount: number
  ProductionDate: string
  ExpireDate: string
  Warehouse: string
  StoreID: number
  /** Cost of one package. */
  ReallyCost: number
}

export interface ProductStockWhere {
  WarehouseID?: number | string | null
  ItemType?: string
  /** Leaves out used-up stock. */
  HaveSurplus?: 1
  /** Lists everything that can be sold, even if out of stock. For batches, leaves out locked ones. */
  IsSale?: 1
  /** 0 for what is in use. */
  Status?: 0
}

interface StockTotals extends StoredPackage {
  PurchaseCount: number
  SurplusCount: number
  MinExpireDate: string
}

export interface BatchProductStorageItem extends StockTotals {
  ProduceBatchNo: string
  /** 1 good, 2 expiring soon, 0 expired, -1 recalled. Any text is the state in words. */
  Status: number | string
}

export interface WarehouseProductStorageItem extends StockTotals {
  WarehouseID: number
  Warehouse: string
}

export interface ProductItemLog extends Omit<StoredPackage, 'Type'> {
  ID: number
  StorageID: number
  /** 增加 or 减少. */
  Type: string
  ProductType: string
  CountChange: number
  Loger: string
  Desc: string
  CorrelationBillNo: string
  LogTime: string
  StoreID: number
  WarehouseName: string
}

/** Selects the lines of a bill, or all lines of a product. */
interface BillItemsWhere {
  BillNo?: string
  ProductID?: string
  StoreID?: number | string | null
}

/** What bills record for a line, in addition to the package. */
interface BillItem extends StoredPackage {
  ID: number
  BillNo: string
  TotalCost?: number
  CreateTime: string
  StoreID: number
  Remark: string
}

export interface ProductStorageCheckBillItem extends BillItem {
  SurplusCount: number
  CheckCount: number
  Checker: string
}

export interface ProductStorageBreakageBillItem extends BillItem {
  SurplusCount: number
  BreakageCount: number
  /** Cost of one package. */
  StorageAvgAmount: number
  Breakager: string
}

export interface ProductStorageTransferBillItem extends BillItem {
  BatchNo: string
  OutWarehouseName: string
  InWarehouseName: string
  TransferCount: number
  Transfer: string
}

interface ProductStorageCheckBill extends StockBill<ProductStorageCheckBillItem> {
  Creater: string
}

interface ProductStorageBreakageBill extends StockBill<ProductStorageBreakageBillItem> {
  Breakager: string
  LoseAmount?: number
}

interface ProductStorageTransferBill
  extends StockBill<ProductStorageTransferBillItem>,
    Omit<Transferred, 'TransferID' | 'OutWarehouseID' | 'InWarehouseID'> {
  TransferCount: number
  TransferTotalAmount: number
}

/** A line of a new transfer application. Its count is in packages. */
export interface TransferApplyItem extends StoredPackage {
  ProductNum: number
  /** Weight of a smallest unit. */
  Weight: number
  WeightUnit: string
  PackageRemark: string
  TransferCount: number
  Price: number
}

type Route = Omit<Transferred, 'Transfer' | 'TransferID'>

/** An organisation's application for goods of another one. */
export interface ProductStorageTransferApplyBill
  extends StockBill<TransferApplyItem & { ID: number; Remark: string }>,
    Route {
  /** -1 awaits audit, 0 under audit, 1 approved, 2 transferred, -2 refused, -3 withdrawn. */
  BillStatus: -3 | -2 | -1 | 0 | 1 | 2
  Applyer: string
  TransferCount: number
  TransferTotalAmount: number
}

/** A line of a new bill: the chosen row, with what happens to it. */
type Line<Fields> = Whole<ProductStorageGroup & Fields & { Remark?: string }>

/** JSON text of the shares by `StorageID`, with `OutCount` and `OutRemark`. */
interface TakenByHand {
  OutItemJson?: string
}

export interface ProductStockOperations {
  '/api/Product/ProductTypes': Operation<Nothing, string[]>
  '/api/Product/QueryProductStoragesGroupByPackage': PagedOperation<
    OfferedPackage,
    ProductStockWhere & { OrgName?: string }
  >
  '/api/Product/QueryProductStoragesGroupByProductPackageID': PagedOperation<
    OfferedPackage,
    ProductStockWhere
  >
  /** Null if the package was never stored there. */
  '/api/Product/QuerySingleProductStorageGroupByProductID': Operation<
    { ProductPackageID: string; ProductID: string; WarehouseID: number },
    ProductStorageGroup | null
  >
  '/api/product/QueryProductStorageByProduceID': Operation<
    Omit<ProductStockWhere, 'ItemType'> & {
      ProductPackageID: string
      ProductID?: string
      StoreID?: number | string | null
    },
    ProductStorage[]
  >
  '/api/Product/QueryBatchProductStorageItems': PagedOperation<
    BatchProductStorageItem,
    { ProductID: string }
  >
  '/api/Product/QueryWarehouseProductStorageItems': PagedOperation<
    WarehouseProductStorageItem,
    { ProductID: string }
  >
  '/api/Product/QueryProductItemLogs': PagedOperation<
    ProductItemLog,
    { ProductID?: string; ProductStorageID?: number | string }
  >
  /** The batches from which a plan took a package, with the quantities. */
  '/api/produce/QueryProductStorageItemPickingLog': Operation<
    { ItemID: string; ProducePlanID: string; StoreID?: number | string | null },
    (ProductStorage & { PickingCount: number })[]
  >
  '/api/bill/CreateProductStorageCheckBill': Operation<
    StockBillHead &
      Checked & {
        /** `ItemChangeJson` holds the shares of a loss as `OutCount`, and those of a gain as `InCount`. */
        Items: Line<{ CheckCount: number; ItemChangeJson?: string }>[]
      },
    unknown
  >
  '/api/bill/CreateProductStorageBreakageBill': Operation<
    StockBillHead & Broken & { Items: Line<{ BreakageCount: number } & TakenByHand>[] },
    unknown
  >
  '/api/bill/CreateProductStorageTransferBill': Operation<
    StockBillHead &
      Transferred & {
        /** `SourceSurplusCount` is the stock in the warehouse that the goods leave. */
        Items: Line<{ TransferCount: number; SourceSurplusCount: number } & TakenByHand>[]
      },
    unknown
  >
  '/api/Product/CreateCustomStoragePickings': Operation<
    /** `ItemID` is the package size. */
    Line<{ ItemID: string; PickingCount: number } & Picked & TakenByHand>[],
    unknown
  >
  '/api/Bill/QueryProductStorageCheckBillsIncludeItems': PagedOperation<ProductStorageCheckBill>
  '/api/Bill/QueryProductStorageBreakageBillsIncludeItems': PagedOperation<ProductStorageBreakageBill>
  '/api/Bill/QueryProductStorageTransferBillsIncludeItems': PagedOperation<ProductStorageTransferBill>
  '/api/Bill/QueryProductStorageTransferApplyBillsIncludeItems': PagedOperation<
    ProductStorageTransferApplyBill,
    { BillStatus?: number; OutStoreID?: number | string }
  >
  '/api/Bill/QueryProductStorageTransferApplyBillsIncludeItemsFromBillNo': Operation<
    { BillNo: string },
    ProductStorageTransferApplyBill
  >
  '/api/Bill/CreateProductStorageTransferApplyBill': Operation<
    Route & { TotalAmount: number; Items: TransferApplyItem[] },
    unknown
  >
  /** Applicants can only withdraw an application. */
  '/api/Bill/ModifyProductStorageTransferApplyBillStatus': Operation<
    { BillNo: string; BillStatus: -3 },
    unknown
  >
  '/api/Bill/QueryProductStorageCheckBillItems': PagedOperation<
    ProductStorageCheckBillItem,
    BillItemsWhere & { ItemID?: string }
  >
  '/api/Bill/QueryProductStorageBreakageBillItems': PagedOperation<
    ProductStorageBreakageBillItem,
    BillItemsWhere
  >
  '/api/Bill/QueryProductStorageTransferBillItems': PagedOperation<
    ProductStorageTransferBillItem,
    BillItemsWhere
  >
}
