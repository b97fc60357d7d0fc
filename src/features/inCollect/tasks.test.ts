import { beforeEach, expect, test, vi } from 'vitest'
import { SqlHelper, sql } from '@/utils/device/SqlHelper'
import { type InCollectTask, inCodeTable } from '@/utils/device/taskTables'
import { createTask, editTask, readTask, storeTask, tasksWith } from './tasks'

vi.mock('@/platform/database')
vi.mock('@/utils/device/FileLogger')

let users = 0
let task: InCollectTask
const codes = () => SqlHelper.QueryTableCount(inCodeTable(task.TaskID))

beforeEach(async () => {
  SqlHelper.Init(`1_${++users}`)
  await createTask({
    CreateTime: '2024-03-02 00:00:00',
    BatchNo: '20240302',
    ProductNum: 1001,
    ProductName: '桃酥',
    ProductBrand: '禾溪谷',
    ProductID: 'P1',
    ProductPackageNum: 1,
    ProductPackage: '1级 1袋(500g)',
    ProductPackageID: 'G1',
    ProductPackageRatio: '1袋',
    PackageUnit: '袋',
    Factory: "老王's",
    FactoryID: '1',
    Pipeline: '一线',
    PipelineID: '1',
    Warehouse: '一号库',
    WarehouseID: '1',
    CollectCount: 5,
    TotalCount: 5,
    LevelRatio: '1',
    LevelCounts: '[]',
    CodeType: '单标签码',
  })
  const [stored] = await SqlHelper.QuerySql<InCollectTask>(sql`SELECT * FROM InCollectTask`)
  task = { ...stored, ReallyCollectCount: 1 }
  await SqlHelper.InsertSingle(inCodeTable(task.TaskID), { Code: 'c1' })
})

test('a task without its code table is not stored', async () => {
  await SqlHelper.ExecuteSql(sql`DELETE FROM InCollectTask`)
  await expect(storeTask(task)).rejects.toThrow('already exists')
  expect(await SqlHelper.QueryTableCount('InCollectTask')).toBe(0)
})

test('a task without its code table does not hide others', async () => {
  await storeTask({ ...task, TaskID: 'broken' })
  await SqlHelper.DropTable(inCodeTable('broken'))
  const counts = (await tasksWith(0)).map((found) => [found.TaskID, found.ReallyCollectCount])
  expect(counts).toEqual([
    ['broken', 0],
    [task.TaskID, 1],
  ])
})

test('an edited task keeps its codes, unless they are of another type now', async () => {
  await editTask(task, { ...task, Warehouse: '二号库', WarehouseID: '2' })
  const edited = { ...task, Warehouse: '二号库', WarehouseID: '2' }
  expect(await readTask(task.TaskID)).toEqual(edited)
  expect(await codes()).toBe(1)

  await editTask(task, { ...edited, CodeType: '套标签码' })
  expect(await readTask(task.TaskID)).toEqual({
    ...edited,
    CodeType: '套标签码',
    ReallyCollectCount: 0,
  })
  expect(await codes()).toBe(0)
})
