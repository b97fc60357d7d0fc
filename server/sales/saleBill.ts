import type { Terms } from '../money/settlements'
import type { PublishedBill } from '../scans/published'

/** The quantity that a line took from a stock line, in smallest units. */
export interface SaleOut {
  StorageID: number
  count: number
  remark: string
  /** Who took the goods out of stock. */
  Creater: string
  /** What was returned since. */
  returns: SaleReturn[]
}

/** The quantity that a bill returned, in smallest units. */
export interface SaleReturn {
  BillNo: string
  count: number
  time: string
  /** Only for returns by the office: their stock line, and the quantity whose codes are still missing. */
  StorageID?: number
  uncoded?: number
}

export interface SaleLine {
  ID: number
  ProductPackageID: string
  /** In packages. The quantity asked for while the task is open, later the quantity shipped. */
  SaleCount: number
  SingleAmount: number
  /** Id of the order line that is shipped, if any. */
  DemandItemID: number | null
  PackageRemark: string
  Remark: string
  outItems: SaleOut[]
}

/** Goods sold to a customer, entered by hand or scanned by a device as a task. */
export interface SaleBill extends PublishedBill {
  ID: number
  StoreID: number
  SalerID: number
  /** Time of the sale; for tasks, when the scanned goods were shipped. */
  BillTime: string
  RecordTime: string
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** The salesperson, and who entered the sale. */
  Creater: string
  CreaterID: number | string | null
  Recorder: string
  DemandBillNo: string
  StoreRemark: string
  SaleDocImgs: string
  ThirdPartyBillNo: string
  IsFromCode: 0 | 1
  /** Id of the device's task that created the bill; otherwise, the number of the bill. */
  TaskID: string
  /** How to settle the bill once the goods are shipped. If absent, the amount is owed. */
  terms?: Terms
  isCancelled?: boolean
  lines: SaleLine[]
}
