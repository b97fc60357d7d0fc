import type { FeedingItem } from '@/records/produce'
import type { Picking } from '@/records/stock'
import { difference, sumOf } from '@/utils/amounts/exact'
import { hasBatches, itemKey } from './items'
import { unusedOf } from './leftOvers'
import { PACKAGING } from './pickings'

/** Returns what was picked for the plan and isn't in production yet, exact to the smallest unit. */
export const leftOf = ({ PickingCount, SumPutCount }: FeedingItem) =>
  unusedOf({ PickingCount, PutCount: SumPutCount })

/** Whether feedings are limited to what was picked. Others come from the tap, or are at the line already. */
export const isPicked = (item: Pick<FeedingItem, 'ItemSource' | 'PickingCount'>) =>
  hasBatches(item) && item.PickingCount > 0

/** Whether some of it was picked, but nothing was fed. */
export const isUnfed = (item: Picking) =>
  isPicked(item) && !item.PutCount && item.ItemType !== PACKAGING

/** Limits the feedings to what is left. A step may list an item twice. */
export function withinLeft(items: FeedingItem[]): FeedingItem[] {
  const left = new Map(items.map((item) => [itemKey(item), Math.max(0, leftOf(item))]))
  return items.map((item) => {
    if (!isPicked(item)) return item
    const rest = left.get(itemKey(item)) ?? 0
    const StepCount = Math.min(item.StepCount, rest)
    left.set(itemKey(item), difference(rest, StepCount))
    return { ...item, StepCount }
  })
}

/** Returns the first item of which this many feedings take more than is left. */
export const firstShortItem = (items: FeedingItem[], times: number) =>
  items.filter(isPicked).find((item) => {
    const same = items.filter((other) => itemKey(other) === itemKey(item))
    const fed = sumOf(same.map(({ StepCount }) => StepCount)).multiply(times)
    return difference(fed, Math.max(0, leftOf(item))) > 0
  })
