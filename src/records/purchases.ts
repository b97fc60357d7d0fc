import type { StoragePurchaseItem, StoredMaterial } from './materialStock'
import type { BillRange, Operation, PagedOperation } from './operations'
import type {
  AccountNamed,
  DebtRefund,
  DebtRefundBill,
  GoodsRefund,
  GoodsRefundBill,
  Settlement,
} from './settlements'

/** A purchase as entered. */
interface NewPurchaseBill extends Settlement, AccountNamed {
  /** Empty to have the servers assign a number. */
  BillNo: string
  BillTime: string
  Supplier: string
  SupplierID: string
  WarehouseName: string
  WarehouseID: number
  /** Empty for the signed-in user. */
  Buyer: string
  BuyerID: number | ''
  /** Comma-separated picture URLs: paper bills, and records of the transport. */
  PaperDocImgs: string
  TransferDocImgs: string
  StoreRemark: string
  /** Numbers of the needs that the purchase covers. */
  DemandBills?: string[]
  Items: NewPurchaseItem[]
}

/** A line of a new purchase. There is one per material. */
export interface NewPurchaseItem extends StoredMaterial {
  /** In smallest units. */
  PurchaseCount: number
  /** Price of a largest package, as typed. */
  SingleAmount: string
  BatchNo: string
  ProductionDate: string
  /** Shelf life in months. */
  ExpireMon: string
  OriginPlace: string
  /** Comma-separated picture URLs. */
  ReportImgs?: string
  /** Whether the material has already been accepted. */
  Checked?: 'on' | 'off'
  Remark: string
  /** Comma-separated numbers of the needs that the line covers. */
  DemandBillNo?: string
}

/** A recorded purchase. Its lines are batches of material. */
export interface PurchaseBill extends Omit<Settlement, 'StoreAccount'> {
  BillNo: string
  /** 1 on credit and not fully paid, 2 done, -1 cancelled. */
  BillStatus: -1 | 1 | 2
  BillTime: string
  Supplier: string
  SupplierID: number
  WarehouseName: string
  WarehouseID: number
  Buyer: string
  BuyerID: number | null
  /** Who entered the purchase. */
  Recorder: string
  PaperDocImgs: string
  TransferDocImgs: string
  StoreRemark: string
  /** How much of the credit has been repaid. */
  DebtRefundAmount: number
  /** 1 while part of the credit is unpaid. */
  DebtStatus: 0 | 1
  /** 1 if goods were returned to the supplier. */
  HaveRevoke: 0 | 1
  StoreID: number
  Items: StoragePurchaseItem[]
}

/** Goods returned to the supplier of a purchase, and the refund. */
interface NewPurchaseRevoke extends GoodsRefund, AccountNamed {
  PurchaseBillNo: string
  StoreAccount: string
  Items: {
    ItemID: string
    StorageId: number
    RevokeCount: number
    RevokeRemark: string
    SurplusCount: number
  }[]
}

export interface PurchaseRevokeBill {
  BillInfo: GoodsRefundBill
  BillItems: (StoredMaterial & {
    SurplusCount: number
    RevokeCount: number
    RevokeRemark: string
  })[]
}

/** The verdict on a batch. Only lists include its reports. */
export type AcceptanceRecord = Pick<
  StoragePurchaseItem,
  'BillNo' | 'ItemName' | 'AcceptanceStatus' | 'Acceptancer' | 'AcceptanceTime' | 'AcceptanceRemark'
>

/** The verdict on a delivered batch. */
interface Acceptance {
  StorageItemID: string
  AcceptanceStatus: '1' | '-1'
  AcceptanceRemark: string
}

export interface PurchaseOperations {
  '/api/Bill/StoragePurchaseBillsIncludeItems': PagedOperation<
    PurchaseBill,
    BillRange & {
      /** Comma-separated states. */
      Status: string
    }
  >
  '/api/Bill/StoragePurchaseBills': PagedOperation<Omit<PurchaseBill, 'Items'>, { Status?: string }>
  '/api/bill/StoragePurchaseBillAndItems': Operation<
    { BillNo: string; HaveSurplus?: 1 },
    { BillInfo: Omit<PurchaseBill, 'Items'>; BillItems: StoragePurchaseItem[] }
  >
  '/api/bill/CreatePurchaseRevokeBill': Operation<NewPurchaseRevoke, unknown>
  '/api/bill/QueryPurchaseRevokeBills': Operation<{ PurchaseBillNo: string }, PurchaseRevokeBill[]>
  '/api/bill/QueryPurchaseDebtRefundBills': Operation<{ PurchaseBillNo: string }, DebtRefundBill[]>
  '/api/bill/CreatePurchaseDebtRefundBill': Operation<
    Omit<DebtRefund, 'SettlementBillNo'> & { PurchaseBillNo: string },
    unknown
  >
  '/api/bill/StoragePurchaseItems': PagedOperation<
    StoragePurchaseItem,
    {
      /** The verdict to filter by; empty for all. */
      AcceptanceStatus: string
    }
  >
  '/api/storage/StoragePurchaseItemInfo': Operation<{ StorageItemID: number }, AcceptanceRecord>
  '/api/storage/StoragePurchaseItemAcceptance': Operation<Acceptance, unknown>
  '/api/Storage/ModifyStoragePurchaseItemReportDoc': Operation<
    { StorageItemID: string; ReportDocUrl: string },
    unknown
  >
  '/api/bill/StoragePurchaseBillInfo': Operation<{ BillNo: string }, Omit<PurchaseBill, 'Items'>>
  '/api/bill/CreatePurchaseBill': Operation<NewPurchaseBill, unknown>
}
