import { $c } from '@/utils/exact'
import type { RecordLine } from '@/utils/recordLines'
import type { Movement, Share } from './allocation'
import type { Ware } from './wares'

/** What a bill does with stock. */
export type BillWord = '盘点' | '报损' | '调拨' | '领料'

/** What a bill says of a ware. */
export interface CountedLine<Row = unknown> {
  ware: Ware<Row>
  /** Smallest units: what is there by a check, else what is taken. Missing until it is good. */
  count?: number
  Remark: string
  /** How the user has shared out what was taken then. */
  allotment?: { taken: number; shares: Share[] }
}

/** What leaves stock. Below 0 it comes in: a check has found more than there should be. */
export function takenBy(word: BillWord, { ware, count }: CountedLine) {
  if (count === undefined) return 0
  return word === '盘点' ? $c(ware.stock).subtract(count).value : count
}

export const movementOf = (word: BillWord, line: CountedLine): Movement =>
  word === '盘点' ? (takenBy(word, line) > 0 ? '盘亏' : '盘盈') : word

/** Whether a bill can say so of a ware. */
export const accepts = (word: BillWord, { stock }: Ware, count: number) =>
  word === '盘点' ? count >= 0 : count > 0 && count <= stock

/** How the line is shared out over batches; a count that has changed since has to be shared out anew. */
export const validShares = (word: BillWord, line: CountedLine) =>
  line.allotment?.taken === takenBy(word, line) ? line.allotment.shares : undefined

/** What the user says of a ware, whatever is moved meanwhile. */
export const changeable = ({ ware, count, Remark, allotment }: CountedLine): RecordLine => ({
  about: ware.name,
  sent: [ware.ID, count, Remark, allotment?.shares],
})
