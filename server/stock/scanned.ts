import { CodeState } from '../../src/records/trace'
import { now } from '../clock'
import { type MemberContext, Refusal } from '../handlers'
import { stillOut } from '../sales/returnedGoods'
import {
  badCode,
  knownCode,
  refuseNested,
  refuseOthersGoods,
  whyNotInStock,
} from '../scans/checkedCodes'
import { allContentsOf, assignToWarehouse, noteCodes, PICKED, stockLineOf } from '../scans/ledger'
import type { World } from '../world'
import { bookBreakage, bookCheck, bookTransfer, type Line, pickFreely } from './bills'
import { groupBy, type Share, total } from './index'
import { batchText, goods } from './items'
import { reassignMovedCodes } from './movedGoods'
import { whyUnusable } from './usable'

/** Returns the entry of a code in own stock. Throws if it isn't there, naming the code. */
export function stockedCode(context: MemberContext, code: string) {
  const { world } = context
  const entry = knownCode(world, code)
  if (entry.Status === CodeState.sold && !stillOut(world, [code]).length)
    throw badCode(code, '已登记退货，请先在【退货采集】中扫码')
  if (entry.Status !== CodeState.collected) throw badCode(code, whyNotInStock(entry))
  refuseOthersGoods(context, code, entry)
  return entry
}

/** Returns bill lines for exactly what scanned packages contain, from where they are stored. */
function scannedLines(context: MemberContext, packages: string[]): Line[] {
  const { world } = context
  const scanned = new Set(packages)
  reassignMovedCodes(context, packages)
  for (const code of scanned) stockedCode(context, code)
  refuseNested(world, scanned)
  return billLinesFor(world, allContentsOf(world, scanned).shares)
}

/** Returns bill lines for exactly these parts of stock, one per item. */
export function billLinesFor(world: World, shares: Share[]): Line[] {
  const short = shares.find(({ line, count }) => count > line.SurplusCount)
  if (short) throw new Refusal(-1, `${batchText(world, short.line)} 库存不足`)
  return groupBy(shares, ({ line }) => line.ItemID).map((parts) => ({
    ItemID: parts[0].line.ItemID,
    count: total(parts.map(({ count }) => count)),
    allotted: parts.map(({ line, count }) => ({ ID: line.ID, count })),
    Remark: '',
  }))
}

/** Takes scanned packages out of stock, with everything in them. */
function takeCodes<Taken extends { BillNo: string }>(
  context: MemberContext,
  packages: string[],
  Status: number,
  book: (lines: Line[]) => Taken,
) {
  const { world } = context
  const lines = scannedLines(context, packages)
  const { codes } = allContentsOf(world, packages)
  const bill = book(lines)
  noteCodes(world, codes, bill, Status)
  return bill
}

/** Writes off scanned packages with a bill of their own. */
export const writeOffCodes = (context: MemberContext, packages: string[], Remark = '') =>
  takeCodes(context, packages, CodeState.broken, (lines) =>
    bookBreakage(context, goods, { ...scanBillHead(), Breakager: '', Remark }, lines),
  )

/** Picks scanned packages for use without a plan. */
export function pickCodes(context: MemberContext, packages: string[], Remark: string) {
  reassignMovedCodes(context, packages)
  for (const code of packages) {
    const reason = whyUnusable(
      context.world,
      stockLineOf(context.world, stockedCode(context, code)),
    )
    if (reason) throw badCode(code, reason)
  }
  return takeCodes(context, packages, PICKED, (lines) => {
    const picked = { PickingTime: now(), Pickinger: '' }
    pickFreely(
      context,
      goods,
      lines.map((line) => ({ ...line, Remark, picked })),
    )
    return { BillNo: '' }
  })
}

/** Sets the stock of every batch with scanned packages to the scanned quantity. */
export function countCodes(context: MemberContext, packages: string[]) {
  for (const code of packages) stockedCode(context, code)
  const counted = allContentsOf(context.world, packages).shares.map(({ line, count }) => ({
    ItemID: line.ItemID,
    count,
    allotted: [],
    Remark: '',
    lines: [line],
  }))
  return bookCheck(context, goods, { ...scanBillHead(), Checker: '' }, counted)
}

/** Moves scanned packages to a warehouse, with one bill for each warehouse that they leave. */
export function moveCodes(
  context: MemberContext,
  packages: string[],
  InWarehouseID: number,
  Remark: string,
) {
  const { world } = context
  const placeOf = (code: string) => stockLineOf(world, stockedCode(context, code)).WarehouseID
  const there = packages.find((code) => placeOf(code) === InWarehouseID)
  if (there) throw badCode(there, '已在调入库房中')
  scannedLines(context, packages)
  for (const same of groupBy(packages, placeOf)) {
    const load = allContentsOf(world, same)
    const head = { ...scanBillHead(), Transfer: '', Remark, InWarehouseID }
    const from = { OutWarehouseID: placeOf(same[0]) }
    const bill = bookTransfer(context, goods, { ...head, ...from }, scannedLines(context, same))
    assignToWarehouse(world, load, InWarehouseID, bill)
  }
}

export const scanBillHead = () => ({ BillTime: now(), DeductionModel: 'CreateTime' }) as const
