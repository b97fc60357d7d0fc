import type { Operation, PagedOperation, Untold, Whole } from './operations'
import type { StoredPackage } from './productStock'
import type { OutItem } from './saleOut'
import type { AccountNamed, SaleSettlementBill, SettlementOrder } from './settlements'

/** A sale as it is entered: with the batches that it takes, or as a task for a device that scans. */
export interface NewSaleBill extends AccountNamed {
  BillTime: string
  /** The customer. */
  Saler: string
  SalerID: number
  /** Who receives the goods. */
  Contact: string
  ContactTel: string
  ContactAddress: string
  /** The salesperson of its order. */
  Creater?: string
  CreaterID?: number | string | null
  /** The order that it ships, with its dates. */
  DemandBillNo?: string
  DemandBillCreateTime?: string
  DemandEndTime?: string
  StoreRemark: string
  /** Addresses of documents, joined by ",". */
  SaleDocImgs: string
  /** Numbers that others gave it, joined by ",". */
  ThirdPartyBillNo: string
  /** The device that a task is for; empty for any. */
  SyncDeviceID?: string
  SyncDeviceName?: string
  /** What only a task says that is made from the list of orders: who ships it, and the salesperson. */
  StorageOuter?: string
  StorageOuterID?: number | null
  Principal?: string
  PrincipalID?: string
  IsFromCode?: 1
  Items: NewSaleItem[]
}

/** A line of a sale that is entered: one for each package. Counts are in packages. */
export interface NewSaleItem extends StoredPackage {
  /** Of `PackageWeight`. */
  WeightUnit: string
  /** The outer packing. */
  PackageRemark: string
  SaleCount: number
  /** Price of one package. */
  SingleAmount: number
  TotalAmount: number
  /** What the order's line waited for; 0 without an order. */
  TotalCount: number
  /** The line of the order that it ships; 0 without an order. */
  DemandItemID: number | string
  Remark: string
  OutItems: SaleOutItemShare[]
  /** JSON text of `OutItems`. */
  OutItemJson?: string
}

/** A line of a task for a device: that of a bill, or goods as the lists of stock and orders tell them. */
export type NewTaskItem = Whole<
  StoredPackage &
    Pick<NewSaleItem, 'SaleCount' | 'SingleAmount'> &
    Partial<NewSaleItem> & {
      /** What there is in stock. */
      SurplusCount?: number
      /** Of a smallest unit. */
      LiteWeight?: number
    }
>

/** The same with what its goods have cost. */
export interface ConfiguredSaleItem extends NewSaleItem {
  TotalCost: number
  AvgCost: number
}

/** What a line takes from a batch. */
interface SaleOutItemShare extends OutItem {
  /** What one package has cost. */
  Cost: number
}

/** A sale as it is recorded. */
export interface SaleBill extends Omit<SettlementOrder, 'StoreAccount'> {
  BillNo: string
  /** 1 partly owed, 2 done, 3 still to be scanned, -1 cancelled. */
  BillStatus: -1 | 1 | 2 | 3
  BillTime: string
  RecordTime: string
  Saler: string
  SalerID: number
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
  /** How much of the credit has been repaid. */
  DebtRefundAmount: number
  /** 1 for a scan task. */
  IsFromCode: 0 | 1
  /** 1 once a device has taken it; -1 for what is no task. */
  IsSyncDevice: -1 | 0 | 1
  /** The device that has taken it, or that it is for. */
  SyncDeviceID: string
  TransportCount: number
  /** 1 when some of it has come back. */
  HaveRevoke: 0 | 1
  StoreID: number
}

/** The same, as its number finds it. */
export type SaleBillHead = Untold<SaleBill, 'BillStatus' | 'IsSyncDevice'>

/** A line of a sale bill. */
export interface SaleBillItem extends StoredPackage {
  ID: number
  BillNo: string
  /** The customer, and where the goods go. */
  Saler: string
  ContactAddress: string
  CreateTime: string
  WeightUnit: string
  SaleCount: number
  /** What of it has come back. */
  ReturnCount: number
  /** Price of one package. */
  SingleAmount: number
  /** The outer packing. */
  PackageRemark: string
  StoreID: number
  Remark: string
}

/** What a sale has taken from a batch. */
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
  /** Who took it out. */
  Creater: string
  OutCount: number
  OutRemark: string
  Remark: string
  /** What has come back since. */
  HisRevokeCount: number
  SingleAmount: number
  StoreID: number
}

/** The same, as reports name it, with the quality of its batch. */
export interface ReportedOutItem extends SaleStorageOutItem {
  BatchNo: string
  BillTime: string
  Contacter: string
  Address: string
  Expire: number
  ExpireUnit: string
  /** Of the batch's quality report; empty without one. Some servers don't tell. */
  FactoryReportResult?: string
}

export interface SalesOperations {
  /** Its goods leave, and its money moves, at once. */
  '/api/bill/CreateSaleBill': Operation<NewSaleBill & SettlementOrder, unknown>
  /** What nobody says of a task follows from its order or customer. */
  '/api/bill/CreateSaleCollectTask': Operation<
    Pick<NewSaleBill, 'BillTime' | 'Saler' | 'SalerID'> &
      Partial<Omit<NewSaleBill, 'Items'> & SettlementOrder> & {
        DeviceName?: string
        Items: NewTaskItem[]
      },
    unknown
  >
  /** Only a task that no device has taken. */
  '/api/bill/DelSaleBill': Operation<{ BillNo: string }, unknown>
  '/api/Collect/DispatchSaleBillToCollectDevice': Operation<
    {
      BillNo: string
      DeviceID: string
      /** 1 when another device takes the place of the one that the task is for. */
      Cover: 0 | 1
    },
    unknown
  >
  '/api/Bill/ProductStorageSaleBillsIncludeItems': PagedOperation<
    SaleBill & { Items: SaleBillItem[] },
    {
      /** States, joined by ",". */
      Status?: string
    }
  >
  '/api/Bill/ProductStorageSaleBills': PagedOperation<
    SaleBill,
    {
      Status?: string
      SalerID?: number | string
      /** 1 leaves out what is paid. */
      IsDebt?: number | string
    }
  >
  '/api/bill/ProductSaleBillInfo': Operation<{ BillNo: string }, SaleBillHead>
  /** A sale with the batches that it took, and how it was settled, if that is known. */
  '/api/bill/SaleBillAndOutItems': Operation<
    { BillNo: string },
    {
      BillInfo: SaleBill
      Items: SaleStorageOutItem[]
      /** Here the note on the credit stands by itself. */
      SettlementBillInfo: (SaleSettlementBill & { DebtRemark: string }) | null
    }
  >
  /** Of a sale, or of all that an order has led to. */
  '/api/bill/SaleBillStorageOutItems': Operation<
    { BillNo: string } | { DemandBillNo: string; PageSize: number },
    SaleStorageOutItem[]
  >
  '/api/bill/ProductStorageSaleOutItems': PagedOperation<ReportedOutItem>
  '/api/Bill/SaleBillItems': PagedOperation<SaleBillItem, { BillNo?: string; ProductID?: string }>
}
