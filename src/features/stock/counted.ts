import type { WantedPage } from '@/components/chooser/choosing'
import type { Fact } from '@/components/Facts.vue'
import type { Page } from '@/records/operations'
import { $c, difference, sumOf } from '@/utils/amounts/exact'
import { fieldText, inUnits } from '@/utils/amounts/quantity'
import { findRow } from '@/utils/servers/pages'
import { askShares, type Batch, type Movement } from './allocation'
import { type BillTexts, billTexts } from './billTexts'
import {
  type BillPurpose,
  type CountedLine,
  movementOf,
  stockTaken,
  validShares,
} from './stockLines'
import type { Ware } from './wares'

type Query<Row> = (wanted: WantedPage) => Promise<Page<Ware<Row>>>

/** Defines a list of counted stock, for `CountedList` to show. */
export interface StockListKind<Row> {
  purpose: BillPurpose
  /** Texts that differ from `billTexts`. */
  texts?: Partial<BillTexts>
  /** Whether enough is known to choose a new line. */
  mayAdd?: () => boolean
  /** Lists what can be added. */
  query: Query<Row>
  /** What to do if nothing is listed. */
  emptyHint?: string
  /** Returns why a listed ware can't be added, or false. */
  refuse?: (ware: Ware<Row>) => string | false
  /** Completes the data of a chosen ware. */
  read?: (ware: Ware<Row>) => Promise<Ware<Row>>
  /** Lists the present stock, if `query` doesn't. */
  queryStock?: Query<Row>
  /** Lists the stock that belongs into the `row` of a ware, if that describes another warehouse. */
  queryRows?: Query<Row>
  /** Facts shown in a line. */
  facts: (ware: Ware<Row>) => Record<string, Fact>
  /** Whether a quantity needs batches. `taken` is negative if stock comes in. */
  needsBatches?: (taken: number, ware: Ware<Row>, isByHand: boolean) => boolean
  batches: (ware: Ware<Row>, movement: Movement) => Promise<Batch[]>
  /** For transfers: the warehouse that the wares leave. */
  OutWarehouseName?: () => string
}

export const textsOf = <Row>({ purpose, texts }: StockListKind<Row>): BillTexts => ({
  ...billTexts(purpose),
  ...texts,
})

/** Whether a line takes stock from batches or adds some to them. */
export function changesBatches<Row>(
  { purpose, needsBatches = () => true }: StockListKind<Row>,
  line: CountedLine<Row>,
  isByHand = false,
) {
  const taken = stockTaken(purpose, line)
  return taken !== 0 && needsBatches(taken, line.ware, isByHand)
}

/** Returns the first line for which the user still has to choose batches. */
export const lineWithoutBatches = <Row>(kind: StockListKind<Row>, lines: CountedLine<Row>[]) =>
  lines.find((line) => changesBatches(kind, line, true) && !validShares(kind.purpose, line))

/** Lets the user choose the batches of a line. */
export async function askBatches<Row>(kind: StockListKind<Row>, line: CountedLine<Row>) {
  const { purpose, OutWarehouseName, batches } = kind
  const { ware, count = 0 } = line
  const taken = stockTaken(purpose, line)
  const wanted = Math.abs(taken)
  const movement = movementOf(purpose, line)
  const { units = 0, shares: earlier } = line.batchChoice ?? {}
  const countFor = (given: number) =>
    purpose === '盘点' ? $c(ware.stock).subtract(given).value : given
  const looksLikeCount = (other: number) =>
    inUnits(fieldText(count, ware.measure), ware.measure, other) === other
  const shares = await askShares({
    name: ware.name,
    movement,
    wanted,
    isEnough: (units) => taken > 0 && !Number.isInteger(count) && looksLikeCount(countFor(units)),
    measure: ware.measure,
    OutWarehouseName: OutWarehouseName?.(),
    // Begin with the batches for an earlier quantity, so that the user only has to correct them. If a stock check
    // now finds too much instead of too little, other batches are concerned.
    preset: units * taken > 0 ? earlier : undefined,
    load: () => batches(ware, movement),
  })
  if (!shares) return
  const given = sumOf(shares.map((share) => share.units)).value
  // A check that has found 4 boxes of 6⅔ stays at 4, not 3.9999999999999996.
  if (difference(wanted, given) !== 0) line.count = countFor(given)
  // The recorded stock may have changed meanwhile. Then the batches must be chosen again.
  line.batchChoice = { units: stockTaken(purpose, { ...line, ware }), shares }
}

/** Up to this many wares are looked up by name at once, which is faster than loading a long list page by page. */
const FEW = 20

/** Finds wares in a list. Returns their stock by id. */
async function stockIn<Row>(query: Query<Row>, wares: Ware<Row>[]) {
  const found = new Map<string, number>()

  function search(Keyword: string, wanted: Ware<Row>[]) {
    const missing = new Set(wanted.map(({ ID }) => String(ID)))
    return findRow(
      (page) => query({ ...page, Keyword }),
      ({ ID, stock }) => {
        if (missing.delete(String(ID))) found.set(String(ID), stock)
        return missing.size === 0
      },
    )
  }
  await Promise.all(
    wares.length > FEW ? [search('', wares)] : wares.map((ware) => search(ware.name, [ware])),
  )
  return found
}

/** Returns wares with their present stock. All else stays as it was chosen, as bills send it back. */
export async function withStock<Row>(
  {
    query,
    queryStock = query,
    queryRows,
  }: Pick<StockListKind<Row>, 'query' | 'queryStock' | 'queryRows'>,
  wares: Ware<Row>[],
): Promise<Ware<Row>[]> {
  const [stocks, rows] = await Promise.all(
    [queryStock, queryRows].map((list) => list && stockIn(list, wares)),
  )
  return wares.map((ware) => {
    const stock = stocks?.get(String(ware.ID)) ?? ware.stock
    const SurplusCount = rows ? rows.get(String(ware.ID)) : stock
    if (SurplusCount === undefined) return { ...ware, stock }
    const targetStock = ware.targetStock === undefined ? undefined : SurplusCount
    return { ...ware, stock, targetStock, row: { ...ware.row, SurplusCount } }
  })
}
