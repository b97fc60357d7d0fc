import type { CheckedMaterials } from '../../src/records/materialScans'
import { largestPackage } from '../../src/utils/QLib/packages'
import { badCode } from '../checkedCodes'
import { now } from '../clock'
import { warehouseName, warehouses } from '../company/places'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { assertOwn, isOwn } from '../kept'
import { type World, worldState } from '../world'
import { breakage, check, transfer } from './bills'
import { groups, inWarehouse, type Share, stock, stockAt, takeIn, total } from './index'
import { pick } from './pickings'
import { linesOf, scannedNow } from './scanned'
import { material, measured } from './wares'

const LABELS = 2

const sizeOf = (world: World, ItemID: string) => largestPackage(measured(world, ItemID))?.size ?? 1

/** Where the labelled packages of materials lie, by their codes in capitals. */
export const labelled = worldState('labelledMaterials', (world) => {
  const lines = stockAt(world, { ItemSource: 'StorageItem' }).filter(
    ({ ItemID, SurplusCount }) => SurplusCount >= LABELS * sizeOf(world, ItemID),
  )
  return new Map(
    lines.flatMap(({ ID }) =>
      Array.from({ length: LABELS }, (_, serial) => [
        `SI.${String(ID).padStart(10, '0')}${String(serial + 1).padStart(3, '0')}`,
        ID,
      ]),
    ) as [string, number][],
  )
})

/** What is in a package, and where it lies. */
function shareOf(visit: Signed, code: string): Share {
  const { world } = visit
  const ID = labelled(world).get(code.toUpperCase())
  const line = stock(world).find((other) => other.ID === ID)
  if (!line) throw badCode(code, '没有在库记录')
  if (!isOwn(line.StoreID, visit)) throw badCode(code, '属于其他组织')
  return { line, count: sizeOf(world, line.ItemID) }
}

function find(visit: Signed, codes: string[]): CheckedMaterials[] {
  const { world } = visit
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
        Count: total(same.map(({ count }) => count)),
        Codes: same.map(({ code }) => code),
      })),
    }
  })
}

/** What a check has found, if it still lies there: nothing is booked twice. */
const stillThere = (visit: Signed, { StorageItemCheckCodeObjs }: CheckedMaterials): Share[] =>
  StorageItemCheckCodeObjs.map(({ StorageID, Codes }) => {
    const packages = Codes.map((code) => ({ ...shareOf(visit, code), code }))
    const moved = packages.find(({ line }) => line.ID !== StorageID)
    if (moved) throw badCode(moved.code, '已不在原库房，请重新核验')
    return { line: packages[0].line, count: total(packages.map(({ count }) => count)) }
  })

const codesIn = ({ StorageItemCheckCodeObjs }: CheckedMaterials) =>
  StorageItemCheckCodeObjs.flatMap(({ Codes }) => Codes.map((code) => code.toUpperCase()))

/** Takes batches to a production line. */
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
    // All of them can move, or none does.
    const bills = CheckCodeResult.map((place) => ({
      place,
      lines: linesOf(world, stillThere(visit, place)),
    }))
    for (const { place, lines } of bills) {
      const route = { OutWarehouseID: place.WarehouseID, InWarehouseID }
      transfer(visit, material, { ...scannedNow(), ...route, Transfer: '', Remark }, lines)
      for (const code of codesIn(place)) {
        const [{ line }] = inWarehouse(world, [shareOf(visit, code)], InWarehouseID)
        labelled(world).set(code, line.ID)
      }
    }
    return null
  },
  '/api/Storage/SubmitBatchScanPickingBill': ({ InWarehouseID, Items }, visit) =>
    pickForLine(visit, InWarehouseID, Items),
}
