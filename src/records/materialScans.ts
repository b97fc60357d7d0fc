import type { StoredMaterial } from './materialStock'
import type { Operation, Whole } from './operations'

/** What scanned codes stand for of one batch. */
export interface ScannedMaterial extends StoredMaterial {
  StorageID: number
  BatchNo: string
  /** Smallest units. */
  Count: number
  /** By which the servers know the packages again. */
  Codes: string[]
}

/** What lies in one warehouse under scanned codes. Bills send it back as it came. */
export interface CheckedMaterials {
  WarehouseID: number
  WarehouseName: string
  StorageItemCheckCodeObjs: ScannedMaterial[]
}

interface Checked {
  CheckCodeResult: Whole<CheckedMaterials>[]
}

/** Makes a bill for each warehouse that the materials leave. */
interface MaterialScanTransfer extends Checked {
  InWarehouseID: number
  InWarehouseName: string
  Remark: string
  DocUrl: string
}

/** Takes batches to a production line. */
interface BatchScanPickingBill {
  InWarehouse: string
  InWarehouseID: number
  /** Smallest units by the `ID` of a batch. */
  Items: Record<string, number>
}

export interface MaterialScanOperations {
  '/api/Collect/CheckStorageItemCodes': Operation<{ Codes: string[] }, CheckedMaterials[]>
  '/api/Collect/SubmitStorageItemScanCheck': Operation<Checked, unknown>
  '/api/Collect/SubmitStorageItemScanBroken': Operation<Checked, unknown>
  '/api/Collect/SubmitStorageItemScanTransfer': Operation<MaterialScanTransfer, unknown>
  '/api/Storage/SubmitBatchScanPickingBill': Operation<BatchScanPickingBill, unknown>
}
