import type { StoredMaterial } from './materialStock'
import type { Operation } from './operations'
import type { AccountNamed, Settlement } from './settlements'

/** A purchase as it is entered. */
export interface NewPurchaseBill extends Settlement, AccountNamed {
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

/** What demand bills ask for, completed with what is known of the batch that arrives. */
export interface DemandedItem
  extends Omit<NewPurchaseItem, 'PurchaseCount' | 'ReportImgs' | 'Checked'> {
  /** In largest packages, as typed. */
  PurchaseCount: string
}

export interface PurchaseOperations {
  '/api/bill/CreatePurchaseBill': Operation<NewPurchaseBill, unknown>
}
