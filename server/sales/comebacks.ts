import { badCode } from '../checkedCodes'
import { now } from '../clock'
import { ledger, lineOf, loadOf, noteReturn, returnCodes } from '../ledger'
import { type Cause, groups, inWarehouse, type StockLine, takeIn, takeOut, total } from '../stock'
import type { World } from '../world'
import type { SaleBack, SaleBill, SaleOut } from './saleBill'
import { saleBill } from './saleBills'
import { type Parcel, parcelsOf } from './scannedSales'

/** What of a batch is still with the customer, in smallest units. */
export const heldOf = ({ count, back }: SaleOut) => total([count, ...back.map((one) => -one.count)])

/** What has come back of a line, in smallest units. */
export const returnedOf = (outs: SaleOut[]) =>
  total(outs.flatMap(({ back }) => back.map(({ count }) => count)))

const hasLeft = (StorageID: number) => (out: SaleOut) => out.StorageID === StorageID

/**
 * Notes on a sale what has come back of it: of the batch in which it is now, or else of the others.
 * What the office takes back is in stock, and still misses its codes.
 */
export function noteBack(
  world: World,
  sale: string,
  { ProductPackageID, shares }: Parcel,
  { BillNo }: Cause,
  by: 'office' | 'scan',
) {
  const { lines } = saleBill(world, sale)
  for (const { line, count } of shares) {
    const ofPackage = lines
      .filter((sold) => sold.ProductPackageID === ProductPackageID)
      .flatMap((sold) => sold.outs)
    const ofBatch = lines.flatMap((sold) => sold.outs).filter(hasLeft(line.ID))
    const codes = by === 'office' && { StorageID: line.ID }
    let rest = count
    for (const out of new Set([...ofPackage.filter(hasLeft(line.ID)), ...ofPackage, ...ofBatch])) {
      const part = Math.min(rest, heldOf(out))
      if (part > 0)
        out.back.push({
          BillNo,
          count: part,
          time: now(),
          ...(codes && { ...codes, uncoded: part }),
        })
      rest = total([rest, -part])
    }
  }
}

/** What the office has taken back, of the goods that a package was sold with. */
const takenByOffice = ({ lines }: SaleBill, StorageID: number): SaleBack[] =>
  lines
    .filter(({ outs }) => outs.some(hasLeft(StorageID)))
    .flatMap(({ outs }) => outs.flatMap(({ back }) => back.filter(({ uncoded }) => uncoded)))

/** A part of what a package holds: it is in stock already. */
interface KnownPart {
  code: string
  back: SaleBack
  /** Where the office has put it, and the line of its own batch that it had left. */
  line: StockLine
  own: StockLine
  count: number
}

/** Packages whose goods the office has taken back, unless more of their sale is awaited. */
function knownParts(world: World, codes: string[], awaited = ''): KnownPart[] {
  const used = new Map<SaleBack, number>()
  return codes.flatMap((code) => {
    const { BillNo, StorageID } = ledger(world)[code]
    const backs = BillNo === awaited ? [] : takenByOffice(saleBill(world, BillNo), StorageID)
    if (!backs.length) return []
    const own = lineOf(world, { StorageID })
    let rest = total(loadOf(world, [code]).shares.map(({ count }) => count))
    const parts = backs.flatMap((back): KnownPart | [] => {
      const count = Math.min(rest, total([back.uncoded ?? 0, -(used.get(back) ?? 0)]))
      rest = total([rest, -count])
      const line = lineOf(world, { StorageID: back.StorageID ?? StorageID })
      return count > 0 ? { code, back, line, own, count } : []
    })
    if (rest > 0) return []
    for (const { back, count } of parts) used.set(back, total([used.get(back) ?? 0, count]))
    return parts
  })
}

/** Those packages whose goods aren't in stock yet. */
export function stillOut(world: World, codes: string[], awaited?: string): string[] {
  const known = new Set(knownParts(world, codes, awaited).map(({ code }) => code))
  return codes.filter((code) => !known.has(code))
}

/** Goods that are in stock without their codes get them, and lie with their own batch from then on. */
function giveCodes(world: World, parts: KnownPart[], WarehouseID: number, cause: Cause) {
  const moves = parts.flatMap(({ line, own, count }) => {
    const [to] = inWarehouse(world, [{ line: own, count }], WarehouseID)
    return to.line === line ? [] : { from: { line, count }, to }
  })
  takeOut(
    world,
    moves.map(({ from }) => from),
    { ...cause, Desc: '退货补码出库' },
  )
  takeIn(
    world,
    moves.map(({ to }) => to),
    { ...cause, Desc: '退货补码入库' },
  )
  const codes = new Set(parts.map(({ code }) => code))
  noteReturn(world, loadOf(world, codes), WarehouseID, cause)
  for (const { back, count } of parts) back.uncoded = total([back.uncoded ?? 0, -count])
}

/** Lets the codes of goods that the office has taken back be sold again, each where its goods lie. */
export function freeCodes(world: World, codes: string[], cause: Cause) {
  const parts = knownParts(world, codes).filter(({ line }) => !line.isKept)
  for (const same of groups(parts, ({ line }) => line.WarehouseID))
    giveCodes(world, same, same[0].line.WarehouseID, cause)
}

/** Packages of one sale that have come back, and the stock that has them now. */
export interface Returned extends Parcel {
  SaleBillNo: string
}

/**
 * Puts packages that were sold into a warehouse, notes it on the bills that had sold them, and says what
 * has come. What the office has taken back before enters no second time, unless more of that sale is
 * awaited.
 */
export function takeBackCodes(
  world: World,
  all: string[],
  WarehouseID: number,
  cause: Cause,
  awaited?: string,
): Returned[] {
  const known = knownParts(world, all, awaited)
  const kept = known.find(({ line }) => line.isKept)
  if (kept) throw badCode(kept.code, `的产品已登记到批次 ${kept.line.BatchNo}，不再销售`)
  const codes = all.filter((code) => !known.some((part) => part.code === code))
  // Without new goods there is no new bill.
  const BillNo = codes.length ? cause.BillNo : known[0].back.BillNo
  if (known.length) giveCodes(world, known, WarehouseID, { ...cause, BillNo })
  const parcels = groups(codes, (code) => ledger(world)[code].BillNo).flatMap((same) => {
    const SaleBillNo = ledger(world)[same[0]].BillNo
    return parcelsOf(world, same).map((parcel) => ({ ...parcel, SaleBillNo }))
  })
  for (const parcel of parcels) noteBack(world, parcel.SaleBillNo, parcel, cause, 'scan')
  returnCodes(world, codes, WarehouseID, cause)
  return parcels.map((parcel) => ({
    ...parcel,
    shares: inWarehouse(world, parcel.shares, WarehouseID),
  }))
}
