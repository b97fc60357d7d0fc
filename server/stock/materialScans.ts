import type { CheckedMaterials } from '../../src/records/materialScans'
import { largestPackage } from '../../src/utils/QLib/packages'
import { now } from '../clock'
import { warehouseName, warehouses } from '../company/places'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { badCode } from '../scans/checkedCodes'
import { assertOwn, isOwn } from '../storedRecords'
import { type World, worldState } from '../world'
import { bookBreakage, bookCheck, bookTransfer } from './bills'
import {
  groupBy,
  inWarehouse,
  isInStock,
  type Share,
  type StockLine,
  stock,
  stockWhere,
  takeIn,
  total,
} from './index'
import { batchText, material, materialInfo } from './items'
import { pick } from './pickings'
import { billLinesFor, scanBillHead } from './scanned'
import { whyUnusable } from './usable'

/** A labelled package of a material: its stock line, and its original quantity. */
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
  const size = largestPackage(materialInfo(world, ItemID))?.size ?? 1
  return Array.from({ length: Math.ceil(SurplusCount / size) }, (_, index): [string, Package] => [
    `SI.${String(StorageID).padStart(10, '0')}${String(index + 1).padStart(3, '0')}`,
    { StorageID, count: Math.min(size, total([SurplusCount, -index * size])) },
  ])
}

/** Returns all labelled packages, by upper-case code. Purchased batches get their labels here. */
export function labelled(world: World) {
  const { batches, packages } = labels(world)
  for (const line of stockWhere(world, { ItemSource: 'StorageItem' })) {
    if (!line.MadeOrBoughtCount || batches.has(line.ID)) continue
    batches.add(line.ID)
    for (const [code, content] of packagesOf(world, line)) packages.set(code, content)
  }
  return packages
}

/** Returns the stock line and original quantity of a package. Throws if it isn't in own stock. */
function shareOf(context: MemberContext, code: string): Share {
  const { world } = context
  const { StorageID, count = 0 } = labelled(world).get(code.toUpperCase()) ?? {}
  const line = stock(world).find(({ ID }) => ID === StorageID)
  if (!line || !isInStock(line)) throw badCode(code, '没有在库记录')
  if (!isOwn(line.StoreID, context)) throw badCode(code, '属于其他组织')
  return { line, count }
}

/** Returns the quantity of a stock line that isn't covered by labelled packages. */
function unlabelled(world: World, { ID, SurplusCount }: StockLine): number {
  const there = [...labelled(world).values()].filter(({ StorageID }) => StorageID === ID)
  return total([SurplusCount, ...there.map(({ count }) => -count)])
}

/**
 * Reassigns packages whose stock line has nothing left, as forms move materials without their labels. They
 * then belong to unlabelled stock of the same batch in the organisation.
 */
function reassignMovedLabels(context: MemberContext, codes: string[]) {
  const { world } = context
  const taken = new Map<StockLine, number>()
  for (const code of codes) {
    const item = labelled(world).get(code.toUpperCase())
    const line = item && stock(world).find(({ ID }) => ID === item.StorageID)
    if (!line) continue
    const before = taken.get(line) ?? 0
    if (isOwn(line.StoreID, context) && before < line.SurplusCount) {
      taken.set(line, total([before, item.count]))
      continue
    }
    const there = stockWhere(world, { ItemID: line.ItemID }).find(
      (other) =>
        other !== line &&
        other.BillNo === line.BillNo &&
        isOwn(other.StoreID, context) &&
        unlabelled(world, other) > 0,
    )
    if (there) item.StorageID = there.ID
  }
}

/** Returns the quantity in packages of one batch, but no more than is left, as some may be opened. */
const contentOf = (packages: Share[]) =>
  Math.min(total(packages.map(({ count }) => count)), packages[0].line.SurplusCount)

function find(context: MemberContext, codes: string[]): CheckedMaterials[] {
  const { world } = context
  reassignMovedLabels(context, codes)
  const packages = codes.map((code) => ({ ...shareOf(context, code), code }))
  return groupBy(packages, ({ line }) => line.WarehouseID).map((there) => {
    const [{ WarehouseID }] = there.map(({ line }) => line)
    return {
      WarehouseID,
      WarehouseName: warehouseName(world, WarehouseID),
      StorageItemCheckCodeObjs: groupBy(there, ({ line }) => line).map((same) => ({
        ...materialInfo(world, same[0].line.ItemID),
        StorageID: same[0].line.ID,
        BatchNo: same[0].line.BatchNo,
        Count: contentOf(same),
        Codes: same.map(({ code }) => code),
      })),
    }
  })
}

