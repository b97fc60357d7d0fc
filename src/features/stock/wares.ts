import { withWeight } from '@/utils/goodsText'
import { type Measure, quantityText } from '@/utils/quantity'

/** Goods or a material in stock, in words that both share. Quantities are in smallest units. */
export interface Ware<Row = unknown> {
  /** As the servers gave it, for the bill that is sent. */
  row: Row
  ID: string
  name: string
  /** How it is packed. */
  packing: string
  type: string
  brand: string
  measure: Measure
  /** Of a smallest unit. */
  weight: number
  weightUnit: string
  stock: number
  /** The list doesn't tell the stock: it shows once the ware is chosen. */
  isUncounted?: boolean
  /** Of a transfer: what there is where it goes. */
  target?: number
  /** What its own record notes. */
  note?: string
  /** With which a line of a bill begins. */
  remark?: string
}

export const brandText = (brand: string) => (brand === '-' ? '未配置' : brand)

/** A quantity in packages, with its weight. */
export const weighed = ({ measure, weight, weightUnit, stock }: Ware, units = stock) =>
  withWeight(quantityText(units, measure), units, weight, weightUnit)
