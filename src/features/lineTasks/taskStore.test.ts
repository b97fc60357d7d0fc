import { expect, test, vi } from 'vitest'
import { SqlHelper } from '@/utils/SqlHelper'
import type { OutTask } from '@/utils/taskTables'
import { taskStore } from './taskStore'

vi.mock('@/platform/database')
vi.mock('@/utils/FileLogger', async (original) => ({
  ...(await original<typeof import('@/utils/FileLogger')>()),
  FileLogger: { tag() {} },
}))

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
