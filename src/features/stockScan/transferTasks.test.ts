import { expect, test, vi } from 'vitest'
import { SqlHelper } from '@/utils/device/SqlHelper'
import { type TransferTask, transferCodeTable, transferTasks } from './transferTasks'

vi.mock('@/platform/database')
vi.mock('@/utils/device/FileLogger')

test('a transfer is only left behind as empty when no code is stored', async () => {
  SqlHelper.Init('1_1')
  const task = { TaskID: 't', CodeCount: 0 } as TransferTask
  await transferTasks.store(task)
  await SqlHelper.InsertSingle(transferCodeTable('t'), { Code: 'a', Stack: '0' })
  await transferTasks.removeEmpty(task)
  expect(await transferTasks.read('t')).toMatchObject({ CodeCount: 1 })

  await SqlHelper.ExecuteSql({ sql: `DELETE FROM "${transferCodeTable('t')}"`, values: [] })
  await transferTasks.removeEmpty(task)
  expect(await transferTasks.read('t')).toBeUndefined()
  // Another page may have removed it already.
  await transferTasks.removeEmpty(task)
})
