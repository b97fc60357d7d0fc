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

/** A purchase as it is entered. */
interface NewPurchaseBill extends Settlement, AccountNamed {
  /** Empty for a number that the servers give. */
  BillNo: string
  BillTime: string
  Supplier: string
  SupplierID: string
  WarehouseName: string
  WarehouseID: number
  /** Empty for who is signed in. */
  Buyer: string
  BuyerID: number | ''
  /** Addresses of pictures, joined by ",": the bills on paper, and the records of the transport. */
  PaperDocImgs: string
  TransferDocImgs: string
  StoreRemark: string
  /** The needs that it meets. */
  DemandBills?: string[]
  Items: NewPurchaseItem[]
}

/** A line of a purchase that is entered: one for each material. */
export interface NewPurchaseItem extends StoredMaterial {
  /** In smallest units. */
  PurchaseCount: number
  /** As typed: the price of a largest package. */
  SingleAmount: string
  BatchNo: string
  ProductionDate: string
  /** In months. */
  ExpireMon: string
  OriginPlace: string
  /** Addresses of pictures, joined by ",". */
  ReportImgs?: string
  /** Whether it is accepted already. */
  Checked?: 'on' | 'off'
  Remark: string
  /** The needs that it meets, joined by ",". */
  DemandBillNo?: string
}

/** A purchase as it is recorded. Its lines are batches of material. */
export interface PurchaseBill extends Omit<Settlement, 'StoreAccount'> {
  BillNo: string
  /** 1 partly owed, 2 done, -1 cancelled. */
  BillStatus: -1 | 1 | 2
  BillTime: string
  Supplier: string
  SupplierID: number
  WarehouseName: string
  WarehouseID: number
  Buyer: string
  BuyerID: number | null
  /** Who has entered it. */
  Recorder: string
  PaperDocImgs: string
  TransferDocImgs: string
  StoreRemark: string
  /** How much of the credit has been repaid. */
  DebtRefundAmount: number
  /** 1 while some of the credit is open. */
  DebtStatus: 0 | 1
  /** 1 when goods went back to the supplier. */
  HaveRevoke: 0 | 1
  StoreID: number
  Items: StoragePurchaseItem[]
}

/** What goes back to the supplier of a purchase, and the money for it. */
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

/** What is known of the verdict on a batch. Its reports are told by the lists alone. */
export type AcceptanceRecord = Pick<
  StoragePurchaseItem,
  'BillNo' | 'ItemName' | 'AcceptanceStatus' | 'Acceptancer' | 'AcceptanceTime' | 'AcceptanceRemark'
>

/** The verdict on a batch that has arrived. */
interface Acceptance {
  StorageItemID: string
  AcceptanceStatus: '1' | '-1'
  AcceptanceRemark: string
}

export interface PurchaseOperations {
  '/api/Bill/StoragePurchaseBillsIncludeItems': PagedOperation<
    PurchaseBill,
    BillRange & {
      /** States, joined by ",". */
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
      /** Of the verdict; empty for all. */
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
