import type { Operation, PagedOperation, Whole } from './operations'
import type { StoredPackage } from './productStock'
import type { NewSaleBill, NewSaleItem, SaleStorageOutItem } from './sales'
import type { AccountNamed, GoodsRefund, GoodsRefundBill, SettlementOrder } from './settlements'

/** Goods returned by a customer, as they enter a warehouse. */
export interface ProductStorageRevokeBill {
  BillNo: string
  /** 3 still to be scanned, 0 in stock, 2 also paid, -1 cancelled. */
  BillStatus: -1 | 0 | 2 | 3
  BillTime: string
  /** Numbers of the request, sale and settlement that the return belongs to, if any. */
  ApplyBillNo: string
  SaleBillNo: string
  SettlementBillNo: string
  Customer: string
  CustomerID: number
  /** The salesperson, the person who entered the return, and the one who took the goods into stock. */
  Creater: string
  CreaterID: number | string | null
  Recorder: string
  StorageIner: string
  WarehouseName: string
  WarehouseID: number
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** Comma-separated document URLs. */
  DocUrls: string
  /** Comma-separated numbers given by other parties. */
  ThirdPartyBillNo: string
  StoreRemark: string
  /** 1 for a scan task. */
  IsFromCode: 0 | 1
  /** 1 once a device has taken the task. */
  IsSyncDevice: 0 | 1
  /** The device that has taken the task, or that it is meant for. */
  SyncDeviceID: string
  StoreID: number
}

/** A return as found by its number. Only the list includes its state and device. */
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

/** Counts are in packages. Prices are per package. */
export interface ProductStorageRevokeItem extends StoredPackage {
  ID: number
  SaleBillNo: string
  RevokeBillNo: string
  RevokeCount: number
  RevokePrice: number
  RevokeRemark: string
  StoreID: number
}

/** The part of a return that enters one batch. */
export interface RevokeInShare {
  /** Id of the stock entry; 0 for a new batch. */
  StorageID: number
  /** In packages. */
  InCount: number
  /** Cost of one package. */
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
  /** Quantity in the return request; 0 without one. */
  TotalCount: number
  TotalAmount: number
  Remark: string
  /** Only without a request. */
  DemandItemID?: 0
  /** Empty for a task, as the batches are found by scanning. */
  InItems: RevokeInShare[]
  /** JSON text of `InItems`. */
  InItemJson?: string
  WarehouseID?: number
}

/** A return as entered, either into the batches it names, or as a task for a scanning device. */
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
  /** Number of the request that the return is based on. */
  ApplyBillNo?: string
  /** The device that the task is meant for; empty for any. */
  SyncDeviceID?: string
  SyncDeviceName?: string
  Items: NewRevokeInItem[]
}

/** Goods returned to a batch, in the journal of all returns. */
export interface RevokeInStorageItem extends StoredPackage {
  ID: number
  /** Number of the bill that returned them. */
  BillNo: string
  RevokeCount: number
  RevokePrice: number
  Warehouse: string
  ProduceBatchNo: string
  CreateTime: string
  /** Who took the goods into stock. */
  Creater: string
  Remark: string
  StoreID: number
}

/** Goods of a sale that are returned without a request, and the refund. */
interface NewSaleRevoke extends GoodsRefund, AccountNamed {
  SaleBillNo: string
  SettlementBillNo?: string
  StoreAccount: string
  /** The items with the quantities returned now. */
  Items: Whole<SaleStorageOutItem & { RevokeCount: number; RevokeRemark: string }>[]
}

/** A `NewSaleRevoke` as recorded. */
export interface SaleRevokeBill {
  BillInfo: GoodsRefundBill
  BillItems: (StoredPackage & {
    /** Quantities returned before, and by this bill. */
    HisRevokeCount: number
    RevokeCount: number
    RevokeRemark: string
  })[]
}

export interface ReturnBillOperations {
  '/api/Bill/QueryProductStorageRevokeBillsIncludeItems': PagedOperation<
    ProductStorageRevokeBill & { Items: ProductStorageRevokeItem[] },
    {
      /** Comma-separated states. */
      Status?: string
    }
  >
  '/api/bill/QuerySaleRevokeBill': Operation<{ BillNo: string }, ReturnHead>
  /** Lists the lines of a return, or all returns of a product. */
  '/api/bill/QueryProductStorageRevokeItems': PagedOperation<
    ProductStorageRevokeItem,
    { BillNo?: string; ProductID?: string }
  >
  '/api/bill/QuerySaleRevokeInItems': PagedOperation<RevokeInStorageItem>
  /** Takes the goods into stock and books the payment immediately. */
  '/api/bill/CreateProductStorageRevokeBill': Operation<NewRevokeInBill, unknown>
  '/api/bill/CreateProductStorageRevokeBillCollectTask': Operation<NewRevokeInBill, unknown>
  '/api/Collect/DispatchProductStorageRevokeBillToCollectDevice': Operation<
    {
      BillNo: string
      DeviceID: string
      /** 1 if the device replaces the one that the task is meant for. */
      Cover: 0 | 1
    },
    unknown
  >
  /** Sells the goods of a request to another customer without taking them into stock. */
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
  /** What was returned of a sale without a request. */
  '/api/bill/QuerySaleRevokeBills': Operation<{ SaleBillNo: string }, SaleRevokeBill[]>
}
