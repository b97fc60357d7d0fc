import type { DeductionModel, Picked, Picking } from '../../src/records/stock'
import { $c } from '../../src/utils/amounts/exact'
import { withClockAt } from '../clock'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { page } from '../paging'
import { type World, worldState } from '../world'
import { goodsBatch } from './goods'
import { costOf, groupBy, type Share, stock, stockLogs, takeOut, total } from './index'
import { inPackages, itemInfo, packageInfo } from './items'
import { materialBatch } from './materials'
import { type Allotment, allocate } from './sharing'

export interface PickedItem extends Picking {
  /** The stock lines that the item came from, with quantities in smallest units. */
  taken: { StorageID: number; count: number }[]
}

/** Everything that was picked from stock for use, the last recorded first. */
const pickings = worldState<PickedItem[]>('pickings', () => [])

/** An item to pick, with the stock lines that it is taken from. */
export interface Pickable
  extends Partial<Picked & Pick<Picking, 'ProducePlanID' | 'Action' | 'Remark'>>,
    Pick<Picking, 'ItemSource' | 'ItemID' | 'PickingType'> {
  /** In smallest units. */
  count: number
  shares: Share[]
  /** The item is only moved, not used. */
  isMoved?: true
}

/** Picks all items or none. Items for plans are used up step by step, most others immediately. */
export function pick(context: MemberContext, items: Pickable[]): PickedItem[] {
  const { world, member } = context
  if (!items.length) throw new Refusal(-1, '没有领料项目')
  const { Pickinger, ProducePlanID = '', PickingType, PickingTime } = items[0]
  const Loger = Pickinger || member.StaffName
  withClockAt(PickingTime, () =>
    takeOut(
      world,
      items.flatMap(({ shares }) => shares),
      { Desc: PickingType, BillNo: ProducePlanID, Loger },
    ),
  )
  const picked = items.map(({ shares, count, isMoved, ...item }): PickedItem => {
    const { size, ...goods } = itemInfo(world, item)
    const PickingCount = $c(count).divide(size).value
    return {
      ...goods,
      ItemSource: item.ItemSource,
      ItemID: item.ItemID,
      PickingType,
      SingleAmount: $c(costOf(shares)).divide(PickingCount).value,
      PickingCount,
      PutCount: ProducePlanID || isMoved ? 0 : PickingCount,
      LossCount: 0,
      GiveBackCount: 0,
      PickingTime: item.PickingTime ?? '',
      Pickinger: Loger,
      Status: 0,
      ProducePlanID,
      Action: item.Action ?? '',
      StoreID: member.CurrentStoreID,
      Remark: item.Remark ?? '',
      taken: shares.map(({ line, count }) => ({ StorageID: line.ID, count })),
    }
  })
  pickings(world).unshift(...picked)
  return picked
}

/** Sorts stock changes and pickings by time, as the opening ones aren't recorded in order. */
export function sortPast(world: World) {
  stockLogs(world).sort((one, other) => other.LogTime.localeCompare(one.LogTime))
  pickings(world).sort((one, other) => other.PickingTime.localeCompare(one.PickingTime))
}

/** Returns the pickings of a plan; none if it was abolished. */
export const pickingsOf = (world: World, { ProducePlanID }: Pick<Picking, 'ProducePlanID'>) =>
  pickings(world).filter((item) => item.ProducePlanID === ProducePlanID && item.Status === 0)

/** Returns the quantity that isn't used yet. */
export const unusedCount = ({ PickingCount, PutCount }: Picking) =>
  $c(PickingCount).subtract(PutCount).value

/** Returns the stock lines from which a plan took an item, with quantities in smallest units. */
export function pickedFrom(
  world: World,
  { ItemID, ProducePlanID }: { ItemID: string; ProducePlanID: string },
) {
  const taken = pickings(world)
    .filter((item) => item.ItemID === ItemID && item.ProducePlanID === ProducePlanID)
    .flatMap((item) => item.taken)
  return groupBy(taken, ({ StorageID }) => StorageID).flatMap((same) => {
    const line = stock(world).find(({ ID }) => ID === same[0].StorageID)
    return line ? { line, count: total(same.map(({ count }) => count)) } : []
  })
}

/** Returns the stock lines that take back a part of what they gave to a plan. Throws if it is more. */
export function sharesBack(
  world: World,
  item: PickedItem,
  { count, allotted }: { count: number; allotted: Allotment[] },
  model: DeductionModel,
): Share[] {
  const given = pickedFrom(world, item)
  const room = given.map((share) => ({ ...share.line, SurplusCount: share.count }))
  return allocate(room, count, model, allotted).map((share) => {
    if (share.count > share.line.SurplusCount)
      throw new Refusal(-1, `【${item.ItemName}】批次入库数量不能大于领料数量`)
    const [{ line }] = given.filter((other) => other.line.ID === share.line.ID)
    return { ...share, line }
  })
}

export const pickingLists: Handlers = {
  '/api/storage/QueryStorageItemPickingLog': (query, { world }) =>
    pickedFrom(world, query).map(({ line, count }) => ({
      ...materialBatch(world, line),
      PickingCount: count,
    })),
  '/api/produce/QueryProductStorageItemPickingLog': (query, { world }) =>
    pickedFrom(world, query).map(({ line, count }) => ({
      ...goodsBatch(world, line),
      PickingCount: inPackages(world, line.ItemID, count),
    })),
  '/api/produce/QueryProducePlanPickings': (query, { world }) => {
    const { ItemSource, ProducePlanID, ItemID, ItemType, SourceProductID } = query
    const isWanted = (item: PickedItem) =>
      ProducePlanID
        ? item.ProducePlanID === ProducePlanID
        : item.ItemSource === (ItemSource ?? 'StorageItem')
    const found = pickings(world).filter(
      (item) =>
        isWanted(item) &&
        (!ItemID || item.ItemID === ItemID) &&
        (!ItemType || item.ItemType === ItemType) &&
        (!SourceProductID || packageInfo(world, item.ItemID).ProductID === SourceProductID),
    )
    return page(found, query, ['ItemName', 'Pickinger', 'PickingType'], 'PickingTime')
  },
}
