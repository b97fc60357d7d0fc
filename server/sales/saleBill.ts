import type { Terms } from '../money/settlements'
import type { Published } from '../published'

/** What a line has taken from a line of stock, in smallest units. */
export interface SaleOut {
  StorageID: number
  count: number
  remark: string
  /** Who took it out. */
  Creater: string
  /** What has come back of it since. */
  back: SaleBack[]
}

/** What has come back of a sale by a bill, in smallest units. */
export interface SaleBack {
  BillNo: string
  count: number
  time: string
  /** The line of stock into which the office has put it, and how much of it still misses its codes. */
  StorageID?: number
  uncoded?: number
}

export interface SaleLine {
  ID: number
  ProductPackageID: string
  /** In packages. Of an open task it is what is wanted, else what has left. */
  SaleCount: number
  SingleAmount: number
  /** The line of an order that it ships. */
  DemandItemID: number | null
  PackageRemark: string
  Remark: string
  outs: SaleOut[]
}

/** Goods that leave for a customer, by hand or as the task of a device that scans them. */
export interface SaleBill extends Published {
  ID: number
  StoreID: number
  SalerID: number
  /** Of the sale; once a device has scanned its goods, when they left. */
  BillTime: string
  RecordTime: string
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** The salesperson, and who has entered it. */
  Creater: string
  CreaterID: number | string | null
  Recorder: string
  DemandBillNo: string
  StoreRemark: string
  SaleDocImgs: string
  ThirdPartyBillNo: string
  IsFromCode: 0 | 1
  /** The task of the device that has made it; that of a published bill is the bill's number. */
  TaskID: string
  /** How it is to be settled once its goods have left; without them it is owed. */
  terms?: Terms
  isCancelled?: boolean
  lines: SaleLine[]
}
