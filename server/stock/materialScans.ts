import type { CheckedMaterials } from '../../src/records/materialScans'
import { largestPackage } from '../../src/utils/QLib/packages'
import { now } from '../clock'
import { warehouseName, warehouses } from '../company/places'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { assertOwn, isOwn } from '../kept'
import { badCode } from '../scans/checkedCodes'
import { type World, worldState } from '../world'
import { breakage, check, transfer } from './bills'
import {
  groups,
  inWarehouse,
  isThere,
  type Share,
  type StockLine,
  stock,
  stockAt,
  takeIn,
  total,
} from './index'
import { pick } from './pickings'
import { linesOf, scannedNow } from './scanned'
import { whyUnusable } from './usable'
import { batchText, material, measured } from './wares'

/** A labelled package of a material: its stock entry, and its original quantity. */
interface Package {
  StorageID: number
  count: number
}

const labels = worldState('labelledMaterials', () => ({
  batches: new Set<number>(),
  packages: new Map<string, Package>(),
}))

/** Creates labels for the packages of a batch. The last package may be smaller. */
function packagesOf(world: World, { ID: StorageID, ItemID, SurplusCount }: StockLine) {
  const size = largestPackage(measured(world, ItemID))?.size ?? 1
  return Array.from({ length: Math.ceil(SurplusCount / size) }, (_, index): [string, Package] => [
    `SI.${String(StorageID).padStart(10, '0')}${String(index + 1).padStart(3, '0')}`,
    { StorageID, count: Math.min(size, total([SurplusCount, -index * size])) },
  ])
}

/** Returns all labelled packages, by upper-case code. Purchased batches get their labels here. */
export function labelled(world: World) {
  const { batches, packages } = labels(world)
  for (const line of stockAt(world, { ItemSource: 'StorageItem' })) {
    if (!line.BroughtCount || batches.has(line.ID)) continue
    batches.add(line.ID)
    for (const [code, content] of packagesOf(world, line)) packages.set(code, content)
  }
  return packages
}

/** Returns the stock entry and original quantity of a package. Throws if it isn't in own stock. */
function shareOf(visit: Signed, code: string): Share {
  const { world } = visit
  const { StorageID, count = 0 } = labelled(world).get(code.toUpperCase()) ?? {}
  const line = stock(world).find(({ ID }) => ID === StorageID)
  if (!line || !isThere(line)) throw badCode(code, '没有在库记录')
  if (!isOwn(line.StoreID, visit)) throw badCode(code, '属于其他组织')
  return { line, count }
}

/** Returns the quantity of a stock entry that isn't covered by labelled packages. */
function unlabelled(world: World, { ID, SurplusCount }: StockLine): number {
  const there = [...labelled(world).values()].filter(({ StorageID }) => StorageID === ID)
  return total([SurplusCount, ...there.map(({ count }) => -count)])
}

/**
 * Reassigns packages whose stock entry has nothing left, as forms move materials without their labels. They
 * then belong to unlabelled stock of the same batch in the organisation.
 */
function followMaterials(visit: Signed, codes: string[]) {
  const { world } = visit
  const taken = new Map<StockLine, number>()
  for (const code of codes) {
    const item = labelled(world).get(code.toUpperCase())
    const line = item && stock(world).find(({ ID }) => ID === item.StorageID)
    if (!line) continue
    const before = taken.get(line) ?? 0
    if (isOwn(line.StoreID, visit) && before < line.SurplusCount) {
      taken.set(line, total([before, item.count]))
      continue
    }
    const there = stockAt(world, { ItemID: line.ItemID }).find(
      (other) =>
        other !== line &&
        other.BillNo === line.BillNo &&
        isOwn(other.StoreID, visit) &&
        unlabelled(world, other) > 0,
    )
    if (there) item.StorageID = there.ID
  }
}

/** Returns the quantity in packages of one batch, but no more than is left, as some may be opened. */
const contentOf = (packages: Share[]) =>
  Math.min(total(packages.map(({ count }) => count)), packages[0].line.SurplusCount)

function find(visit: Signed, codes: string[]): CheckedMaterials[] {
  const { world } = visit
  followMaterials(visit, codes)
  const packages = codes.map((code) => ({ ...shareOf(visit, code), code }))
  return groups(packages, ({ line }) => line.WarehouseID).map((there) => {
    const [{ WarehouseID }] = there.map(({ line }) => line)
    return {
      WarehouseID,
      WarehouseName: warehouseName(world, WarehouseID),
      StorageItemCheckCodeObjs: groups(there, ({ line }) => line).map((same) => ({
        ...measured(world, same[0].line.ItemID),
        StorageID: same[0].line.ID,
        BatchNo: same[0].line.BatchNo,
        Count: contentOf(same),
        Codes: same.map(({ code }) => code),
      })),
    }
  })
}