/** Returns the stock found by a check. Throws if it has moved since, so that nothing is booked twice. */
const stillThere = (
  context: MemberContext,
  { StorageItemCheckCodeObjs }: CheckedMaterials,
): Share[] =>
  StorageItemCheckCodeObjs.map(({ StorageID, Codes }) => {
    const packages = Codes.map((code) => ({ ...shareOf(context, code), code }))
    const moved = packages.find(({ line }) => line.ID !== StorageID)
    if (moved) throw badCode(moved.code, '已不在原库房，请重新核验')
    return { line: packages[0].line, count: contentOf(packages) }
  })

const codesIn = ({ StorageItemCheckCodeObjs }: CheckedMaterials) =>
  StorageItemCheckCodeObjs.flatMap(({ Codes }) => Codes.map((code) => code.toUpperCase()))

/** Moves batches to the store beside a production line. */
function pickForLine(context: MemberContext, InWarehouseID: number, items: Record<string, number>) {
  const { world } = context
  const target = warehouses(world).find(({ ID }) => ID === InWarehouseID)
  if (target?.Type !== '线边仓') throw new Refusal(-1, '请选择入库线边仓')
  const shares = Object.entries(items)
    .filter(([, count]) => count !== 0)
    .map(([ID, count]): Share => {
      const line = stock(world).find((other) => other.ID === Number(ID))
      if (!line || !(count > 0)) throw new Refusal(-1, '领料数量无效')
      assertOwn(line.StoreID, context)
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
  pick(context, picked)
  const cause = { Desc: PickingType, BillNo: '', Loger: context.member.StaffName }
  takeIn(world, inWarehouse(world, shares, InWarehouseID), cause)
  return null
}

export const materialScans: Handlers = {
  '/api/Collect/CheckStorageItemCodes': ({ Codes }, context) => find(context, Codes),
  '/api/Collect/SubmitStorageItemScanCheck': ({ CheckCodeResult }, context) => {
    const counted = CheckCodeResult.flatMap((place) => stillThere(context, place))
    const lines = counted.map(({ line, count }) => ({
      ItemID: line.ItemID,
      count,
      allotted: [],
      Remark: '',
      lines: [line],
    }))
    return bookCheck(context, material, { ...scanBillHead(), Checker: '' }, lines)
  },
  '/api/Collect/SubmitStorageItemScanBroken': ({ CheckCodeResult }, context) => {
    const { world } = context
    const broken = billLinesFor(
      world,
      CheckCodeResult.flatMap((place) => stillThere(context, place)),
    )
    const bill = bookBreakage(context, material, { ...scanBillHead(), Breakager: '' }, broken)
    for (const code of CheckCodeResult.flatMap(codesIn)) labelled(world).delete(code)
    return bill
  },
  '/api/Collect/SubmitStorageItemScanTransfer': ({ CheckCodeResult, ...sent }, context) => {
    const { world } = context
    const { InWarehouseID, Remark } = sent
    if (CheckCodeResult.some(({ WarehouseID }) => WarehouseID === InWarehouseID))
      throw new Refusal(-1, '调拨库房不能相同')
    // Check everything before the first transfer, so that all bills are booked or none.
    const bills = CheckCodeResult.map((place) => ({
      OutWarehouseID: place.WarehouseID,
      lines: billLinesFor(world, stillThere(context, place)),
      packages: codesIn(place).map((code) => ({ ...shareOf(context, code), code })),
    }))
    for (const { OutWarehouseID, lines, packages } of bills) {
      const route = { OutWarehouseID, InWarehouseID }
      bookTransfer(context, material, { ...scanBillHead(), ...route, Transfer: '', Remark }, lines)
      for (const { code, ...share } of packages) {
        const [{ line, count }] = inWarehouse(world, [share], InWarehouseID)
        labelled(world).set(code, { StorageID: line.ID, count })
      }
    }
    return null
  },
  '/api/Storage/SubmitBatchScanPickingBill': ({ InWarehouseID, Items }, context) =>
    pickForLine(context, InWarehouseID, Items),
}
