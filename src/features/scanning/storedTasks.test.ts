import { expect, test, vi } from 'vitest'
import { SqlHelper, sql } from '@/utils/device/SqlHelper'
import { TaskStatus } from '@/utils/device/taskTables'
import { rowsWith, useStoredTasks } from './storedTasks'

vi.mock('@/platform/database')
vi.mock('@/utils/device/FileLogger')

const { unfinished, submitted } = TaskStatus

test('finished tasks are read as far as the user scrolls, open ones all and without the others', async () => {
  SqlHelper.Init('1_1')
  await SqlHelper.ExecuteSql(sql`INSERT INTO InCollectTask (TaskID, Status)
    WITH RECURSIVE serial(number) AS
      (SELECT 1 UNION ALL SELECT number + 1 FROM serial WHERE number < 150)
    SELECT number, number > 50 FROM serial`)
  const { tasks, load, loadMore } = useStoredTasks((status, some) =>
    rowsWith<{ TaskID: string }>('InCollectTask', status, some),
  )
  const ids = () => tasks.value[submitted].map(({ TaskID }) => Number(TaskID))
  const newest = (count: number) => Array.from({ length: count }, (_, i) => 150 - i)

  expect(await load(unfinished)).toHaveLength(50)
  await load(submitted)
  expect(ids()).toEqual(newest(40))
  await Promise.all([loadMore(submitted), loadMore(submitted)])
  expect(ids()).toEqual(newest(80))
  // The list stays as long as it was after one is deleted.
  await SqlHelper.ExecuteSql(sql`DELETE FROM InCollectTask WHERE TaskID = ${'150'}`)
  await load(submitted)
  expect(ids()).toEqual(newest(81).slice(1))
  for (let i = 0; i < 3; i++) await loadMore(submitted)
  expect(ids()).toEqual(newest(100).slice(1))

  const plan = await SqlHelper.QuerySql<{ detail: string }>(
    sql`EXPLAIN QUERY PLAN SELECT * FROM InCollectTask WHERE Status = ${0} ORDER BY rowid DESC`,
  )
  expect(plan.map(({ detail }) => detail)).toEqual([expect.stringMatching(/^SEARCH .*INDEX/)])
})
