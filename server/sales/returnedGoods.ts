import { $c, sumOf } from '../../src/utils/amounts/exact'
import { now } from '../clock'
import { cents } from '../money/settlements'
import { badCode } from '../scans/checkedCodes'
import { allContentsOf, ledger, noteReturn, returnCodes, stockLineOf } from '../scans/ledger'
import { type Cause, groupBy, inWarehouse, type StockLine, takeIn, takeOut, total } from '../stock'
import { inPackages } from '../stock/items'
import type { World } from '../world'
import type { SaleBill, SaleOut, SaleReturn } from './saleBill'
import { saleBill } from './saleBills'
import { type Parcel, parcelsOf } from './scannedSales'

/** Returns how much of a batch the customer still has, in smallest units. */
export const unreturnedCount = ({ count, returns }: SaleOut) =>
  total([count, ...returns.map((one) => -one.count)])

/** Returns how much of a line was returned, in smallest units. */
export const returnedOf = (outs: SaleOut[]) =>
  total(outs.flatMap(({ returns }) => returns.map(({ count }) => count)))

const isFrom = (StorageID: number) => (out: SaleOut) => out.StorageID === StorageID

/**
 * Records returned goods on their sale, preferably for the batch that they are now part of. Goods taken back
 * by the office are in stock, but their codes are still missing. The price, if known, tells free goods from others.
 */
export function recordReturn(
  world: World,
  sale: string,
  { ProductPackageID, shares, SingleAmount }: Parcel & { SingleAmount?: number },
  { BillNo }: Cause,
  by: 'office' | 'scan',
) {
  const { lines } = saleBill(world, sale)
  const samePackage = lines.filter((sold) => sold.ProductPackageID === ProductPackageID)
  const samePrice = samePackage.filter((sold) => sold.SingleAmount === SingleAmount)
  for (const { line, count } of shares) {
    const ofPackage = [samePrice, samePackage].flatMap((some) => {
      const outs = some.flatMap((sold) => sold.outItems)
      return [...outs.filter(isFrom(line.ID)), ...outs]
    })
    const ofBatch = lines.flatMap((sold) => sold.outItems).filter(isFrom(line.ID))
    let rest = count
    for (const out of new Set([...ofPackage, ...ofBatch])) {
      const part = Math.min(rest, unreturnedCount(out))
      if (part > 0)
        out.returns.push({
          BillNo,
          count: part,
          time: now(),
          ...(by === 'office' && { StorageID: line.ID, uncoded: part }),
        })
      rest = total([rest, -part])
    }
  }
}

/** Returns the price of everything that was returned from a sale. */
export const returnedPrice = (world: World, { lines }: SaleBill) =>
  cents(
    sumOf(
      lines.map(({ ProductPackageID, SingleAmount, outItems }) =>
        $c(inPackages(world, ProductPackageID, returnedOf(outItems))).multiply(SingleAmount),
      ),
    ),
  )

/** Returns what the office has taken back of the sale lines that a package belongs to. */
const takenByOffice = ({ lines }: SaleBill, StorageID: number): SaleReturn[] =>
  lines
    .filter(({ outItems }) => outItems.some(isFrom(StorageID)))
    .flatMap(({ outItems }) =>
      outItems.flatMap(({ returns }) => returns.filter(({ uncoded }) => uncoded)),
    )

/** A part of a package's contents that the office has already taken into stock. */
interface KnownPart {
  code: string
  back: SaleReturn
  /** The stock line chosen by the office, and the line of its own batch that the part had left. */
  line: StockLine
  own: StockLine
  count: number
}

/** Returns the contents of packages that the office has taken back, except for the sale `awaited`. */
function knownParts(world: World, codes: string[], awaited = ''): KnownPart[] {
  const used = new Map<SaleReturn, number>()
  return codes.flatMap((code) => {
    const { BillNo, StorageID } = ledger(world)[code]
    const backs = BillNo === awaited ? [] : takenByOffice(saleBill(world, BillNo), StorageID)
    if (!backs.length) return []
    const own = stockLineOf(world, { StorageID })
    let rest = total(allContentsOf(world, [code]).shares.map(({ count }) => count))
    const parts = backs.flatMap((back): KnownPart | [] => {
      const count = Math.min(rest, total([back.uncoded ?? 0, -(used.get(back) ?? 0)]))
      rest = total([rest, -count])
      const line = stockLineOf(world, { StorageID: back.StorageID ?? StorageID })
      return count > 0 ? { code, back, line, own, count } : []
    })
    if (rest > 0) return []
    for (const { back, count } of parts) used.set(back, total([used.get(back) ?? 0, count]))
    return parts
  })
}

/** Returns the codes of the packages whose goods aren't in stock yet. */
export function stillOut(world: World, codes: string[], awaited?: string): string[] {
  const known = new Set(knownParts(world, codes, awaited).map(({ code }) => code))
  return codes.filter((code) => !known.has(code))
}

/** Assigns codes to goods that are already in stock, and moves the goods to their own batch. */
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
  noteReturn(world, allContentsOf(world, codes), WarehouseID, cause)
  for (const { back, count } of parts) back.uncoded = total([back.uncoded ?? 0, -count])
}

/** Makes codes sellable again whose goods the office has taken back, in the warehouse of the goods. */
export function freeCodes(world: World, codes: string[], cause: Cause) {
  const parts = knownParts(world, codes).filter(({ line }) => !line.isKept)
  for (const same of groupBy(parts, ({ line }) => line.WarehouseID))
    giveCodes(world, same, same[0].line.WarehouseID, cause)
}

/** Returned packages of one sale, and the stock lines that hold them now. */
export interface ReturnedParcel extends Parcel {
  SaleBillNo: string
}

/**
 * Takes sold packages back into a warehouse, records that on their sales, and returns what came back. Goods
 * that the office has already taken back aren't added again, unless their sale is `awaited`.
 */
export function takeBackCodes(
  world: World,
  all: string[],
  WarehouseID: number,
  cause: Cause,
  awaited?: string,
): ReturnedParcel[] {
  const known = knownParts(world, all, awaited)
  const kept = known.find(({ line }) => line.isKept)
  if (kept) throw badCode(kept.code, `的产品已登记到批次 ${kept.line.BatchNo}，不再销售`)
  const codes = all.filter((code) => !known.some((part) => part.code === code))
  // Without new goods there is no new bill, so use that of the office.
  const BillNo = codes.length ? cause.BillNo : known[0].back.BillNo
  if (known.length) giveCodes(world, known, WarehouseID, { ...cause, BillNo })
  const parcels = groupBy(codes, (code) => ledger(world)[code].BillNo).flatMap((same) => {
    const SaleBillNo = ledger(world)[same[0]].BillNo
    return parcelsOf(world, same).map((parcel) => ({ ...parcel, SaleBillNo }))
  })
  for (const parcel of parcels) recordReturn(world, parcel.SaleBillNo, parcel, cause, 'scan')
  returnCodes(world, codes, WarehouseID, cause)
  return parcels.map((parcel) => ({
    ...parcel,
    shares: inWarehouse(world, parcel.shares, WarehouseID),
  }))
}
