import type { Operation, Whole } from './operations'
import type { ScannedCode } from './saleOut'

/** What the scanned codes represent of one batch in one warehouse. Counts are in packages. */
export interface ScannedGoods {
  StorageID: number
  BatchNo: string
  ProductID: string
  ProductName: string
  ProductPackageID: string
  ProductPackageName: string
  PackageUnit: string
  PackageWeight: number
  Count: number
  /** Total stock of the batch. */
  SurplusCount: number
}

/** What the servers found for scanned codes. Bills send it back unchanged. */
export interface CodesCheckResult {
  Products: {
    WarehouseName: string
    PlanProducts: ScannedGoods[]
  }[]
}

const APPLICATION = 'CPDBSQ'

/** Returns the name of an application's task on the device: its number, made usable as a table name. */
export const taskOfApplication = (BillNo: string) => BillNo.replace('.', '_').replace('-', '_')

/** Returns the number of the application that a task is for; undefined for any other task. */
export const applicationOfTask = (TaskID: string) =>
  TaskID.startsWith(`${APPLICATION}_`) ? TaskID.replace('_', '.').replace('_', '-') : undefined

/** A transfer of scanned goods. If it is for an application, only `TaskID` of the optional fields is sent. */
export interface ScanTransfer extends Checked {
  /** The warehouse that the goods go to. */
  WarehouseID: number
  TaskID?: string
  Remark?: string
  DocUrl?: string
  /** Comma-separated numbers of other parties' bills. */
  ThirdPartyBillNo?: string
}

interface Checked {
  CodesCheckResult: Whole<CodesCheckResult>
}

/** `BillNo` is empty if the bill has no number of its own. */
interface Booked {
  BillNo?: string
}

export interface StockScanOperations {
  '/api/Collect/CheckProductStorageCodes': Operation<{ Codes: ScannedCode[] }, CodesCheckResult>
  '/api/Collect/SubmitProductStorageScanCheck': Operation<Checked, Booked>
  '/api/Collect/SubmitProductStorageScanBroken': Operation<
    Checked & { Remark: string; DocUrl: string },
    Booked
  >
  '/api/Collect/SubmitProductStorageScanPicking': Operation<Checked & { Remark: string }, Booked>
  '/api/Collect/SubmitProductStorageScanTransfer': Operation<ScanTransfer, unknown>
}
