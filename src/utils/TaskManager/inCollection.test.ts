import { expect, test, vi } from 'vitest'
import { ask } from '@/screen'
import { Post } from '../request'
import { insert, SqlHelper, sql } from '../SqlHelper'
import type { InCollectTask } from '../taskTables'
import { SubmitLevelPreCodeTask } from './inCollection'

vi.mock('@/platform/database')
vi.mock('../FileLogger')
vi.mock('../request', async (original) => ({
  ...(await original<typeof import('../request')>()),
  Post: vi.fn(async () => null),
}))
vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  ask: vi.fn(),
}))

test('a task that the server has taken is recorded again, not submitted again', async () => {
  const task = { TaskID: 't', Status: 0, LevelRatio: '1' } as InCollectTask
  SqlHelper.Init('1_1')
  await SqlHelper.InsertSingle('InCollectTask', { ...task })
  await SqlHelper.CreateTableByTpl('CodeTable', 'Codes_t')
  await SqlHelper.ExecuteSql([
    insert('Codes_t', { Code: 'c' }),
    sql`ALTER TABLE InCollectTask RENAME TO Away`,
  ])
  vi.mocked(ask).mockImplementationOnce(async () => {
    await SqlHelper.ExecuteSql(sql`ALTER TABLE Away RENAME TO InCollectTask`)
    return 'confirmed'
  })

  expect(await SubmitLevelPreCodeTask(task)).toBe(true)
  expect(ask).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ title: '任务已提交成功', confirmText: '重试记录' }),
  )
  expect(Post).toHaveBeenCalledOnce()
  expect(await SqlHelper.QuerySqlScalar(sql`SELECT Status FROM InCollectTask`)).toBe(1)
})
