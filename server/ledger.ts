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
  /** One of `CodeState`. */
  Status: number
  /** The bill that last moved it. */
  BillNo: string
  /** Of the last change. */
  Time: string
}

/** Every code that was ever collected, for all areas. */
export const ledger = worldState<Record<string, LedgerEntry>>('ledger', (world) =>
  Object.fromEntries(openingGoods(world)),
)

/**
 * Takes over all the codes or, when another task has brought one of them, none. A task whose answer
 * was lost may come again, until its goods move on.
 */
export function enterCodes(world: World, codes: [code: string, entry: LedgerEntry][]) {
  const held = ledger(world)
  const entered = Object.fromEntries(codes)
  const isTaken = ({ TaskID, Status }: LedgerEntry, entry: LedgerEntry) =>
    TaskID !== entry.TaskID || Status !== entry.Status
  const known = codes.find(
    ([code, entry]) => entered[code] !== entry || (held[code] && isTaken(held[code], entry)),
  )
  if (known) throw new Refusal(-1, `数码 ${known[0]} 已入库，不能重复提交`)
  Object.assign(held, entered)
}

export const contentsOf = (world: World, code: string): string[] =>
  Object.entries(ledger(world)).flatMap(([other, { PCode }]) => (PCode === code ? other : []))

/** Whether a code is one of the packages or lies in one of them. */
export function isWithin(world: World, code: string, packages: Set<string>): boolean {
  const entry = ledger(world)[code]
  return packages.has(code) || (!!entry && isWithin(world, entry.PCode, packages))
}

/** Sells packages with all that is still in them. */
export function sellCodes(world: World, codes: string[], BillNo: string) {
  const packages = new Set(codes)
  const sale = { Status: CodeState.sold, BillNo, Time: now() }
  for (const [code, entry] of Object.entries(ledger(world))) {
    if (entry.Status === CodeState.collected && isWithin(world, code, packages))
      Object.assign(entry, sale)
  }
}

export const now = () => dayjs().format('YYYY-MM-DD HH:mm:ss')
