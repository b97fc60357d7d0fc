import type { ProductPackage } from '../../src/records/catalogue'
import { CodeState } from '../../src/records/trace'
import { now } from '../clock'
import { batches, type LedgerEntry, openingGoods } from '../company/goods'
import { packageOf, productPackages, unitsIn } from '../company/products'
import { settings } from '../company/settings'
import { hasFailed } from '../produce/detections'
import { isCalledBack } from '../recalls/recalls'
import { type Cause, inWarehouse, type Share, stock, takeIn, takeOut } from '../stock'
import { type World, worldState } from '../world'

/** State of codes that were picked for use. No screen has a name for it. */
export const PICKED = 3

/** All codes ever collected, with their current state. */
export const ledger = worldState<Record<string, LedgerEntry>>('ledger', (world) =>
  Object.fromEntries(openingGoods(world)),
)

/** Returns the stock line that a code belongs to, or belonged to before it left. */
export function stockLineOf(world: World, { StorageID }: Pick<LedgerEntry, 'StorageID'>) {
  const line = stock(world).find(({ ID }) => ID === StorageID)
  if (!line) throw new Error(`There is no line ${StorageID}`)
  return line
}

export function batchOf(world: World, entry: Pick<LedgerEntry, 'StorageID'>) {
  const { BillNo } = stockLineOf(world, entry)
  return batches(world).find(({ PlanID }) => PlanID === BillNo)
}

/** Returns why a batch can't be sold; empty if it can. */
export function whyLocked(world: World, entry: Pick<LedgerEntry, 'StorageID'>) {
  const line = stockLineOf(world, entry)
  if (isCalledBack(world, line.BillNo)) return '已召回，不能出库'
  // Either returned goods that must not be sold again, or goods locked by quality control.
  const isBad = settings(world).QualityLock === '1' && hasFailed(world, line.BillNo)
  const isLocked = line.isKept || isBad
  return isLocked ? '质检锁定，暂不能出库' : ''
}

export const isLocked = (world: World, entry: Pick<LedgerEntry, 'StorageID'>) =>
  whyLocked(world, entry) !== ''

export const contentsOf = (world: World, code: string): string[] =>
  Object.entries(ledger(world)).flatMap(([other, { PCode }]) => (PCode === code ? other : []))

/** Whether a code is one of the packages, or inside one of them. */
export function isWithin(world: World, code: string, packages: Set<string>): boolean {
  const entry = ledger(world)[code]
  return packages.has(code) || (!!entry && isWithin(world, entry.PCode, packages))
}

interface Load {
  codes: string[]
  shares: Share[]
}

/** Returns a code's package size, found through its stock, as a level may have several. */
export function packageOfCode(world: World, entry: LedgerEntry): ProductPackage {
  const find = (id: string) =>
    productPackages(world).find(({ ProductPackageID }) => ProductPackageID === id)
  let size = find(stockLineOf(world, entry).ItemID)
  while (size && Number.parseInt(size.PackageLevel, 10) > entry.Level)
    size = find(size.ParentPackageID)
  return size ?? packageOf(world, entry.ProductNum, entry.Level)
}

/**
 * Returns the codes of packages and of everything still in them, and how many smallest units they hold of
 * each stock line. Contents that left separately don't count until they are back in the same warehouse.
 */
export function allContentsOf(world: World, packages: Iterable<string>): Load {
  const held = ledger(world)
  const inner = new Map<string, string[]>()
  for (const [code, { PCode }] of Object.entries(held)) {
    const packed = inner.get(PCode)
    if (packed) packed.push(code)
    else if (PCode) inner.set(PCode, [code])
  }
  const sizeOf = (entry: LedgerEntry) =>
    unitsIn(world, packageOfCode(world, entry).ProductPackageID)

  const codes: string[] = []
  function unitsOf(code: string): number {
    codes.push(code)
    const entry = held[code]
    let count = sizeOf(entry)
    for (const other of inner.get(code) ?? []) {
      const { Status, StorageID, BillNo } = held[other]
      const isThere =
        Status === entry.Status &&
        StorageID === entry.StorageID &&
        (Status === CodeState.collected || BillNo === entry.BillNo)
      count -= sizeOf(held[other]) - (isThere ? unitsOf(other) : 0)
    }
    return count
  }

  const counts = new Map<number, number>()
  for (const code of packages) {
    const { StorageID } = held[code]
    counts.set(StorageID, (counts.get(StorageID) ?? 0) + unitsOf(code))
  }
  const shares = [...counts].map(
    ([StorageID, count]): Share => ({ line: stockLineOf(world, { StorageID }), count }),
  )
  return { codes, shares }
}

/** Records in the ledger how a bill changed codes. */
export const noteCodes = (
  world: World,
  codes: string[],
  { BillNo }: Pick<Cause, 'BillNo'>,
  Status: number,
) => {
  for (const code of codes) Object.assign(ledger(world)[code], { Status, BillNo, Time: now() })
}

/** Takes packages out of stock that were sold, broken or used. */
export function releaseCodes(
  world: World,
  packages: Iterable<string>,
  Status: number,
  cause: Cause,
) {
  const { codes, shares } = allContentsOf(world, packages)
  takeOut(world, shares, cause)
  noteCodes(world, codes, cause, Status)
}

/** Takes sold packages back into a warehouse, with everything that was sold in them. */
export function returnCodes(
  world: World,
  packages: Iterable<string>,
  WarehouseID: number,
  cause: Cause,
) {
  const load = allContentsOf(world, packages)
  takeIn(world, inWarehouse(world, load.shares, WarehouseID), cause)
  noteReturn(world, load, WarehouseID, cause)
}

/** Records the return of codes whose goods are in stock again. */
export function noteReturn(world: World, load: Load, WarehouseID: number, cause: Cause) {
  assignToWarehouse(world, load, WarehouseID, cause)
  const back = { BillNo: cause.BillNo, time: now() }
  for (const code of load.codes) {
    const entry = ledger(world)[code]
    entry.returns = [...(entry.returns ?? []), back]
  }
}

/** Assigns codes to the stock lines of their batches in a warehouse. */
export function assignToWarehouse(
  world: World,
  { codes, shares }: Load,
  WarehouseID: number,
  cause: Pick<Cause, 'BillNo'>,
) {
  const settled = inWarehouse(world, shares, WarehouseID)
  const lines = new Map(shares.map(({ line }, index) => [line.ID, settled[index].line.ID]))
  noteCodes(world, codes, cause, CodeState.collected)
  for (const code of codes) {
    const entry = ledger(world)[code]
    entry.StorageID = lines.get(entry.StorageID) ?? entry.StorageID
  }
}
