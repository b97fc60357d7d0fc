import { now } from '../clock'
import { ledger, loadOf, returnCodes } from '../ledger'
import { type Cause, groups, type Share, total } from '../stock'
import type { World } from '../world'
import { type SaleOut, saleBill } from './saleBills'

/** What of a batch is still with the customer, in smallest units. */
export const heldOf = ({ count, back }: SaleOut) => total([count, ...back.map((one) => -one.count)])

/** Notes on a sale what has come back of it, batch by batch. */
export function noteBack(world: World, sale: string, shares: Share[], { BillNo }: Cause) {
  const outs = saleBill(world, sale).lines.flatMap((line) => line.outs)
  for (const { line, count } of shares) {
    let rest = count
    for (const out of outs.filter(({ StorageID }) => StorageID === line.ID)) {
      const part = Math.min(rest, heldOf(out))
      if (part > 0) out.back.push({ BillNo, count: part, time: now() })
      rest = total([rest, -part])
    }
  }
}

/** Puts packages that were sold into a warehouse, and notes it on the bills that had sold them. */
export function takeBackCodes(world: World, codes: string[], WarehouseID: number, cause: Cause) {
  for (const same of groups(codes, (code) => ledger(world)[code].BillNo))
    noteBack(world, ledger(world)[same[0]].BillNo, loadOf(world, same).shares, cause)
  returnCodes(world, codes, WarehouseID, cause)
}
