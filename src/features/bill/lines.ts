import type { Share } from '@/features/stock/allocation'
import { $c, sumOf } from '@/utils/exact'
import { priceText } from '@/utils/QLib/money'
import { fieldText, type Measure, quantityText } from '@/utils/quantity'
import type { RecordLine } from '@/utils/recordLines'

/** What changes hands: how much of it, and for how much. */
export interface BillLine<Row = unknown> {
  /** Tells the line from the others of its bill. */
  ID: string
  /** The record of the servers that the line is made of: some of it is sent back. */
  row: Row
  name: string
  /** How the goods are packed, or what else tells them from others of the same name. */
  packing: string
  /** The package in which the goods are counted, and to which the price belongs. */
  measure: Measure
  /** In smallest units. Missing until a good count is typed. */
  count?: number
  /** What one package costs. */
  price?: number
  remark: string
  /** Smallest units that there can be at most. */
  limit?: number
  /** From which batches the goods come, and for how many units these were chosen. */
  allotment?: { units: number; shares: Share[] }
}

type Priced = Pick<BillLine, 'count' | 'price'> & { measure?: Measure }

export const unitsOf = ({ count = 0 }: Pick<BillLine, 'count'>) => count

const exactAmountOf = (line: Priced) =>
  $c(line.price)
    .multiply(unitsOf(line))
    .divide(line.measure?.size ?? 1)

export const amountOf = (line: Priced) => exactAmountOf(line).toCents().value

/** Rounded once: the cents of many small lines add up. */
export const totalOf = (lines: Priced[]) => sumOf(lines.map(exactAmountOf)).toCents().value

/** The batches of a line. Undefined once its count is another: then they have to be chosen anew. */
export const sharesOf = (line: BillLine) =>
  line.allotment?.units === unitsOf(line) ? line.allotment.shares : undefined

/** Shares a line out over batches: its count follows from them. */
export function shareOut(line: BillLine, shares: Share[]) {
  const units = sumOf(shares.map((share) => share.units)).value
  line.count = units
  line.allotment = { units, shares }
}

/** Why a line can't have a count of smallest units; that of an empty field is NaN. */
export function refuseCount(line: BillLine, count: number) {
  if (!(count > 0)) return '请输入有效的数量'
  const { limit, measure } = line
  return limit !== undefined && count > limit && `最多${quantityText(limit, measure)}`
}

/** A line as forms compare it, to find out whether a colleague has changed it, too. */
export const changeable = (line: BillLine): RecordLine => {
  const { name, packing, count = 0, price, remark, measure } = line
  const texts = [
    `${fieldText(count, measure)}${measure.unit}`,
    price !== undefined && priceText(price, measure.unit),
    remark,
  ]
  return {
    about: `${name} ${packing}`,
    sent: [count, price, remark, sharesOf(line)],
    text: texts.filter(Boolean).join(' '),
  }
}
