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
  TaskID: string
}

/** Every code that was ever collected, for all areas. */
export const ledger = worldState<Record<string, LedgerEntry>>('ledger', () => ({}))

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
