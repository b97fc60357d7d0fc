import type { Fact } from '@/components/Facts.vue'
import { isSameId } from '@/records/ids'
import { address, askPage, handOver } from '@/screen'
import { difference, sumOf } from '@/utils/amounts/exact'
import { fieldText, inUnits, type Measure } from '@/utils/amounts/quantity'

/** A batch of goods or material that a bill can take from or add to. */
export interface Batch {
  ID: number
  title: string
  /** Its quantity, as text. */
  state?: string
  facts: Record<string, Fact>
  /** Smallest units that it can give or take back; unlimited if absent. */
  limit?: number
  /** The warehouse that holds it. */
  place?: string
  /** Cost of a package and batch number, for bills that need them. */
  cost?: number
  number?: string
}

/** The part of a quantity that one batch gives or takes. */
export interface Share {
  ID: number
  /** In smallest units. */
  units: number
  remark: string
  cost?: number
  number?: string
}

/** The batches that the user has chosen, and the quantity for which they did. */
export interface BatchChoice {
  /** In smallest units. */
  units: number
  shares: Share[]
}

/** Returns the batches chosen for a quantity. Undefined if it has changed since, as they must be chosen again. */
export const sharesFor = (units: number, batchChoice?: BatchChoice) =>
  batchChoice?.units === units ? batchChoice.shares : undefined

export const movements = {
  盘亏: '出库',
  盘盈: '入库',
  报损: '出库',
  调拨: '出库',
  销售: '出库',
  领料: '出库',
  归还: '入库',
  退货: '入库',
} as const
export type Movement = keyof typeof movements

/** A quantity to divide between batches, exact to the smallest unit. */
export interface Allocation {
  name: string
  /** Distinguishes it from others of the same name. */
  about?: Record<string, Fact>
  movement: Movement
  /** In smallest units. If absent, it is the sum of what the user takes from the batches. */
  wanted?: number
  /** Whether a sum counts as the wanted one although it differs a little, as a third of a box can't be typed. */
  isEnough?: (units: number) => boolean
  /** The package in which the quantity is shown and typed. */
  measure: Measure
  /** For transfers: the warehouse that the goods leave. */
  OutWarehouseName?: string
  /** The warehouse that receives the goods. What is booked to another warehouse's batch is missing in it. */
  target?: { ID: number; Name: string }
  /** Lets the user show only the batches in one warehouse of these types, joined by ",". */
  WarehouseTypes?: string
  /** Loads all batches, or those in one warehouse. */
  load: (WarehouseID?: number) => Promise<Batch[]>
  /** The previous choice. */
  preset?: Share[]
}

const KEY = 'allocation'

/** Lets the user divide a quantity between batches. Resolves to undefined if they leave the page. */
export function askShares(allocation: Allocation): Promise<Share[] | undefined> {
  handOver(KEY, allocation)
  return askPage(address('/pages/Stock/BatchAllocation', { key: KEY }))
}

/** A batch with what the user has typed for it. */
export interface AllocationRow {
  batch: Batch
  /** The batch isn't in the warehouse that receives the goods. */
  isElsewhere?: boolean
  typed: string
  units: number
  remark: string
}

/** Id of a new batch, which doesn't exist until the bill is stored. */
const NEW = 0

const newBatch = (number: string): Batch => ({
  ID: NEW,
  title: number,
  number,
  facts: { 新批次: '不再销售' },
})

export const newBatchIn = (rows: AllocationRow[]) => rows.find(({ batch }) => batch.ID === NEW)

/** Assigns the whole quantity to a new batch, which replaces an earlier new one. */
export function intoNewBatch(
  rows: AllocationRow[],
  { number, remark }: { number: string; remark: string },
  { wanted = 0, measure }: Pick<Allocation, 'wanted' | 'measure'>,
): AllocationRow[] {
  const typed = fieldText(wanted, measure)
  const others = rows.filter((row) => row !== newBatchIn(rows))
  return [
    { batch: newBatch(number), typed, units: wanted, remark },
    ...others.map((row) => ({ ...row, typed: '', units: 0, remark: '' })),
  ]
}