/** Returns the stock found by a check. Throws if it has moved since, so that nothing is booked twice. */
const stillThere = (visit: Signed, { StorageItemCheckCodeObjs }: CheckedMaterials): Share[] =>
  StorageItemCheckCodeObjs.map(({ StorageID, Codes }) => {
    const packages = Codes.map((code) => ({ ...shareOf(visit, code), code }))
    const moved = packages.find(({ line }) => line.ID !== StorageID)
    if (moved) throw badCode(moved.code, '已不在原库房，请重新核验')
    return { line: packages[0].line, count: contentOf(packages) }
  })

const codesIn = ({ StorageItemCheckCodeObjs }: CheckedMaterials) =>
  StorageItemCheckCodeObjs.flatMap(({ Codes }) => Codes.map((code) => code.toUpperCase()))

/** Moves batches to the store beside a production line. */
function pickForLine(visit: Signed, InWarehouseID: number, items: Record<string, number>) {
  const { world } = visit
  const target = warehouses(world).find(({ ID }) => ID === InWarehouseID)
  if (target?.Type !== '线边仓') throw new Refusal(-1, '请选择入库线边仓')
  const shares = Object.entries(items)
    .filter(([, count]) => count !== 0)
    .map(([ID, count]): Share => {
      const line = stock(world).find((other) => other.ID === Number(ID))
      if (!line || !(count > 0)) throw new Refusal(-1, '领料数量无效')
      assertOwn(line.StoreID, visit)
      const reason = whyUnusable(world, line)
      if (reason) throw new Refusal(-1, `${batchText(world, line)} ${reason}`)
      if (line.WarehouseID === InWarehouseID) throw new Refusal(-1, '物料已在所选线边仓中')
      return { line, count }
    })
  const PickingType = '线边仓领料'
  const picked = shares.map((share) => ({
    ItemSource: material.ItemSource,
    ItemID: share.line.ItemID,
    PickingType,
    PickingTime: now(),
    count: share.count,
    shares: [share],
    isMoved: true as const,
  }))
  pick(visit, picked)
  const cause = { Desc: PickingType, BillNo: '', Loger: visit.member.StaffName }
  takeIn(world, inWarehouse(world, shares, InWarehouseID), cause)
  return null
}

export const materialScans: Handlers = {
  '/api/Collect/CheckStorageItemCodes': ({ Codes }, visit) => find(visit, Codes),
  '/api/Collect/SubmitStorageItemScanCheck': ({ CheckCodeResult }, visit) => {
    const counted = CheckCodeResult.flatMap((place) => stillThere(visit, place))
    const lines = counted.map(({ line, count }) => ({
      ItemID: line.ItemID,
      count,
      allotted: [],
      Remark: '',
      lines: [line],
    }))
    return check(visit, material, { ...scannedNow(), Checker: '' }, lines)
  },
  '/api/Collect/SubmitStorageItemScanBroken': ({ CheckCodeResult }, visit) => {
    const { world } = visit
    const broken = linesOf(
      world,
      CheckCodeResult.flatMap((place) => stillThere(visit, place)),
    )
    const bill = breakage(visit, material, { ...scannedNow(), Breakager: '' }, broken)
    for (const code of CheckCodeResult.flatMap(codesIn)) labelled(world).delete(code)
    return bill
  },
  '/api/Collect/SubmitStorageItemScanTransfer': ({ CheckCodeResult, ...sent }, visit) => {
    const { world } = visit
    const { InWarehouseID, Remark } = sent
    if (CheckCodeResult.some(({ WarehouseID }) => WarehouseID === InWarehouseID))
      throw new Refusal(-1, '调拨库房不能相同')
    // Check everything before the first transfer, so that all bills are booked or none.
    const bills = CheckCodeResult.map((place) => ({
      OutWarehouseID: place.WarehouseID,
      lines: linesOf(world, stillThere(visit, place)),
      packages: codesIn(place).map((code) => ({ ...shareOf(visit, code), code })),
    }))
    for (const { OutWarehouseID, lines, packages } of bills) {
      const route = { OutWarehouseID, InWarehouseID }
      transfer(visit, material, { ...scannedNow(), ...route, Transfer: '', Remark }, lines)
      for (const { code, ...share } of packages) {
        const [{ line, count }] = inWarehouse(world, [share], InWarehouseID)
        labelled(world).set(code, { StorageID: line.ID, count })
      }
    }
    return null
  },
  '/api/Storage/SubmitBatchScanPickingBill': ({ InWarehouseID, Items }, visit) =>
    pickForLine(visit, InWarehouseID, Items),
}
