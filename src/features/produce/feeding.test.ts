import { expect, test } from 'vitest'
import type { FeedingItem } from '@/records/produce'
import type { Picking } from '@/records/stock'
import { firstShortItem, isUnfed, leftOf, withinLeft } from './feeding'

const item = (ItemID: string, StepCount: number, PickingCount: number, SumPutCount = 0) =>
  ({ ItemID, StepCount, PickingCount, SumPutCount }) as FeedingItem

test('no feeding takes more than is left, also of an item that a step names twice', () => {
  const flour = item('flour', 0.7, 2.4, 0.3)
  expect(leftOf(flour)).toBe(2.1)
  expect([1, 2].map((thirds) => leftOf(item('sugar', 0, thirds / 3)))).toEqual([1 / 3, 2 / 3])
  expect(leftOf(item('salt', 0, 0.3, 0.1 + 0.2))).toBe(0)
  expect(firstShortItem([flour], 3)).toBeUndefined()
  expect(firstShortItem([flour], 4)).toBe(flour)
  expect(firstShortItem([flour, flour], 2)).toBe(flour)
  expect(firstShortItem([item('sugar', 0, 1, 1.5)], 1)).toBeUndefined()
  expect(firstShortItem([item('salt', 0.1, 0.6, 0.1 + 0.2)], 3)).toBeUndefined()
  expect(firstShortItem([item('yeast', 1 / 3, 4 / 3)], 4)).toBeUndefined()

  const counts = (items: FeedingItem[]) => withinLeft(items).map(({ StepCount }) => StepCount)
  expect(counts([item('flour', 2, 2.4, 0.9), item('flour', 2, 2.4, 0.9)])).toEqual([1.5, 0])
  expect(counts([item('flour', 2, 2.4, 2.1), item('sugar', 1, 1, 1.5)])).toEqual([0.3, 0])
})

test('goods and a material that go by one number are two items', () => {
  const flour = { ...item('12', 2, 2), ItemSource: 'StorageItem' } as FeedingItem
  const dough = { ...item('12', 5, 5), ItemSource: 'ProductItem' } as FeedingItem
  expect(withinLeft([flour, dough])).toEqual([flour, dough])
  expect(firstShortItem([flour, dough], 1)).toBeUndefined()
})

test("water never runs out, and materials that weren't picked keep their count", () => {
  const water = { ...item('water', 3, 2, 6), ItemSource: 'CustomItem' } as FeedingItem
  const items = [water, item('syrup', 3, 0, 6)]
  expect(withinLeft(items)).toEqual(items)
  expect(firstShortItem(items, 2)).toBeUndefined()
})

test.each([
  ['of which nothing was fed', {}, true],
  ['that was fed', { PutCount: 1 }, false],
  ['that was done without', { PickingCount: 0 }, false],
  ['that goes around the goods', { ItemType: '包材' }, false],
  ['from the tap', { ItemSource: 'CustomItem' }, false],
])('production has left over an item %s: %s', (_, given, isLeft) => {
  const flour = { ItemSource: 'StorageItem', ItemType: '原料', PickingCount: 2, PutCount: 0 }
  expect(isUnfed({ ...flour, ...given } as Picking)).toBe(isLeft)
})