export const allocationRows = (
  batches: Batch[],
  { preset = [], measure }: Pick<Allocation, 'preset' | 'measure'>,
): AllocationRow[] =>
  [
    ...preset.filter(({ ID }) => ID === NEW).map(({ number = '' }) => newBatch(number)),
    ...batches,
  ].map((batch) => {
    const { units = 0, remark = '' } = preset.find(({ ID }) => isSameId(ID, batch.ID)) ?? {}
    return { batch, typed: units ? fieldText(units, measure) : '', units, remark }
  })

/** Puts the batches in the receiving warehouse first. */
export function targetWarehouseFirst(rows: AllocationRow[], there: Batch[]): AllocationRow[] {
  const marked = rows.map((row) => ({
    ...row,
    isElsewhere: row.batch.ID !== NEW && !there.some(({ ID }) => isSameId(ID, row.batch.ID)),
  }))
  return [...marked.filter((row) => !row.isElsewhere), ...marked.filter((row) => row.isElsewhere)]
}

export const allocatedUnits = (rows: AllocationRow[]): number =>
  sumOf(rows.map(({ units }) => units)).value

/** Returns what the rows lack of the wanted quantity; negative if they have too much. */
export function missingIn(
  rows: AllocationRow[],
  { wanted, isEnough }: Pick<Allocation, 'wanted' | 'isEnough'>,
) {
  const units = allocatedUnits(rows)
  return wanted === undefined || isEnough?.(units) ? 0 : difference(wanted, units)
}

/** Returns what the other rows leave of the wanted quantity. If all of the batch will do, it is exactly that. */
function missingBeside(
  row: AllocationRow,
  rows: AllocationRow[],
  allocation: Pick<Allocation, 'wanted' | 'isEnough'>,
) {
  if (allocation.wanted === undefined) return
  const { limit } = row.batch
  const others = rows.filter((other) => other !== row)
  const missingWith = (units: number) => missingIn([...others, { ...row, units }], allocation)
  return limit !== undefined && missingWith(limit) === 0 ? limit : missingWith(0)
}

/**
 * Sets a typed count. What looks like all that is missing, or all of the batch, means exactly that. If it looks like
 * both, it is the smaller one.
 */
export function setTypedCount(
  row: AllocationRow,
  typed: string,
  rows: AllocationRow[],
  { wanted, isEnough, measure }: Pick<Allocation, 'wanted' | 'isEnough' | 'measure'>,
) {
  row.typed = typed
  const isCount = typed.trim() !== '' && Number(typed) >= 0
  const isAll = (units?: number): units is number =>
    units !== undefined && inUnits(typed, measure, units) === units
  const all = isCount
    ? [missingBeside(row, rows, { wanted, isEnough }), row.batch.limit].filter(isAll)
    : []
  row.units = all.length ? Math.min(...all) : isCount ? inUnits(typed, measure) : 0
}

/** Limits a count to its batch and to what is wanted. Returns a message if it was too high. */
export function limitCount(
  row: AllocationRow,
  rows: AllocationRow[],
  { wanted, measure, movement }: Pick<Allocation, 'wanted' | 'measure' | 'movement'>,
): string | undefined {
  const { limit = Number.POSITIVE_INFINITY } = row.batch
  const missing = Math.max(missingBeside(row, rows, { wanted }) ?? Number.POSITIVE_INFINITY, 0)
  const most = Math.min(limit, missing)
  if (row.units <= most) return
  row.units = most
  row.typed = fieldText(most, measure)
  const isOut = movements[movement] === '出库'
  const available = isOut ? '库存' : movement === '归还' ? '领料' : '可退'
  return `不可超过${limit <= missing ? available : isOut ? '出库' : movement}数量`
}

/** Returns what is wrong with the count typed for a batch. */
export function problemOf({ typed, units, batch }: AllocationRow, movement: Movement) {
  if (typed !== '' && !(Number(typed) >= 0)) return '请输入正确的数量'
  if (units <= (batch.limit ?? Number.POSITIVE_INFINITY)) return
  return movement === '归还'
    ? '批次入库数量不能大于领料数量'
    : `${movement}数量不能大于项目批次库存量`
}

export const sharesOf = (rows: AllocationRow[]): Share[] =>
  rows
    .filter(({ units }) => units > 0)
    .map(({ batch: { ID, cost, number }, units, remark }) => ({ ID, units, remark, cost, number }))
