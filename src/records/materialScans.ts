import type { StoredMaterial } from './materialStock'
import type { Operation, Whole } from './operations'

/** What the scanned codes represent of one batch. */
export interface ScannedMaterial extends StoredMaterial {
  StorageID: number
  BatchNo: string
  /** In smallest units. */
  Count: number
  /** The codes by which the servers recognise the packages. */
  Codes: string[]
}

/** Scanned materials in one warehouse. Bills send it back unchanged. */
export interface CheckedMaterials {
  WarehouseID: number
  WarehouseName: string
  StorageItemCheckCodeObjs: ScannedMaterial[]
}

interface Checked {
  CheckCodeResult: Whole<CheckedMaterials>[]
}

/** A transfer of scanned materials. The servers create a bill for each warehouse that these leave. */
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
  /** Quantities in smallest units, by the `ID` of the batch. */
  Items: Record<string, number>
}

export interface MaterialScanOperations {
  '/api/Collect/CheckStorageItemCodes': Operation<{ Codes: string[] }, CheckedMaterials[]>
  '/api/Collect/SubmitStorageItemScanCheck': Operation<Checked, unknown>
  '/api/Collect/SubmitStorageItemScanBroken': Operation<Checked, unknown>
  '/api/Collect/SubmitStorageItemScanTransfer': Operation<MaterialScanTransfer, unknown>
  '/api/Storage/SubmitBatchScanPickingBill': Operation<BatchScanPickingBill, unknown>
}
