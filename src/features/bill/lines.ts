import { type BatchChoice, type Share, sharesFor } from '@/features/stock/allocation'
import { $c, sumOf } from '@/utils/amounts/exact'
import { fieldText, type Measure, quantityText } from '@/utils/amounts/quantity'
import type { RecordLine } from '@/utils/forms/recordLines'
import { priceText } from '@/utils/QLib/money'

/** A line of a bill: what changes hands, how much of it, and at what price. */
export interface BillLine<Row = unknown> {
  /** Unique within the bill. */
  ID: string
  /** The server record that the line was made from. Parts of it are sent back. */
  row: Row
  name: string
  /** How the goods are packed, or what else distinguishes them from others of the same name. */
  packing: string
  /** The package that is counted, and that the price is for. */
  measure: Measure
  /** In smallest units. Missing until a valid count is typed. */
  count?: number
  /** Price of one package. */
  price?: number
  remark: string
  /** Maximum count, in smallest units. */
  limit?: number
  batchChoice?: BatchChoice
}

/**
 * Returns a key for each line, made of what identifies its goods. Servers may leave out ids, and list the lines in
 * another order once a colleague has returned some.
 */
export function keysOf(lines: unknown[][]) {
  const goods = lines.map((facts) => facts.join())
  const countBefore = (index: number) =>
    goods.slice(0, index).filter((one) => one === goods[index]).length
  return goods.map((one, index) => `${one},${countBefore(index)}`)
}

type Priced = Pick<BillLine, 'count' | 'price'> & { measure?: Measure }

export const unitsOf = ({ count = 0 }: Pick<BillLine, 'count'>) => count

const exactAmountOf = (line: Priced) =>
  $c(line.price)
    .multiply(unitsOf(line))
    .divide(line.measure?.size ?? 1)

export const amountOf = (line: Priced) => exactAmountOf(line).toCents().value

/** Rounds only the sum, as the rounding errors of many small lines would add up. */
export const totalOf = (lines: Priced[]) => sumOf(lines.map(exactAmountOf)).toCents().value

export const chosenBatches = (line: BillLine) => sharesFor(unitsOf(line), line.batchChoice)

/** Assigns batches to a line, and sets its count to their sum. */
export function assignBatches(line: BillLine, shares: Share[]) {
  const units = sumOf(shares.map((share) => share.units)).value
  line.count = units
  line.batchChoice = { units, shares }
}

/** Returns why a line can't have a count (in smallest units), or false. An empty field counts as NaN. */
export function countRefusal(line: BillLine, count: number) {
  if (!(count > 0)) return '请输入有效的数量'
  const { limit, measure } = line
  return limit !== undefined && count > limit && `最多${quantityText(limit, measure)}`
}

/** Describes a line for forms, which detect whether a colleague has changed it too. */
export const recordLineOf = (line: BillLine): RecordLine => {
  const { name, packing, count = 0, price, remark, measure } = line
  const texts = [
    `${fieldText(count, measure)}${measure.unit}`,
    price !== undefined && priceText(price, measure.unit),
    remark,
  ]
  return {
    about: `${name} ${packing}`,
    sent: [count, price, remark, chosenBatches(line)],
    text: texts.filter(Boolean).join(' '),
  }
}
