import { CodeState } from '../../src/records/trace'
import type { Signed } from '../handlers'
import { isOwn } from '../kept'
import { ledger, loadOf } from '../scans/ledger'
import type { World } from '../world'
import { type Share, type StockLine, stockAt, total } from './index'

const unitsOf = (shares: Share[]) => total(shares.map(({ count }) => count))

/** Returns the quantity of a stock entry that isn't covered by codes. */
function uncoded(world: World, { ID, SurplusCount }: StockLine): number {
  const held = ledger(world)
  const isThere = (code: string) =>
    held[code]?.StorageID === ID && held[code].Status === CodeState.collected
  const packages = Object.keys(held).filter((code) => isThere(code) && !isThere(held[code].PCode))
  return total([SurplusCount, -unitsOf(loadOf(world, packages).shares)])
}

/**
 * Reassigns scanned packages whose stock entry has nothing left, as forms move goods without their codes.
 * They then belong to uncoded stock of the same batch in the organisation.
 */
export function followGoods(visit: Signed, codes: string[]) {
  const { world } = visit
  const taken = new Map<StockLine, number>()
  for (const code of codes) {
    if (ledger(world)[code]?.Status !== CodeState.collected) continue
    const load = loadOf(world, [code])
    const [{ line }] = load.shares
    const units = unitsOf(load.shares)
    const all = total([taken.get(line) ?? 0, units])
    if (isOwn(line.StoreID, visit) && all <= line.SurplusCount) {
      taken.set(line, all)
      continue
    }
    const there = stockAt(world, { ItemID: line.ItemID }).find(
      (other) =>
        other !== line &&
        other.BillNo === line.BillNo &&
        isOwn(other.StoreID, visit) &&
        uncoded(world, other) >= units,
    )
    if (there) for (const one of load.codes) ledger(world)[one].StorageID = there.ID
  }
}
