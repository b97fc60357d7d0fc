import type { Fact } from '@/components/Facts.vue'
import { isSameId } from '@/records/ids'
import { address, askPage, handOver } from '@/screen'
import { $c, sumOf } from '@/utils/exact'
import { fieldText, inUnits, type Measure } from '@/utils/quantity'

/** Goods or material of one origin, from which a bill can take, or onto which something comes. */
export interface Batch {
  ID: number
  title: string
  /** How much of it there is. */
  state?: string
  facts: Record<string, Fact>
  /** Smallest units that it can give or take back; any number when absent. */
  limit?: number
  /** The warehouse where it lies. */
  place?: string
  /** What a package has cost, and the number of the batch, for bills that want to know. */
  cost?: number
  number?: string
}

/** What a batch gives or takes. */
export interface Share {
  ID: number
  /** Smallest units. */
  units: number
  remark: string
  cost?: number
  number?: string
}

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

/** A quantity that is shared out over batches, to the last unit. */
export interface Allocation {
  name: string
  /** What else tells it from others of that name. */
  about?: Record<string, Fact>
  movement: Movement
  /** Smallest units. When absent, it is what the batches give. */
  wanted?: number
  /** In which the quantity is shown and typed. */
  measure: Measure
  /** The warehouse that goods leave for another. */
  OutWarehouseName?: string
  /** The warehouse into which it comes. What is booked onto a batch elsewhere is missing there. */
  target?: { ID: number; Name: string }
  /** Types of warehouses, joined by ",", one of which the user may look at alone. */
  WarehouseTypes?: string
  /** The batches, or those in a warehouse that the user looks at. */
  load: (WarehouseID?: number) => Promise<Batch[]>
  /** How it was shared out before. */
  preset?: Share[]
}

const KEY = 'allocation'

/** Lets the user share a quantity out; undefined when the page was left without an answer. */
export function allocate(allocation: Allocation): Promise<Share[] | undefined> {
  handOver(KEY, allocation)
  return askPage(address('/pages/Stock/BatchAllocation', { key: KEY }))
}

/** A batch with what the user has typed for it. */
export interface AllocationRow {
  batch: Batch
  /** It doesn't lie where the goods go. */
  isElsewhere?: boolean
  typed: string
  units: number
  remark: string
}

/** What has no batch yet gets one, of which no bill gives an id. */
const NEW = 0

const newBatch = (number: string): Batch => ({
  ID: NEW,
  title: number,
  number,
  facts: { 新批次: '不再销售' },
})

export const newBatchIn = (rows: AllocationRow[]) => rows.find(({ batch }) => batch.ID === NEW)

/** All that is wanted goes into a new batch, in place of the one before. */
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

/** Those of the warehouse into which the goods come first. */
export function nearestFirst(rows: AllocationRow[], there: Batch[]): AllocationRow[] {
  const marked = rows.map((row) => ({
    ...row,
    isElsewhere: row.batch.ID !== NEW && !there.some(({ ID }) => isSameId(ID, row.batch.ID)),
  }))
  return [...marked.filter((row) => !row.isElsewhere), ...marked.filter((row) => row.isElsewhere)]
}

export const allocated = (rows: AllocationRow[]): number =>
  sumOf(rows.map(({ units }) => units)).value

/** What the other rows leave of the wanted quantity. */
const missingBeside = (row: AllocationRow, rows: AllocationRow[], wanted?: number) =>
  wanted === undefined ? undefined : $c(wanted).subtract(allocated(rows)).add(row.units).value

/** What reads like all that is missing is that, and else what reads like all that the batch has. */
export function type(
  row: AllocationRow,
  typed: string,
  rows: AllocationRow[],
  { wanted, measure }: Pick<Allocation, 'wanted' | 'measure'>,
) {
  const missing = missingBeside(row, rows, wanted)
  row.typed = typed
  const isCount = typed.trim() !== '' && Number(typed) >= 0
  const isRest = isCount && missing !== undefined && inUnits(typed, measure, missing) === missing
  row.units = isRest ? missing : isCount ? inUnits(typed, measure, row.batch.limit) : 0
}

/** Brings a count back to what its batch has and what is still wanted; says which of them it was. */
export function cut(
  row: AllocationRow,
  rows: AllocationRow[],
  { wanted, measure }: Pick<Allocation, 'wanted' | 'measure'>,
): string | undefined {
  const { limit = Number.POSITIVE_INFINITY } = row.batch
  const missing = Math.max(missingBeside(row, rows, wanted) ?? Number.POSITIVE_INFINITY, 0)
  const most = Math.min(limit, missing)
  if (row.units <= most) return
  row.units = most
  row.typed = fieldText(most, measure)
  return limit <= missing ? '不可超过库存数量' : '不可超过出库数量'
}

/** What is wrong with what was typed for a batch. */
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
