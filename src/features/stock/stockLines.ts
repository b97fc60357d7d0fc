import { $c } from '@/utils/amounts/exact'
import type { RecordLine } from '@/utils/forms/recordLines'
import { type BatchChoice, type Movement, sharesFor } from './allocation'
import type { Ware } from './wares'

/** What a bill does with stock: check, write off, transfer or pick. */
export type BillPurpose = '盘点' | '报损' | '调拨' | '领料'

/** A line of a stock bill. */
export interface CountedLine<Row = unknown> {
  ware: Ware<Row>
  /** In smallest units: what a check finds, otherwise what is taken. Missing until valid. */
  count?: number
  Remark: string
  batchChoice?: BatchChoice
}

/** Returns what leaves stock. Negative if a check has found more than was recorded. */
export function stockTaken(purpose: BillPurpose, { ware, count }: CountedLine) {
  if (count === undefined) return 0
  return purpose === '盘点' ? $c(ware.stock).subtract(count).value : count
}

export const movementOf = (purpose: BillPurpose, line: CountedLine): Movement =>
  purpose === '盘点' ? (stockTaken(purpose, line) > 0 ? '盘亏' : '盘盈') : purpose

export const isValidCount = (purpose: BillPurpose, { stock }: Ware, count: number) =>
  purpose === '盘点' ? count >= 0 : count > 0 && count <= stock

export const validShares = (purpose: BillPurpose, line: CountedLine) =>
  sharesFor(stockTaken(purpose, line), line.batchChoice)

/** Describes what the user has entered for a ware, regardless of later stock movements. */
export const recordLineOf = ({ ware, count, Remark, batchChoice }: CountedLine): RecordLine => ({
  about: ware.name,
  sent: [ware.ID, count, Remark, batchChoice?.shares],
})
