import { expect, test, vi } from 'vitest'
import { SqlHelper, sql } from '@/utils/device/SqlHelper'
import type { OutTask } from '@/utils/device/taskTables'
import { taskStore } from './taskStore'

vi.mock('@/platform/database')
vi.mock('@/utils/device/FileLogger')

const line = (ProductNum: number, ProductPackageID: string) => ({ ProductNum, ProductPackageID })

test('an edited task loses the codes of the lines that are gone, and of no others', async () => {
  SqlHelper.Init('1_1')
  const tasks = taskStore<OutTask>('OutCollectTask')
  const [box, bag, other] = [line(1, 'box'), line(1, 'bag'), line(2, 'box')]
  const task = { TaskID: 't', Status: 0, Type: 0, Saler: 'A', Products: [box, bag, other] }
  await tasks.store(task as OutTask)
  await SqlHelper.InsertBatch(
    'Codes_t',
    task.Products.map((of, Code) => ({ ...of, Code, Stack: '0' })),
  )

  await tasks.edit({ ...task, Saler: 'B', Products: [other, box] } as OutTask)
  expect(await tasks.read('t')).toMatchObject({
    Saler: 'B',
    Products: [
      { ...other, CollectCount: 1 },
      { ...box, CollectCount: 1 },
    ],
  })
  expect(await SqlHelper.QueryTableCount('Codes_t')).toBe(2)
})

test('a task that is submitted while its form is stored stays submitted', async () => {
  SqlHelper.Init('1_2')
  const tasks = taskStore<OutTask>('OutCollectTask')
  const task = { TaskID: 't', Status: 0, Type: 0, Products: [line(1, 'box')] }
  await tasks.store(task as OutTask)
  const storing = tasks.edit(task as OutTask)
  await SqlHelper.ExecuteSql(sql`UPDATE OutCollectTask SET Status = 1`)
  await storing
  expect(await tasks.statusOf('t')).toBe(1)
})

test('a task that no longer collects codes begins at 0, and finds them when it does again', async () => {
  SqlHelper.Init('1_3')
  const tasks = taskStore<OutTask>('OutCollectTask', ({ CollectModel }) => CollectModel === 1)
  const box = line(1, 'box')
  const task = { TaskID: 's', Status: 0, Type: 0, CollectModel: 1, Products: [box] }
  await tasks.store(task as OutTask)
  await SqlHelper.InsertSingle('Codes_s', { ...box, Code: 'a', Stack: '0' })
  for (const [CollectModel, CollectCount] of [
    [0, 0],
    [1, 1],
  ]) {
    const stored = (await tasks.read('s')) as OutTask
    await tasks.edit({ ...stored, CollectModel } as OutTask)
    expect(await tasks.read('s')).toMatchObject({ Products: [{ CollectCount }] })
  }
})

test.each([
  [1, [1, 0]],
  [3, [2, 1]],
  [4, [2, 2]],
])('of %i boxes, two lines that ask for 2 and 1 get %j', async (count, expected) => {
  SqlHelper.Init(`2_${count}`)
  const tasks = taskStore<OutTask>('OutCollectTask')
  const box = line(1, 'box')
  const Products = [2, 1].map((SaleCount) => ({ ...box, SaleCount }))
  await tasks.store({ TaskID: 'g', Status: 0, Type: 1, Products } as OutTask)
  const codes = Array.from({ length: count }, (_, Code) => ({ ...box, Code, Stack: '0' }))
  await SqlHelper.InsertBatch('Codes_g', codes)
  const counts = (await tasks.read('g'))?.Products.map(({ CollectCount }) => CollectCount)
  expect(counts).toEqual(expected)
})

test('codes that an earlier version kept in the line of a mixed scan are moved once', async () => {
  SqlHelper.Init('3_1')
  const tasks = taskStore<OutTask>('OutCollectTask')
  const Products = [{ ProductID: 'Chaos', CollectCount: 2, Codes: [{ Code: 'a' }, { Code: 'b' }] }]
  const row = { TaskID: 'm', Status: 0, Type: -1, ProductsJson: JSON.stringify(Products) }
  await SqlHelper.InsertSingle('OutCollectTask', row)
  expect(await tasks.read('m')).toMatchObject({ Products: [{ CollectCount: 2 }] })
  await tasks.dropCode('m', 'a')
  expect((await tasks.read('m'))?.Products).toEqual([{ ProductID: 'Chaos', CollectCount: 1 }])
})
