import type { Operation, PagedOperation, Whole } from './operations'
import type {
  BillItemsWhere,
  Broken,
  Checked,
  Picked,
  Picking,
  StockBill,
  StockBillHead,
  Transferred,
} from './stock'
import type { ListedItem, StorageItem, StorageItemPackage, StoredItem } from './supply'

/** A material as lists show it. */
export interface StoredMaterial
  extends StorageItemPackage,
    Pick<StorageItem, 'ItemID' | 'ItemName' | 'ItemType' | 'ItemBrand'> {}

/** A purchased batch in one warehouse. */
export interface StoragePurchaseItem extends StoredMaterial {
  ID: number
  /** Same as `ID`. */
  StorageID: number
  BillNo: string
  BillTime: string
  BatchNo: string
  /** 1 good, 0 expired. */
  Status: number
  PurchaseCount: number
  SurplusCount: number
  /** Price of a smallest unit, unrounded. */
  SingleAmount: number
  ExpireMon: number
  ProductionDate: string
  ExpireDate: string
  OriginPlace: string
  SupplierName: string
  WarehouseID: number
  WarehouseName: string
  StoreID: number
  /** Comma-separated picture URLs. */
  ReportImgs: string
  Remark: string
  /** 0 not yet accepted, 1 passed, -1 failed. The next fields tell who decided, when and why. */
  AcceptanceStatus: -1 | 0 | 1
  Acceptancer: string
  AcceptanceTime: string
  AcceptanceRemark: string
}

interface MaterialTotals extends StoredMaterial {
  PurchaseCount: number
  SurplusCount: number
  MinExpireDate: string
}

export interface BatchStorageItem extends MaterialTotals {
  BatchNo: string
}

export interface WarehouseStorageItem extends MaterialTotals {
  WarehouseID: number
  WarehouseName: string
}

export interface StorageItemLog extends StoredMaterial {
  ID: number
  StorageID: number
  /** 增加 or 减少. */
  Type: string
  CountChange: number
  Loger: string
  LogTime: string
  Desc: string
  CorrelationBillNo: string
  WarehouseName: string
  StoreID: number
  StoreRemark: string
}

/** The acceptance of a purchased batch. */
export interface StorageAcceptance extends StoredMaterial {
  ID: number
  StorageID: number
  BatchNo: string
  BillTime: string
  PurchaseCount: number
  /** JSON text of a list of objects with `SupplierName`. */
  Suppliers: string
  /** The result. */
  Desc: string
  Loger: string
  AcceptanceTime: string
  CorrelationBillNo: string
  StoreRemark: string
}

/** Material returned to its supplier. */
export interface StoragePurchaseRevokeItem extends StoredMaterial {
  ID: number
  StorageID: number
  RevokeCount: number
  RevokeBillNo: string
  RevokeRemark: string
  CreateTime: string
  StoreID: number
}

/** What bills record for a line, in addition to the material. */
interface BillItem extends StoredMaterial {
  ID: number
  StorageID: number
  BillNo: string
  CreateTime: string
  StoreID: number
  Remark: string
}

export interface StorageCheckBillItem extends BillItem {
  SurplusCount: number
  CheckCount: number
  Checker: string
}

export interface StorageBreakageBillItem extends BillItem {
  BreakageCount: number
  /** Cost of a smallest unit. */
  StorageAvgAmount: number
  Breakager: string
}

export interface StorageTransferBillItem extends BillItem {
  OutWarehouseName: string
  InWarehouseName: string
  TransferCount: number
}

interface StorageCheckBill extends StockBill<StorageCheckBillItem> {
  Creater: string
}

interface StorageBreakageBill extends StockBill<StorageBreakageBillItem> {
  Breakager: string
  LoseAmount?: number
}

interface StorageTransferBill
  extends StockBill<StorageTransferBillItem>,
    Omit<Transferred, 'TransferID' | 'OutWarehouseID' | 'InWarehouseID'> {
  TotalTransferCount: number
}

/** A line of a new bill: the chosen row, with what happens to it. */
type Line<Fields> = Whole<
  StoredItem &
    Fields & {
      Remark?: string
      /** JSON text of the shares by `ID` of a purchased batch, with `OutCount` and `OutRemark`. */
      OutItemJson?: string
    }
>

/** A picked material. Counts and prices refer to its smallest unit. */
export type StoragePicking = Picking & StorageItemPackage

