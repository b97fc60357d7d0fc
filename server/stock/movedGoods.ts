import { CodeState } from '../../src/records/trace'
import type { MemberContext } from '../handlers'
import { allContentsOf, ledger } from '../scans/ledger'
import { isOwn } from '../storedRecords'
import type { World } from '../world'
import { type Share, type StockLine, stockWhere, total } from './index'

const unitsOf = (shares: Share[]) => total(shares.map(({ count }) => count))

/** Returns the quantity of a stock line that isn't covered by codes. */
function uncoded(world: World, { ID, SurplusCount }: StockLine): number {
  const held = ledger(world)
  const isThere = (code: string) =>
    held[code]?.StorageID === ID && held[code].Status === CodeState.collected
  const packages = Object.keys(held).filter((code) => isThere(code) && !isThere(held[code].PCode))
  return total([SurplusCount, -unitsOf(allContentsOf(world, packages).shares)])
}

/**
 * Reassigns scanned packages whose stock line has nothing left, as forms move goods without their codes. They
 * then belong to uncoded stock of the same batch in the organisation.
 */
export function reassignMovedCodes(context: MemberContext, codes: string[]) {
  const { world } = context
  const taken = new Map<StockLine, number>()
  for (const code of codes) {
    if (ledger(world)[code]?.Status !== CodeState.collected) continue
    const load = allContentsOf(world, [code])
    const [{ line }] = load.shares
    const units = unitsOf(load.shares)
    const all = total([taken.get(line) ?? 0, units])
    if (isOwn(line.StoreID, context) && all <= line.SurplusCount) {
      taken.set(line, all)
      continue
    }
    const there = stockWhere(world, { ItemID: line.ItemID }).find(
      (other) =>
        other !== line &&
        other.BillNo === line.BillNo &&
        isOwn(other.StoreID, context) &&
        uncoded(world, other) >= units,
    )
    if (there) for (const one of load.codes) ledger(world)[one].StorageID = there.ID
  }
}
