import type { DeductionModel, Picked, Picking } from '../../src/records/stock'
import { $c } from '../../src/utils/amounts/exact'
import { at } from '../clock'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { page } from '../paging'
import { type World, worldState } from '../world'
import { storage } from './goods'
import { costOf, groups, type Share, stock, stockLogs, takeOut, total } from './index'
import { purchased } from './materials'
import { type Allotment, shareOut } from './sharing'
import { asItem, inPackages, packed } from './wares'

export interface PickedItem extends Picking {
  /** The stock entries that the item came from, with quantities in smallest units. */
  taken: { StorageID: number; count: number }[]
}

/** Everything that was picked from stock for use, the last recorded first. */
const pickings = worldState<PickedItem[]>('pickings', () => [])

/** An item to pick, with the stock entries that it is taken from. */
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
export function pick(visit: Signed, items: Pickable[]): PickedItem[] {
  const { world, member } = visit
  if (!items.length) throw new Refusal(-1, '没有领料项目')
  const { Pickinger, ProducePlanID = '', PickingType, PickingTime } = items[0]
  const Loger = Pickinger || member.StaffName
  at(PickingTime, () =>
    takeOut(
      world,
      items.flatMap(({ shares }) => shares),
      { Desc: PickingType, BillNo: ProducePlanID, Loger },
    ),
  )
  const picked = items.map(({ shares, count, isMoved, ...item }): PickedItem => {
    const { size, ...goods } = asItem(world, item)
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
export const leftOf = ({ PickingCount, PutCount }: Picking) =>
  $c(PickingCount).subtract(PutCount).value

/** Returns the stock entries from which a plan took an item, with quantities in smallest units. */
export function givenTo(
  world: World,
  { ItemID, ProducePlanID }: { ItemID: string; ProducePlanID: string },
) {
  const taken = pickings(world)
    .filter((item) => item.ItemID === ItemID && item.ProducePlanID === ProducePlanID)
    .flatMap((item) => item.taken)
  return groups(taken, ({ StorageID }) => StorageID).flatMap((same) => {
    const line = stock(world).find(({ ID }) => ID === same[0].StorageID)
    return line ? { line, count: total(same.map(({ count }) => count)) } : []
  })
}

/** Returns the stock entries that take back a part of what they gave to a plan. Throws if it is more. */
export function sharesBack(
  world: World,
  item: PickedItem,
  { count, allotted }: { count: number; allotted: Allotment[] },
  model: DeductionModel,
): Share[] {
  const given = givenTo(world, item)
  const room = given.map((share) => ({ ...share.line, SurplusCount: share.count }))
  return shareOut(room, count, model, allotted).map((share) => {
    if (share.count > share.line.SurplusCount)
      throw new Refusal(-1, `【${item.ItemName}】批次入库数量不能大于领料数量`)
    const [{ line }] = given.filter((other) => other.line.ID === share.line.ID)
    return { ...share, line }
  })
}

export const pickingLists: Handlers = {
  '/api/storage/QueryStorageItemPickingLog': (query, { world }) =>
    givenTo(world, query).map(({ line, count }) => ({
      ...purchased(world, line),
      PickingCount: count,
    })),
  '/api/produce/QueryProductStorageItemPickingLog': (query, { world }) =>
    givenTo(world, query).map(({ line, count }) => ({
      ...storage(world, line),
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
        (!SourceProductID || packed(world, item.ItemID).ProductID === SourceProductID),
    )
    return page(found, query, ['ItemName', 'Pickinger', 'PickingType'], 'PickingTime')
  },
}
