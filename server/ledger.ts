import dayjs from 'dayjs'
import { CodeState } from '../src/records/trace'
import { openingGoods } from './company/goods'
import { Refusal } from './handlers'
import { type World, worldState } from './world'

/** What is known of a collected code. */
export interface LedgerEntry {
  ProductNum: number
  Level: number
  /** The code of the package that holds it, or empty. */
  PCode: string
  /** Its pallet, or empty. */
  Stack: string
  BatchNo: string
  /** The task that brought it; empty for what was in stock before. */
  TaskID: string
  Warehouse: string
  /** In stock, or one of `CodeState`. */
  Status: number
  /** The bill that last moved it. */
  BillNo: string
  /** Of the last change. */
  Time: string
}

export const IN_STOCK = 1

/** Every code that was ever collected, for all areas. */
export const ledger = worldState<Record<string, LedgerEntry>>('ledger', (world) =>
  Object.fromEntries(openingGoods(world)),
)

/**
 * Takes over all the codes or, when another task has brought one of them, none. A task whose answer
 * was lost may come again.
 */
export function enterCodes(world: World, codes: [code: string, entry: LedgerEntry][]) {
  const held = ledger(world)
  const entered = Object.fromEntries(codes)
  const known = codes.find(
    ([code, entry]) =>
      entered[code] !== entry || (held[code] && held[code].TaskID !== entry.TaskID),
  )
  if (known) throw new Refusal(-1, `数码 ${known[0]} 已入库，不能重复提交`)
  Object.assign(held, entered)
}

export const contentsOf = (world: World, code: string): string[] =>
  Object.entries(ledger(world)).flatMap(([other, { PCode }]) => (PCode === code ? other : []))

/** Sells packages with all that is in them. */
export function sellCodes(world: World, codes: string[], BillNo: string) {
  for (const code of codes) {
    Object.assign(ledger(world)[code], { Status: CodeState.sold, BillNo, Time: now() })
    sellCodes(world, contentsOf(world, code), BillNo)
  }
}

export const now = () => dayjs().format('YYYY-MM-DD HH:mm:ss')
