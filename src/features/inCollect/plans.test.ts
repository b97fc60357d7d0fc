import { expect, test, vi } from 'vitest'
import type { ProduceTask } from '@/records/collect'
import type { CodeType } from '@/records/device'
import { SqlHelper, sql } from '@/utils/device/SqlHelper'
import { TaskStatus } from '@/utils/device/taskTables'
import { Post } from '@/utils/servers/request'
import { takePlan, taskOf } from './plans'
import { tasksWith } from './tasks'

vi.mock('@/platform/database')
vi.mock('@/utils/servers/request', () => ({ Post: vi.fn(), ServerFailure: Error }))
vi.mock('@/utils/device/FileLogger')

const plan: ProduceTask = {
  PlanID: 'PP-1.a',
  CreateTime: '2025-03-02 08:00:00',
  BatchNo: '2025030201',
  ProductNum: 1003,
  ProductName: '绿豆饼',
  ProductBrand: '禾溪谷',
  ProductID: 'P1003',
  ProductPackageNum: 2,
  ProductPackage: '2级 1箱:10盒(250g)',
  ProductPackageID: 'G2',
  ProductPackageRatio: '1箱:10盒',
  PackageUnit: '箱',
  Factory: null,
  FactoryID: null,
  Pipeline: '桃酥一线',
  PipelineID: 701,
  Warehouse: '成品库',
  WarehouseID: 405,
  CollectCount: 3,
}
const countedByServer = {
  ProductPackageRatio: null,
  LevelRatio: '1:10',
  LevelCounts: '[{"Level":2,"Count":3},{"Level":1,"Count":30}]',
  TotalCount: 33,
}

test.each<[string, Partial<ProduceTask>, CodeType, number | undefined]>([
  ['package and planned count', {}, '单标签码', 33],
  ['the top level of set labels', {}, '套标签码', 3],
  ['what the server has counted', countedByServer, '自定义码', 33],
  ['the same for set labels', countedByServer, '套标签码', 3],
  ['nothing without a planned count', { CollectCount: 0 }, '单标签码', undefined],
])('a task needs the codes of %s', (_, change, codeType, total) => {
  expect(taskOf({ ...plan, ...change }, codeType)?.TotalCount).toBe(total)
})

test('a plan whose task is on the device already keeps its mark', async () => {
  SqlHelper.Init('1_1')
  const task = taskOf(plan, '单标签码')
  if (!task) throw new Error('no task')
  expect(await takePlan(task)).toBe(true)
  expect(await takePlan(task)).toBe(false)
  expect(vi.mocked(Post).mock.calls.map(([path]) => path)).toEqual([
    '/api/collect/TaskMarkSync',
    '/api/collect/TaskMarkSync',
  ])
})

test('what was submitted of a plan stays on the device until its rest is taken', async () => {
  SqlHelper.Init('1_2')
  const task = taskOf(plan, '单标签码')
  if (!task) throw new Error('no task')
  await takePlan(task)
  await SqlHelper.ExecuteSql(sql`UPDATE InCollectTask SET Status = ${TaskStatus.submitted}`)
  vi.mocked(Post).mockRejectedValueOnce(new Error('taken by others'))
  await expect(takePlan(task)).rejects.toThrow('taken by others')
  expect(await tasksWith(TaskStatus.submitted)).toHaveLength(1)
  expect(await takePlan(task)).toBe(true)
  expect(await tasksWith(TaskStatus.submitted)).toEqual([])
  expect(await tasksWith(TaskStatus.unfinished)).toHaveLength(1)
})
