import type { ProductStorageRevokeBill } from '../../src/records/returnBills'
import type { Terms } from '../money/settlements'
import type { PublishedBill } from '../scans/published'

export interface ReturnLine {
  ID: number
  ProductPackageID: string
  /** In packages. The quantity asked for while the task is open, later the quantity returned. */
  RevokeCount: number
  RevokePrice: number
  RevokeRemark: string
  /** Number of the sale that the goods were part of; empty if unknown. */
  SaleBillNo: string
  /** The stock lines that the goods were added to, with quantities in smallest units. */
  inItems: { ID: number; StorageID: number; count: number; remark: string }[]
}

/** Goods returned by a customer, entered by hand or scanned by a device as a task. */
export interface ReturnBill
  extends PublishedBill,
    Pick<
      ProductStorageRevokeBill,
      | 'BillTime'
      | 'ApplyBillNo'
      | 'CustomerID'
      | 'Creater'
      | 'CreaterID'
      | 'Recorder'
      | 'StorageIner'
      | 'WarehouseID'
      | 'Contact'
      | 'ContactTel'
      | 'ContactAddress'
      | 'DocUrls'
      | 'ThirdPartyBillNo'
      | 'StoreRemark'
      | 'IsFromCode'
    > {
  /** When the goods entered stock; empty while the bill is open. */
  InTime: string
  /** How to settle the bill once the goods have arrived. If absent, the amount is owed. */
  terms?: Terms
  isCancelled?: boolean
  lines: ReturnLine[]
}
