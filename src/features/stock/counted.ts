import type { WantedPage } from '@/components/chooser/choosing'
import type { Fact } from '@/components/Facts.vue'
import type { Page } from '@/records/operations'
import { allocate, type Batch, type Movement } from './allocation'
import { type BillTexts, billTexts } from './billTexts'
import { type BillWord, type CountedLine, movementOf, takenBy, validShares } from './stockLines'
import type { Ware } from './wares'

/** What makes a list of counted stock different from the others. `CountedList` shows it. */
export interface CountedStock<Row> {
  word: BillWord
  /** Those that differ from what the word gives. */
  texts?: Partial<BillTexts>
  /** Whether enough is known to choose something. */
  mayAdd?: () => boolean
  /** What can be put on the list. */
  query: (wanted: WantedPage) => Promise<Page<Ware<Row>>>
  /** Why a ware can't, though it is listed. */
  refuse?: (ware: Ware<Row>) => string | false
  /** Completes what was chosen. */
  read?: (ware: Ware<Row>) => Promise<Ware<Row>>
  /** What a line shows of its ware. */
  facts: (ware: Ware<Row>) => Record<string, Fact>
  /** Whether a quantity needs batches. Those that come in are below 0. */
  needsBatches?: (taken: number, ware: Ware<Row>, isByHand: boolean) => boolean
  batches: (ware: Ware<Row>, movement: Movement) => Promise<Batch[]>
  /** Of a transfer: where the wares leave. */
  OutWarehouseName?: () => string
}

export const textsOf = <Row>({ word, texts }: CountedStock<Row>): BillTexts => ({
  ...billTexts(word),
  ...texts,
})

/** Whether a line takes from batches, or brings something onto them. */
export function isMoved<Row>(
  { word, needsBatches = () => true }: CountedStock<Row>,
  line: CountedLine<Row>,
  isByHand = false,
) {
  const taken = takenBy(word, line)
  return taken !== 0 && needsBatches(taken, line.ware, isByHand)
}

/** The first line that the user has still to share out. */
export const unshared = <Row>(stock: CountedStock<Row>, lines: CountedLine<Row>[]) =>
  lines.find((line) => isMoved(stock, line, true) && !validShares(stock.word, line))

/** Lets the user share a line out over its batches. */
export async function share<Row>(stock: CountedStock<Row>, line: CountedLine<Row>) {
  const { word, OutWarehouseName, batches } = stock
  const { ware } = line
  const taken = takenBy(word, line)
  const movement = movementOf(word, line)
  const shares = await allocate({
    name: ware.name,
    movement,
    wanted: Math.abs(taken),
    measure: ware.measure,
    OutWarehouseName: OutWarehouseName?.(),
    preset: validShares(word, line),
    load: () => batches(ware, movement),
  })
  if (shares) line.allotment = { taken, shares }
}
