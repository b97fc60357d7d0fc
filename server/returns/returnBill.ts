import type { ProductStorageRevokeBill } from '../../src/records/returnBills'
import type { Terms } from '../money/settlements'
import type { Published } from '../published'

export interface ReturnLine {
  ID: number
  ProductPackageID: string
  /** In packages. Of an open task it is what is wanted, else what has come. */
  RevokeCount: number
  RevokePrice: number
  RevokeRemark: string
  /** The sale by which it had left; empty when nobody knows. */
  SaleBillNo: string
  /** The stock into which it has come, in smallest units. */
  ins: { ID: number; StorageID: number; count: number; remark: string }[]
}

/** Goods that come back from a customer, by hand or as the task of a device that scans them. */
export interface ReturnBill
  extends Published,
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
  /** When its goods came into stock; empty while it is open. */
  InTime: string
  /** How it is to be settled once its goods are there; without them it is owed. */
  terms?: Terms
  isCancelled?: boolean
  lines: ReturnLine[]
}
