import type { Operation, Whole } from './operations'
import type { ScannedCode } from './saleOut'

/** What scanned codes stand for of one batch in one warehouse. Counts are in packages. */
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
  /** All that there is of the batch. */
  SurplusCount: number
}

/** What the servers have found under scanned codes. Bills send it back as it came. */
export interface CodesCheckResult {
  Products: {
    WarehouseName: string
    PlanProducts: ScannedGoods[]
  }[]
}

const APPLICATION = 'CPDBSQ'

/** A device names the task for an application by its number, so that a table can have that name. */
export const taskOfApplication = (BillNo: string) => BillNo.replace('.', '_').replace('-', '_')

/** The number of the application that a task is for; undefined for any other task. */
export const applicationOfTask = (TaskID: string) =>
  TaskID.startsWith(`${APPLICATION}_`) ? TaskID.replace('_', '.').replace('_', '-') : undefined

/** A transfer of scanned goods. One for an application names its task, and nothing else. */
export interface ScanTransfer extends Checked {
  /** Where the goods go. */
  WarehouseID: number
  TaskID?: string
  Remark?: string
  DocUrl?: string
  /** Numbers of other parties' bills, joined by ",". */
  ThirdPartyBillNo?: string
}

interface Checked {
  CodesCheckResult: Whole<CodesCheckResult>
}

/** Empty when the bill has no number of its own. */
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
