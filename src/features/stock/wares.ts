import { withWeight } from '@/utils/amounts/goodsText'
import { type Measure, quantityText } from '@/utils/amounts/quantity'

/** Goods or a material in stock, with the same fields for both. Quantities are in smallest units. */
export interface Ware<Row = unknown> {
  /** The server record, for the bill that is sent. */
  row: Row
  ID: string
  name: string
  /** How it is packed. */
  packing: string
  type: string
  brand: string
  measure: Measure
  /** Weight of a smallest unit. */
  weight: number
  weightUnit: string
  stock: number
  /** The list lacks the stock, which is read once the ware is chosen. */
  isStockUnknown?: boolean
  /** For transfers: the stock in the receiving warehouse. */
  targetStock?: number
  /** The remark in its own record. */
  note?: string
  /** Initial remark of its line. */
  remark?: string
}

export const brandText = (brand: string) => (brand === '-' ? '未配置' : brand)

/** Formats a quantity in packages, with its weight. */
export const weighed = ({ measure, weight, weightUnit, stock }: Ware, units = stock) =>
  withWeight(quantityText(units, measure), units, weight, weightUnit)
