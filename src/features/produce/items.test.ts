import { expect, test } from 'vitest'
import type { Picking } from '@/records/stock'
import { pairWithPrevious } from './items'

const item = (ItemID: string, PickingCount: number) =>
  ({ ItemSource: 'StorageItem', ItemID, PickingCount }) as Picking

test('a recipe that takes a material twice finds both of its lines again', () => {
  const before = [item('flour', 3), item('sugar', 1), item('flour', 2)]
  const now = [item('flour', 3), item('flour', 2), item('salt', 1)]
  expect(pairWithPrevious(now, before).map(([, line]) => line)).toEqual([
    before[0],
    before[2],
    undefined,
  ])
})
