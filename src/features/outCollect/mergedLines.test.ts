import { expect, test } from 'vitest'
import type { OutTask, SaleLine } from '@/utils/device/taskTables'
import { MergeTaskItems, selectNextPart } from './mergedLines'

const line = (ProductPackageID: string, SaleCount: number) =>
  ({ ProductNum: 1, ProductPackageID, SaleCount, CollectCount: 0 }) as SaleLine

test('a pallet that brings more than its customer wants leaves the next scans to others', () => {
  const tasks = ['A', 'B'].map(
    (Saler) => ({ Saler, Products: [line('box', 1.1), line(Saler, 1)] }) as OutTask,
  )
  const items = MergeTaskItems(tasks)
  expect(items.map(({ SaleCount }) => SaleCount)).toEqual([2.2, 1, 1])
  const [box] = items
  tasks[0].Products[0].CollectCount = 10
  expect(selectNextPart(box)).toBe(true)
  expect(box).toMatchObject({ CollectCount: 10, Selected: { task: { Saler: 'B' } } })
  tasks[1].Products[0].CollectCount = 1.1
  expect(selectNextPart(box)).toBe(false)
})
