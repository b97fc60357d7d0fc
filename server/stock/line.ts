import type { Picking } from '../../src/records/stock'

/**
 * What was made or bought together and lies in one warehouse. Counts are in smallest units, of goods
 * and of materials.
 */
export interface StockLine {
  ID: number
  ItemSource: Picking['ItemSource']
  /** The material, or the package specification in which goods lie there. */
  ItemID: string
  BatchNo: string
  /** 0 when nobody has said where it is. */
  WarehouseID: number
  StoreID: number
  /** All that ever came here. */
  PurchaseCount: number
  /** What of it was made or bought; the rest came from other warehouses, or back from customers. */
  BroughtCount: number
  SurplusCount: number
  /** What a smallest unit has cost. */
  SingleAmount: number
  /** The production plan or the purchase that brought it. */
  BillNo: string
  BillTime: string
  ProductionDate: string
  ExpireDate: string
  /** Of a material. */
  SupplierID: number | null
  Remark: string
  /** It came back from a customer to stay: nobody else gets it. */
  isKept?: true
}

/** A line that was there from the start. */
export type OpeningLine = Omit<StockLine, 'ID' | 'StoreID'>
