import type { Operation, PagedOperation, Whole, WithOptional } from './operations'
import type { StoredPackage } from './productStock'
import type { OutItem } from './saleOut'
import type { AccountNamed, SaleSettlementBill, SettlementOrder } from './settlements'

/** A sale as entered, either with the batches it takes, or as a task for a scanning device. */
export interface NewSaleBill extends AccountNamed {
  BillTime: string
  /** The customer. */
  Saler: string
  SalerID: number
  /** The recipient of the goods. */
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** The salesperson of the order. */
  Creater?: string
  CreaterID?: number | string | null
  /** The order that is shipped, with its dates. */
  DemandBillNo?: string
  DemandBillCreateTime?: string
  DemandEndTime?: string
  StoreRemark: string
  /** Comma-separated document URLs. */
  SaleDocImgs: string
  /** Comma-separated numbers given by other parties. */
  ThirdPartyBillNo: string
  /** The device that the task is meant for; empty for any. */
  SyncDeviceID?: string
  SyncDeviceName?: string
  /** Only for tasks created from the list of orders: who ships the goods, and the salesperson. */
  StorageOuter?: string
  StorageOuterID?: number | null
  Principal?: string
  PrincipalID?: string
  IsFromCode?: 1
  Items: NewSaleItem[]
}

/** A line of a new sale. There is one per package. Counts are in packages. */
export interface NewSaleItem extends StoredPackage {
  /** Unit of `PackageWeight`. */
  WeightUnit: string
  /** The outer packing. */
  PackageRemark: string
  SaleCount: number
  /** Price of one package. */
  SingleAmount: number
  TotalAmount: number
  /** Quantity that the order line was waiting for; 0 without an order. */
  TotalCount: number
  /** Id of the order line that is shipped; 0 without an order. */
  DemandItemID: number | string
  Remark: string
  OutItems: SaleOutItemShare[]
  /** JSON text of `OutItems`. */
  OutItemJson?: string
}

/** A line of a task for a device: from a bill, or goods as returned by the lists of stock and orders. */
export type NewTaskItem = Whole<
  StoredPackage &
    Pick<NewSaleItem, 'SaleCount' | 'SingleAmount'> &
    Partial<NewSaleItem> & {
      /** Quantity in stock. */
      SurplusCount?: number
      /** Weight of a smallest unit. */
      LiteWeight?: number
    }
>

/** A `NewSaleItem` with the cost of its goods. */
export interface ConfiguredSaleItem extends NewSaleItem {
  TotalCost: number
  AvgCost: number
}

/** What a line takes from a batch. */
interface SaleOutItemShare extends OutItem {
  /** Cost of one package. */
  Cost: number
}

/** A recorded sale. */
export interface SaleBill extends Omit<SettlementOrder, 'StoreAccount'> {
  BillNo: string
  /** 1 on credit and not fully paid, 2 done, 3 still to be scanned, -1 cancelled. */
  BillStatus: -1 | 1 | 2 | 3
  BillTime: string
  RecordTime: string
  Saler: string
  SalerID: number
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
  /** How much of the credit has been repaid. */
  DebtRefundAmount: number
  /** 1 for a scan task. */
  IsFromCode: 0 | 1
  /** 1 once a device has taken the task; -1 if the sale isn't a task. */
  IsSyncDevice: -1 | 0 | 1
  /** The device that has taken the task, or that it is meant for. */
  SyncDeviceID: string
  TransportCount: number
  /** 1 if any goods were returned. */
  HaveRevoke: 0 | 1
  StoreID: number
}

/** A sale as found by its number. */
export type SaleBillHead = WithOptional<SaleBill, 'BillStatus' | 'IsSyncDevice'>

/** A line of a sale bill. */
export interface SaleBillItem extends StoredPackage {
  BillNo: string
  /** The customer, and where the goods are sent. */
  Saler: string
  ContactAddress: string
  CreateTime: string
  WeightUnit: string
  SaleCount: number
  /** Quantity returned. */
  ReturnCount: number
  /** Price of one package. */
  SingleAmount: number
  /** The outer packing. */
  PackageRemark: string
  StoreID: number
  Remark: string
}

/** A line as the list of sales shows it, without its price. */
type ListedSaleItem = Pick<
  SaleBillItem,
  'Name' | 'ProductPackageName' | 'SaleCount' | 'PackageUnit'
>

/** What a sale took from a batch. */
export interface SaleStorageOutItem extends StoredPackage {
  StorageID: number
  BillNo: string
  Saler: string
  Contact: string
  ContactAddress: string
  CreateTime: string
  ProduceBatchNo: string
  Warehouse: string
  ProductionDate: string
  ExpireDate: string
  /** Who took the goods out of stock. */
  Creater: string
  OutCount: number
  OutRemark: string
  Remark: string
  /** Quantity returned since. */
  HisRevokeCount: number
  SingleAmount: number
  StoreID: number
}

/** A `SaleStorageOutItem` under the names used by reports, with the quality of its batch. */
export interface ReportedOutItem extends SaleStorageOutItem {
  BatchNo: string
  BillTime: string
  Contacter: string
  Address: string
  Expire: number
  ExpireUnit: string
  /** Result in the batch's quality report; empty if there is none. Some servers omit it. */
  FactoryReportResult?: string
}

export interface SalesOperations {
  /** Takes the goods out of stock and books the payment immediately. */
  '/api/bill/CreateSaleBill': Operation<NewSaleBill & SettlementOrder, unknown>
  /** Fields that are left out are taken from the task's order or customer. */
  '/api/bill/CreateSaleCollectTask': Operation<
    Pick<NewSaleBill, 'BillTime' | 'Saler' | 'SalerID'> &
      Partial<Omit<NewSaleBill, 'Items'> & SettlementOrder> & {
        DeviceName?: string
        Items: NewTaskItem[]
      },
    unknown
  >
  /** Only works for a task that no device has taken. */
  '/api/bill/DelSaleBill': Operation<{ BillNo: string }, unknown>
  '/api/Collect/DispatchSaleBillToCollectDevice': Operation<
    {
      BillNo: string
      DeviceID: string
      /** 1 if the device replaces the one that the task is meant for. */
      Cover: 0 | 1
    },
    unknown
  >
  '/api/Bill/ProductStorageSaleBillsIncludeItems': PagedOperation<
    SaleBill & { Items: ListedSaleItem[] },
    {
      /** Comma-separated states. */
      Status?: string
    }
  >
  '/api/Bill/ProductStorageSaleBills': PagedOperation<
    SaleBill,
    {
      Status?: string
      SalerID?: number | string
      /** 1 leaves out paid sales. */
      IsDebt?: number | string
    }
  >
  '/api/bill/ProductSaleBillInfo': Operation<{ BillNo: string }, SaleBillHead>
  /** Returns a sale with the batches it took and, if known, its settlement. */
  '/api/bill/SaleBillAndOutItems': Operation<
    { BillNo: string },
    {
      BillInfo: SaleBill
      Items: SaleStorageOutItem[]
      /** Here, the note on the credit is a field of its own. */
      SettlementBillInfo: (SaleSettlementBill & { DebtRemark: string }) | null
    }
  >
  /** Returns the items of one sale, or of all sales of an order. */
  '/api/bill/SaleBillStorageOutItems': Operation<
    { BillNo: string } | { DemandBillNo: string; PageSize?: number },
    SaleStorageOutItem[]
  >
  '/api/bill/ProductStorageSaleOutItems': PagedOperation<ReportedOutItem>
  '/api/Bill/SaleBillItems': PagedOperation<SaleBillItem, { BillNo?: string; ProductID?: string }>
}