export interface MaterialStockOperations {
  '/api/Storage/StorageItemsCount': PagedOperation<
    StoredItem,
    {
      ItemType?: string
      Status?: 0 | -1
      WarehouseID?: number | string | null
      IsPicking?: 1 | '1'
    }
  >
  '/api/Storage/StorageWarehouseItems': PagedOperation<
    ListedItem,
    { ItemType?: string; Status?: 0 | -1 }
  >
  /** Null if the material was never purchased, or never stored in the warehouse. */
  '/api/storage/StorageSingleItemCount': Operation<
    {
      ItemID: string
      StoreID?: number | string | null
      WarehouseID?: number
    },
    StoredItem | null
  >
  '/api/storage/ModifyStorageItemAlarmCount': Operation<
    Pick<StorageItem, 'ItemID' | 'AlarmCount'>,
    unknown
  >
  '/api/storage/StoragePurchaseItemByItemID': Operation<
    {
      ItemID: string
      /** Leaves out used-up batches. */
      HaveSurplus?: 1
      StoreID?: number | string | null
      WarehouseID?: number | string
      IsPicking?: 1 | '0'
    },
    StoragePurchaseItem[]
  >
  '/api/Bill/StoragePurchaseItems': PagedOperation<
    StoragePurchaseItem,
    { ItemID?: string; BillNo?: string }
  >
  '/api/Storage/QueryBatchStorageItems': PagedOperation<BatchStorageItem, { ItemID: string }>
  '/api/Storage/QueryWarehouseStorageItems': PagedOperation<
    WarehouseStorageItem,
    { ItemID: string }
  >
  '/api/Storage/StorageItemLogs': PagedOperation<
    StorageItemLog,
    {
      ItemID?: string
      StorageID?: number | string
      ItemType?: string
      /** Only materials that were used up or lost. */
      LogType?: '扣减'
    }
  >
  '/api/Storage/StoragePurchaseItemAcceptanceLog': PagedOperation<
    StorageAcceptance,
    { ItemID?: string }
  >
  '/api/bill/StoragePurchaseRevokeItems': PagedOperation<
    StoragePurchaseRevokeItem,
    { ItemID?: string }
  >
  /** The batches from which a plan took a material, with the quantities. */
  '/api/storage/QueryStorageItemPickingLog': Operation<
    { ItemID: string; ProducePlanID: string; StoreID?: number | string | null },
    (StoragePurchaseItem & { PickingCount: number })[]
  >
  '/api/bill/CreateStorageCheckBill': Operation<
    StockBillHead & Checked & { Items: Line<{ CheckCount: number }>[] },
    unknown
  >
  '/api/bill/CreateStorageBreakageBill': Operation<
    StockBillHead & Broken & { Items: Line<{ BreakageCount: number }>[] },
    unknown
  >
  '/api/bill/CreateStorageTransferBill': Operation<
    StockBillHead &
      Transferred & {
        /** `SourceSurplusCount` is the stock in the warehouse that the materials leave. */
        Items: Line<{ TransferCount: number; SourceSurplusCount: number }>[]
      },
    unknown
  >
  '/api/Storage/CreateCustomStoragePickings': Operation<
    Line<{ PickingCount: number } & Picked>[],
    unknown
  >
  '/api/Bill/StorageCheckBillAndItems': PagedOperation<StorageCheckBill>
  '/api/Bill/StorageBreakageBillAndItems': PagedOperation<StorageBreakageBill>
  '/api/Bill/StorageTransferBillAndItems': PagedOperation<StorageTransferBill>
  '/api/Bill/StorageCheckBillItems': PagedOperation<StorageCheckBillItem, BillItemsWhere>
  '/api/Bill/StorageBreakageBillItems': PagedOperation<StorageBreakageBillItem, BillItemsWhere>
  '/api/Bill/StorageTransferBillItems': PagedOperation<StorageTransferBillItem, BillItemsWhere>
  /** Lists materials, unless `ItemSource` asks for goods. For a plan, it lists both. */
  '/api/produce/QueryProducePlanPickings': PagedOperation<
    Picking | StoragePicking,
    {
      ItemSource?: Picking['ItemSource']
      ItemID?: string
      ItemType?: string
      SourceProductID?: string
      ProducePlanID?: string
    }
  >
}
