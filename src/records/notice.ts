import type { Nothing, Operation, PagedOperation } from './operations'

export interface Notice {
  Id: number
  MsgTitle: string
  MsgTime: string
  /** Number of the bill that the notice is about. */
  MsgBillNo: string
  MsgContent: string
  /** 0 unread; any other value read. */
  MsgStatus: number
  /** "ProductDemandBill" for an order, "ProductTransferBill" for a product transfer application. */
  MsgBillType: string
}

export interface NoticeOperations {
  '/api/Customer/QueryStoreNotics': PagedOperation<Notice>
  '/api/Customer/QueryStoreUnReadNoticTitles': Operation<Nothing, string[]>
  '/api/Customer/ReadStoreNotic': Operation<{ Id: number }, unknown>
}
