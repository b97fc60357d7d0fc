import { CodeState } from '../../src/records/trace'
import { badCode, knownCode, refuseNested } from '../checkedCodes'
import { now } from '../clock'
import type { Signed } from '../handlers'
import { loadOf, noteCodes } from '../ledger'
import type { World } from '../world'
import { breakage, type Line } from './bills'
import { groups, total } from './index'
import { goods } from './wares'

/** What lies in stock under a code; a refusal names the code. */
export function stockedCode(world: World, code: string) {
  const entry = knownCode(world, code)
  if (entry.Status === CodeState.collected) return entry
  throw badCode(code, entry.Status === CodeState.sold ? '已销售' : '已报损')
}

/** The lines of a bill that moves scanned packages: exactly what is in them, from where it lies. */
export function scannedLines(world: World, packages: string[]): Line[] {
  const scanned = new Set(packages)
  for (const code of scanned) stockedCode(world, code)
  refuseNested(world, scanned)
  const { shares } = loadOf(world, scanned)
  return groups(shares, ({ line }) => line.ItemID).map((parts) => ({
    ItemID: parts[0].line.ItemID,
    count: total(parts.map(({ count }) => count)),
    allotted: parts.map(({ line, count }) => ({ ID: line.ID, count })),
    Remark: '',
  }))
}

/** Writes off scanned packages with all that is in them, by a bill of their own. */
export function breakCodes(visit: Signed, packages: string[]) {
  const { world } = visit
  const lines = scannedLines(world, packages)
  const { codes } = loadOf(world, packages)
  const head = { BillTime: now(), DeductionModel: 'Config', Breakager: '' } as const
  const bill = breakage(visit, goods, head, lines)
  noteCodes(world, codes, bill, CodeState.broken)
  return bill
}
