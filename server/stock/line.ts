import type { Picking } from '../../src/records/stock'

/** Stock of a batch in one warehouse. Counts of both goods and materials are in smallest units. */
export interface StockLine {
  ID: number
  ItemSource: Picking['ItemSource']
  /** Id of the material, or of the package size. */
  ItemID: string
  BatchNo: string
  /** 0 if the warehouse is unknown. */
  WarehouseID: number
  StoreID: number
  /** Total quantity that ever entered. */
  PurchaseCount: number
  /** The part that was produced or purchased. The rest was transferred, or returned by customers. */
  MadeOrBoughtCount: number
  SurplusCount: number
  /** Cost of a smallest unit. */
  SingleAmount: number
  /** Id of the production plan, or number of the purchase. */
  BillNo: string
  BillTime: string
  ProductionDate: string
  ExpireDate: string
  /** Only for materials. */
  SupplierID: number | null
  Remark: string
  /** Returned by a customer, and not for sale. */
  isKept?: true
}

/** A stock line that exists from the start. */
export type OpeningLine = Omit<StockLine, 'ID' | 'StoreID'>
