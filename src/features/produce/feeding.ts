import type { FeedingItem } from '@/records/produce'
import type { Picking } from '@/records/stock'
import { $c, sumOf } from '@/utils/exact'
import { hasBatches, itemKey } from './items'
import { PACKAGING } from './pickings'

/** What was picked for the plan and is not in production yet, to the last unit. */
export const leftOf = ({ PickingCount, SumPutCount }: FeedingItem) =>
  $c(PickingCount).subtract(SumPutCount).value

/** Whether a feeding can only take what was picked. The rest comes from the tap, or lies at the line already. */
export const isPicked = (item: Pick<FeedingItem, 'ItemSource' | 'PickingCount'>) =>
  hasBatches(item) && item.PickingCount > 0

/** Whether production was given some of it, and has fed none. */
export const isUnfed = (item: Picking) =>
  isPicked(item) && !item.PutCount && item.ItemType !== PACKAGING

/** The items with no more of each than is left; a step may name one twice. */
export function withinLeft(items: FeedingItem[]): FeedingItem[] {
  const left = new Map(items.map((item) => [itemKey(item), Math.max(0, leftOf(item))]))
  return items.map((item) => {
    if (!isPicked(item)) return item
    const rest = left.get(itemKey(item)) ?? 0
    const StepCount = Math.min(item.StepCount, rest)
    left.set(itemKey(item), $c(rest).subtract(StepCount).value)
    return { ...item, StepCount }
  })
}

/** The first item of which so many feedings take more than is left. */
export const exceeded = (items: FeedingItem[], times: number) =>
  items.filter(isPicked).find((item) => {
    const same = items.filter((other) => itemKey(other) === itemKey(item))
    const once = sumOf(same.map(({ StepCount }) => StepCount))
    return once.multiply(times).value > Math.max(0, leftOf(item))
  })
