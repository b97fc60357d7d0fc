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

/** What lists show of the material itself. */
export interface StoredMaterial
  extends StorageItemPackage,
    Pick<StorageItem, 'ItemID' | 'ItemName' | 'ItemType' | 'ItemBrand'> {}

/** What was bought at once and lies in one warehouse. */
export interface StoragePurchaseItem extends StoredMaterial {
  ID: number
  /** The same. */
  StorageID: number
  BillNo: string
  BillTime: string
  BatchNo: string
  /** 1 good, 0 expired. */
  Status: number
  PurchaseCount: number
  SurplusCount: number
  /** Of a smallest unit, unrounded. */
  SingleAmount: number
  ExpireMon: number
  ProductionDate: string
  ExpireDate: string
  OriginPlace: string
  SupplierName: string
  WarehouseID: number
  WarehouseName: string
  StoreID: number
  /** Addresses of pictures, joined by ",". */
  ReportImgs: string
  Remark: string
  /** 0 not yet accepted, 1 passed, -1 failed; then by whom, when and why. */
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

/** How a purchased batch was accepted. */
export interface StorageAcceptance extends StoredMaterial {
  ID: number
  StorageID: number
  BatchNo: string
  BillTime: string
  PurchaseCount: number
  /** JSON text of a list, each with its `SupplierName`. */
  Suppliers: string
  /** The result. */
  Desc: string
  Loger: string
  AcceptanceTime: string
  CorrelationBillNo: string
  StoreRemark: string
}

/** What went back to its supplier. */
export interface StoragePurchaseRevokeItem extends StoredMaterial {
  ID: number
  StorageID: number
  RevokeCount: number
  RevokeBillNo: string
  RevokeRemark: string
  CreateTime: string
  StoreID: number
}

/** What bills record of a line, beside the material. */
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

/** A line of a bill that is being made: the row that was chosen, and what happens to it. */
type Line<Fields> = Whole<
  StoredItem &
    Fields & {
      Remark?: string
      /** JSON text of the shares by `ID` of a purchased batch, with `OutCount` and `OutRemark`. */
      OutItemJson?: string
    }
>

/** A material's picking is counted and priced in its smallest unit. */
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
  /** Null for what was never bought, or never lay in the warehouse. */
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
      /** Leaves out what is used up. */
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
      /** Only what was used up or lost. */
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
  /** The batches from which a plan got a material, with what it got. */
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
        /** `SourceSurplusCount`: what there was where they leave. */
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
  /** Those of materials, unless goods are asked for; those of a plan are all together. */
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
