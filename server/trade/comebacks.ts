import { CodeState } from '../../src/records/trace'
import { now } from '../clock'
import { ledger, loadOf, noteCodes, returnCodes } from '../ledger'
import { type Cause, groups, type Share, total } from '../stock'
import type { World } from '../world'
import { type SaleOut, saleBill } from './saleBills'

/** What of a batch is still with the customer, in smallest units. */
export const heldOf = ({ count, back }: SaleOut) => total([count, ...back.map((one) => -one.count)])

/** What has come back of a line, in smallest units. */
export const returnedOf = (outs: SaleOut[]) =>
  total(outs.flatMap(({ back }) => back.map(({ count }) => count)))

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

/** Goods that the office has taken back lie in their batch: they enter once, and only get their code again. */
function isBackAlready(world: World, code: string, cause: Cause) {
  const sale = saleBill(world, ledger(world)[code].BillNo)
  const { codes, shares } = loadOf(world, [code])
  const pairs = shares.flatMap(({ line, count }) =>
    sale.lines
      .flatMap(({ outs }) => outs)
      .filter((out) => out.StorageID === line.ID && (out.uncoded ?? 0) >= count)
      .slice(0, 1)
      .map((out) => ({ out, count })),
  )
  if (pairs.length < shares.length) return false
  for (const { out, count } of pairs) out.uncoded = total([out.uncoded ?? 0, -count])
  noteCodes(world, codes, cause, CodeState.collected)
  return true
}

/** Puts packages that were sold into a warehouse, and notes it on the bills that had sold them. */
export function takeBackCodes(world: World, all: string[], WarehouseID: number, cause: Cause) {
  const codes = all.filter((code) => !isBackAlready(world, code, cause))
  for (const same of groups(codes, (code) => ledger(world)[code].BillNo))
    noteBack(world, ledger(world)[same[0]].BillNo, loadOf(world, same).shares, cause)
  returnCodes(world, codes, WarehouseID, cause)
}
