import { expect, test } from 'vitest'
import type { StoragePicking } from '@/records/materialStock'
import { pickedMaterial } from './materialCards'

test.each([
  [0.24, 0, '0.24 袋', '0 袋'],
  [400, 0, '2 托', '0 托'],
  [2, 0.1, '2 袋', '0.1 袋'],
])('shows the use of %d picked bags in one unit', (count, LossCount, picked, lost) => {
  const flour = { StorageItemLevel: 2, Unit: '袋', Level2Unit: '托', Level2To1Count: 200 }
  const counts = { SingleAmount: 1, PickingCount: count, PutCount: count, LossCount }
  const { state, facts } = pickedMaterial({
    ...flour,
    ...counts,
    GiveBackCount: LossCount,
  } as StoragePicking)
  expect(state).toBe(picked)
  expect(facts).toMatchObject({ 投料: picked, 损耗: lost, 退料: lost })
})
