import type { Operation, PagedOperation, Whole } from './operations'
import type { StoredPackage } from './productStock'
import type { NewSaleBill, NewSaleItem, SaleStorageOutItem } from './sales'
import type { AccountNamed, GoodsRefund, GoodsRefundBill, SettlementOrder } from './settlements'

/** Goods that a customer gives back, as they come into a warehouse. */
export interface ProductStorageRevokeBill {
  BillNo: string
  /** 3 is still to be scanned, 0 is in stock, 2 is also paid; -1 cancelled. */
  BillStatus: -1 | 0 | 2 | 3
  BillTime: string
  /** The request, the sale and the settlement that it belongs to, where there are any. */
  ApplyBillNo: string
  SaleBillNo: string
  SettlementBillNo: string
  Customer: string
  CustomerID: number
  /** The salesperson, who has entered it, and who has brought the goods into stock. */
  Creater: string
  CreaterID: number | string | null
  Recorder: string
  StorageIner: string
  WarehouseName: string
  WarehouseID: number
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** Addresses of documents, joined by ",". */
  DocUrls: string
  /** Numbers that others gave it, joined by ",". */
  ThirdPartyBillNo: string
  StoreRemark: string
  /** 1 for a scan task. */
  IsFromCode: 0 | 1
  /** 1 once a device has taken it. */
  IsSyncDevice: 0 | 1
  /** The device that has taken it, or that it is for. */
  SyncDeviceID: string
  StoreID: number
}

/** The same, as its number finds it. Its state and its device are told by the list alone. */
export type ReturnHead = Pick<
  ProductStorageRevokeBill,
  | 'BillNo'
  | 'BillTime'
  | 'Customer'
  | 'Creater'
  | 'StorageIner'
  | 'WarehouseName'
  | 'Contact'
  | 'ContactTel'
  | 'ContactAddress'
>

/** Counts are in packages, and prices for one. */
export interface ProductStorageRevokeItem extends StoredPackage {
  ID: number
  SaleBillNo: string
  RevokeBillNo: string
  RevokeCount: number
  RevokePrice: number
  RevokeRemark: string
  StoreID: number
}

/** What comes back into a batch. */
export interface RevokeInShare {
  /** The line of stock; 0 for a new batch. */
  StorageID: number
  /** In packages. */
  InCount: number
  /** What one package has cost. */
  Cost: number
  InRemark: string
  ProduceBatchNo: string
}

export interface NewRevokeInItem extends StoredPackage {
  WeightUnit: string
  /** The outer packing. */
  PackageRemark: string
  RevokeCount: number
  RevokePrice: number
  /** What the request asks for; 0 without one. */
  TotalCount: number
  TotalAmount: number
  Remark: string
  /** Only without a request. */
  DemandItemID?: 0
  /** Empty for a task: whoever scans finds the batches. */
  InItems: RevokeInShare[]
  /** JSON text of `InItems`. */
  InItemJson?: string
  WarehouseID?: number
}

/** A return as it is entered: into the batches that it names, or as a task for a device that scans. */
interface NewRevokeInBill
  extends SettlementOrder,
    Pick<
      ProductStorageRevokeBill,
      | 'BillTime'
      | 'Customer'
      | 'CustomerID'
      | 'Creater'
      | 'CreaterID'
      | 'WarehouseName'
      | 'WarehouseID'
      | 'Contact'
      | 'ContactTel'
      | 'ContactAddress'
      | 'DocUrls'
      | 'ThirdPartyBillNo'
      | 'StoreRemark'
    > {
  /** The request that it is made from. */
  ApplyBillNo?: string
  /** The device that a task is for; empty for any. */
  SyncDeviceID?: string
  SyncDeviceName?: string
  Items: NewRevokeInItem[]
}

/** Goods that came back into a batch, in the journal of all returns. */
export interface RevokeInStorageItem extends StoredPackage {
  ID: number
  /** The bill that has brought them. */
  BillNo: string
  RevokeCount: number
  RevokePrice: number
  Warehouse: string
  ProduceBatchNo: string
  CreateTime: string
  /** Who has brought them into stock. */
  Creater: string
  Remark: string
  StoreID: number
}

/** Goods of a sale that come back without a request, and the money for them. */
interface NewSaleRevoke extends GoodsRefund, AccountNamed {
  SaleBillNo: string
  SettlementBillNo?: string
  StoreAccount: string
  /** Each with what comes back now. */
  Items: Whole<SaleStorageOutItem & { RevokeCount: number; RevokeRemark: string }>[]
}

/** The same, as it is recorded. */
export interface SaleRevokeBill {
  BillInfo: GoodsRefundBill
  BillItems: (StoredPackage & {
    /** What had come back before, and what came back now. */
    HisRevokeCount: number
    RevokeCount: number
    RevokeRemark: string
  })[]
}

export interface ReturnBillOperations {
  '/api/Bill/QueryProductStorageRevokeBillsIncludeItems': PagedOperation<
    ProductStorageRevokeBill & { Items: ProductStorageRevokeItem[] },
    {
      /** States, joined by ",". */
      Status?: string
    }
  >
  '/api/bill/QuerySaleRevokeBill': Operation<{ BillNo: string }, ReturnHead>
  /** The lines of a return, or all that has come back of a product. */
  '/api/bill/QueryProductStorageRevokeItems': PagedOperation<
    ProductStorageRevokeItem,
    { BillNo?: string; ProductID?: string }
  >
  '/api/bill/QuerySaleRevokeInItems': PagedOperation<RevokeInStorageItem>
  /** Its goods enter stock, and its money moves, at once. */
  '/api/bill/CreateProductStorageRevokeBill': Operation<NewRevokeInBill, unknown>
  '/api/bill/CreateProductStorageRevokeBillCollectTask': Operation<NewRevokeInBill, unknown>
  '/api/Collect/DispatchProductStorageRevokeBillToCollectDevice': Operation<
    {
      BillNo: string
      DeviceID: string
      /** 1 when another device takes the place of the one that the task is for. */
      Cover: 0 | 1
    },
    unknown
  >
  /** Sells the goods of a request to another customer, without taking them into stock. */
  '/api/bill/ProductStorageRevokeApplyBillToSale': Operation<
    Omit<NewSaleBill, 'Items'> &
      SettlementOrder & {
        RevokeApplyBillNo: string
        SaleBillNo: ''
        Items: Omit<NewSaleItem, 'DemandItemID' | 'OutItemJson'>[]
      },
    unknown
  >
  '/api/bill/CreateSaleRevokeBill': Operation<NewSaleRevoke, unknown>
  /** What has come back of a sale without a request. */
  '/api/bill/QuerySaleRevokeBills': Operation<{ SaleBillNo: string }, SaleRevokeBill[]>
}
