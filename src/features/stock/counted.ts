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
  /** Lists what `read` would give, where the servers can tell it of many at once. */
  queryRead?: (wanted: WantedPage) => Promise<Page<Ware<Row>>>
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

/** Fewer are sooner asked for one by one than found in the whole list. */
const FEW = 3

/** What wares have become since they were chosen, in a few requests however many they are. */
export async function readAgain<Row>(
  { query, read, queryRead }: Pick<CountedStock<Row>, 'query' | 'read' | 'queryRead'>,
  wares: Ware<Row>[],
): Promise<Ware<Row>[]> {
  const list = queryRead ?? query
  const missing = new Map(wares.map((ware) => [String(ware.ID), ware]))
  const found: Ware<Row>[] = []

  async function find(wanted: WantedPage) {
    const page = await list(wanted)
    found.push(...page.ArrayData.filter(({ ID }) => missing.delete(String(ID))))
    return page
  }

  let pagesLeft = FEW
  for (let PageNum = 1, seen = 0; pagesLeft > 0 && missing.size > pagesLeft; PageNum++) {
    const { ArrayData, TotalCount } = await find({ PageNum, PageSize: 100, Keyword: '' })
    seen += ArrayData.length
    pagesLeft = ArrayData.length ? Math.ceil((TotalCount - seen) / ArrayData.length) : 0
  }
  if (pagesLeft > 0)
    await Promise.all(
      [...missing.values()].map(({ name }) => find({ PageNum: 1, PageSize: 50, Keyword: name })),
    )
  return read && !queryRead ? Promise.all(found.map((ware) => read(ware))) : found
}
