import type { Picked, Picking } from '../../src/records/stock'
import { $c } from '../../src/utils/exact'
import { type Handlers, Refusal, type Signed } from '../handlers'
import { newNumber } from '../kept'
import { page } from '../paging'
import { type World, worldState } from '../world'
import { storage } from './goods'
import { costOf, groups, type Share, stock, takeOut, total } from './index'
import { purchased } from './materials'
import { asItem, inPackages, packed } from './wares'

interface PickedItem extends Picking {
  /** Where it came from, in smallest units. */
  taken: { StorageID: number; count: number }[]
}

/** What was taken from stock for use, the newest first. */
export const pickings = worldState<PickedItem[]>('pickings', () => [])

/** Something to take from stock, with the parts that give it. */
export interface Pickable extends Partial<Picked>, Pick<Picking, 'ItemSource' | 'ItemID'> {
  shares: Share[]
  PickingType: string
  ProducePlanID?: string
  Remark?: string
}

/** Takes all of it, or nothing. What goes to a plan is used up bit by bit, all else at once. */
export function pick(visit: Signed, items: Pickable[]): PickedItem[] {
  const { world, member } = visit
  if (!items.length) throw new Refusal(-1, '没有领料项目')
  const { Pickinger, ProducePlanID = '', PickingType } = items[0]
  const Loger = Pickinger || member.StaffName
  takeOut(
    world,
    items.flatMap(({ shares }) => shares),
    { Desc: PickingType, BillNo: ProducePlanID, Loger },
  )
  const picked = items.map(({ shares, ...item }): PickedItem => {
    const { size, ...goods } = asItem(world, item)
    const units = total(shares.map(({ count }) => count))
    const PickingCount = $c(units).divide(size).value
    return {
      ...goods,
      ID: newNumber(visit),
      ItemSource: item.ItemSource,
      ItemID: item.ItemID,
      PickingType,
      SingleAmount: $c(costOf(shares)).divide(PickingCount).value,
      PickingCount,
      PutCount: ProducePlanID ? 0 : PickingCount,
      LossCount: 0,
      GiveBackCount: 0,
      PickingTime: item.PickingTime ?? '',
      Pickinger: Loger,
      Status: 0,
      ProducePlanID,
      StoreID: member.CurrentStoreID,
      Remark: item.Remark ?? '',
      taken: shares.map(({ line, count }) => ({ StorageID: line.ID, count })),
    }
  })
  pickings(world).unshift(...picked)
  return picked
}

/** The lines from which a plan got an item, with the smallest units that each has given. */
function givenTo(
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
