import { CodeState } from '../../src/records/trace'
import { now } from '../clock'
import { Refusal, type Signed } from '../handlers'
import { badCode, goneAs, knownCode, refuseNested, refuseOthersGoods } from '../scans/checkedCodes'
import { lineOf, loadOf, noteCodes, PICKED, settleCodes } from '../scans/ledger'
import type { World } from '../world'
import { breakage, check, type Line, pickFreely, transfer } from './bills'
import { groups, type Share, total } from './index'
import { followGoods } from './movedGoods'
import { whyUnusable } from './usable'
import { batchText, goods } from './wares'

/** Returns the entry of a code in own stock. Throws if it isn't there, naming the code. */
export function stockedCode(visit: Signed, code: string) {
  const { world } = visit
  const entry = knownCode(world, code)
  if (entry.Status !== CodeState.collected) throw badCode(code, goneAs(entry))
  refuseOthersGoods(visit, code, entry)
  return entry
}

/** Returns bill lines for exactly what scanned packages contain, from where they are stored. */
function scannedLines(visit: Signed, packages: string[]): Line[] {
  const { world } = visit
  const scanned = new Set(packages)
  followGoods(visit, packages)
  for (const code of scanned) stockedCode(visit, code)
  refuseNested(world, scanned)
  return linesOf(world, loadOf(world, scanned).shares)
}

/** Returns bill lines for exactly these parts of stock, one per item. */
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

/** Takes scanned packages out of stock, with everything in them. */
function takeCodes<Taken extends { BillNo: string }>(
  visit: Signed,
  packages: string[],
  Status: number,
  book: (lines: Line[]) => Taken,
) {
  const { world } = visit
  const lines = scannedLines(visit, packages)
  const { codes } = loadOf(world, packages)
  const bill = book(lines)
  noteCodes(world, codes, bill, Status)
  return bill
}

/** Writes off scanned packages with a bill of their own. */
export const breakCodes = (visit: Signed, packages: string[], Remark = '') =>
  takeCodes(visit, packages, CodeState.broken, (lines) =>
    breakage(visit, goods, { ...scannedNow(), Breakager: '', Remark }, lines),
  )

/** Picks scanned packages for use without a plan. */
export function pickCodes(visit: Signed, packages: string[], Remark: string) {
  followGoods(visit, packages)
  for (const code of packages) {
    const reason = whyUnusable(visit.world, lineOf(visit.world, stockedCode(visit, code)))
    if (reason) throw badCode(code, reason)
  }
  return takeCodes(visit, packages, PICKED, (lines) => {
    const picked = { PickingTime: now(), Pickinger: '' }
    pickFreely(
      visit,
      goods,
      lines.map((line) => ({ ...line, Remark, picked })),
    )
    return { BillNo: '' }
  })
}

/** Sets the stock of every batch with scanned packages to the scanned quantity. */
export function countCodes(visit: Signed, packages: string[]) {
  for (const code of packages) stockedCode(visit, code)
  const counted = loadOf(visit.world, packages).shares.map(({ line, count }) => ({
    ItemID: line.ItemID,
    count,
    allotted: [],
    Remark: '',
    lines: [line],
  }))
  return check(visit, goods, { ...scannedNow(), Checker: '' }, counted)
}

/** Moves scanned packages to a warehouse, with one bill for each warehouse that they leave. */
export function moveCodes(
  visit: Signed,
  packages: string[],
  InWarehouseID: number,
  Remark: string,
) {
  const { world } = visit
  const placeOf = (code: string) => lineOf(world, stockedCode(visit, code)).WarehouseID
  const there = packages.find((code) => placeOf(code) === InWarehouseID)
  if (there) throw badCode(there, '已在调入库房中')
  scannedLines(visit, packages)
  for (const same of groups(packages, placeOf)) {
    const load = loadOf(world, same)
    const head = { ...scannedNow(), Transfer: '', Remark, InWarehouseID }
    const from = { OutWarehouseID: placeOf(same[0]) }
    const bill = transfer(visit, goods, { ...head, ...from }, scannedLines(visit, same))
    settleCodes(world, load, InWarehouseID, bill)
  }
}

export const scannedNow = () => ({ BillTime: now(), DeductionModel: 'CreateTime' }) as const
