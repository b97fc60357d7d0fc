import { CodeState } from '../../src/records/trace'
import { badCode, knownCode, refuseNested } from '../checkedCodes'
import { now } from '../clock'
import { Refusal, type Signed } from '../handlers'
import { lineOf, loadOf, noteCodes, settleCodes } from '../ledger'
import type { World } from '../world'
import { breakage, check, type Line, pickFreely, transfer } from './bills'
import { groups, type Share, total } from './index'
import { batchText, goods } from './wares'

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
  return linesOf(world, loadOf(world, scanned).shares)
}

/** The lines of a bill that moves just these parts of stock, one for each item. */
export function linesOf(world: World, shares: Share[]): Line[] {
  const short = shares.find(({ line, count }) => count > line.SurplusCount)
  if (short) throw new Refusal(-1, `${batchText(world, short.line)} 库存不足`)
  return groups(shares, ({ line }) => line.ItemID).map((parts) => ({
    ItemID: parts[0].line.ItemID,
    count: total(parts.map(({ count }) => count)),
    allotted: parts.map(({ line, count }) => ({ ID: line.ID, count })),
    Remark: '',
  }))
}

/** Takes scanned packages out of stock with all that is in them. */
function takeCodes<Taken extends { BillNo: string }>(
  { world }: Signed,
  packages: string[],
  book: (lines: Line[]) => Taken,
) {
  const lines = scannedLines(world, packages)
  const { codes } = loadOf(world, packages)
  const bill = book(lines)
  noteCodes(world, codes, bill, CodeState.broken)
  return bill
}

/** Writes off scanned packages by a bill of their own. */
export const breakCodes = (visit: Signed, packages: string[], Remark = '') =>
  takeCodes(visit, packages, (lines) =>
    breakage(visit, goods, { ...scannedNow(), Breakager: '', Remark }, lines),
  )

/** Takes scanned packages for use without a plan. */
export const pickCodes = (visit: Signed, packages: string[], Remark: string) =>
  takeCodes(visit, packages, (lines) => {
    const picked = { PickingTime: now(), Pickinger: '' }
    pickFreely(
      visit,
      goods,
      lines.map((line) => ({ ...line, Remark, picked })),
    )
    return { BillNo: '' }
  })

/** Sets every batch of which something was scanned to just that. */
export function countCodes(visit: Signed, packages: string[]) {
  for (const code of packages) stockedCode(visit.world, code)
  const counted = loadOf(visit.world, packages).shares.map(({ line, count }) => ({
    ItemID: line.ItemID,
    count,
    allotted: [],
    Remark: '',
    lines: [line],
  }))
  return check(visit, goods, { ...scannedNow(), Checker: '' }, counted)
}

/** Moves scanned packages into a warehouse, by a bill for each one that they leave. */
export function moveCodes(
  visit: Signed,
  packages: string[],
  InWarehouseID: number,
  Remark: string,
) {
  const { world } = visit
  const placeOf = (code: string) => lineOf(world, stockedCode(world, code)).WarehouseID
  const there = packages.find((code) => placeOf(code) === InWarehouseID)
  if (there) throw badCode(there, '已在调入库房中')
  scannedLines(world, packages)
  for (const same of groups(packages, placeOf)) {
    const load = loadOf(world, same)
    const head = { ...scannedNow(), Transfer: '', Remark, InWarehouseID }
    const from = { OutWarehouseID: placeOf(same[0]) }
    const bill = transfer(visit, goods, { ...head, ...from }, scannedLines(world, same))
    settleCodes(world, load, InWarehouseID, bill)
  }
}

export const scannedNow = () => ({ BillTime: now(), DeductionModel: 'CreateTime' }) as const
