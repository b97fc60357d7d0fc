import { $c } from '@/utils/amounts/exact'
import type { RecordLine } from '@/utils/forms/recordLines'
import { type Allotment, type Movement, sharesFor } from './allocation'
import type { Ware } from './wares'

/** What a bill does with stock: check, write off, transfer or pick. */
export type BillWord = '盘点' | '报损' | '调拨' | '领料'

/** A line of a stock bill. */
export interface CountedLine<Row = unknown> {
  ware: Ware<Row>
  /** In smallest units: what a check finds, otherwise what is taken. Missing until valid. */
  count?: number
  Remark: string
  allotment?: Allotment
}

/** Returns what leaves stock. Negative if a check has found more than was recorded. */
export function takenBy(word: BillWord, { ware, count }: CountedLine) {
  if (count === undefined) return 0
  return word === '盘点' ? $c(ware.stock).subtract(count).value : count
}

export const movementOf = (word: BillWord, line: CountedLine): Movement =>
  word === '盘点' ? (takenBy(word, line) > 0 ? '盘亏' : '盘盈') : word

/** Whether a ware can have this count on such a bill. */
export const accepts = (word: BillWord, { stock }: Ware, count: number) =>
  word === '盘点' ? count >= 0 : count > 0 && count <= stock

export const validShares = (word: BillWord, line: CountedLine) =>
  sharesFor(takenBy(word, line), line.allotment)

/** Describes what the user has entered for a ware, regardless of later stock movements. */
export const recordLineOf = ({ ware, count, Remark, allotment }: CountedLine): RecordLine => ({
  about: ware.name,
  sent: [ware.ID, count, Remark, allotment?.shares],
})
