import { expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { SqlHelper } from '@/utils/SqlHelper'
import { TaskType } from '@/utils/taskTables'
import { keptForAll } from './keptBatches'

vi.mock('@/platform/database')
vi.mock('@/utils/FileLogger')

test('batches that were kept for all users go to the one who has chosen them, or to nobody', async () => {
  const kept = { '0 1001 G2': [] }
  const find = async (Type: 0 | 1) => {
    storage.set('Batches_t', kept)
    const found = await keptForAll({ TaskID: 't', Type })
    expect(storage.get('Batches_t')).toBeUndefined()
    return found
  }
  SqlHelper.Init('1_1')
  await SqlHelper.OpenDB()
  expect(await find(TaskType.fromServer)).toEqual(kept)
  SqlHelper.Init('1_2')
  await SqlHelper.OpenDB()
  expect(await find(TaskType.fromServer)).toBeUndefined()
  expect(await find(TaskType.madeHere)).toEqual(kept)
})
