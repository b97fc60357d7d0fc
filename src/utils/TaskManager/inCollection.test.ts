import { expect, test, vi } from 'vitest'
import type { AccountInfo } from '@/records/account'
import type { SetLabel } from '@/records/collect'
import { ask } from '@/screen'
import { SetAccountInfo } from '@/store'
import { insert, SqlHelper, sql } from '../device/SqlHelper'
import type { InCollectTask } from '../device/taskTables'
import { Post } from '../servers/request'
import { SubmitLevelPreCodeTask, SubmitNomalCodeTask } from './inCollection'

vi.mock('@/platform/database')
vi.mock('../device/FileLogger')
vi.mock('../servers/request', async (original) => ({
  ...(await original<typeof import('../servers/request')>()),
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

test('contents of a package keep its pallet, even if pallets were switched off since', async () => {
  const task = { TaskID: 'p', Status: 0, LevelRatio: '1:1:2', IsUseStack: 0 } as InCollectTask
  SqlHelper.Init('1_2')
  await SqlHelper.InsertSingle('InCollectTask', { ...task })
  await SqlHelper.CreateTableByTpl('CodeTable', 'Codes_p')
  const codes = ['bag box 1', 'other box 1 A', 'box carton 2 A', 'carton ---- 3']
  await SqlHelper.ExecuteSql(
    codes.map((code) => {
      const [Code, PCode, Level, Stack = ''] = code.split(' ')
      return insert('Codes_p', { Code, PCode, Level: Number(Level), Stack })
    }),
  )
  const sentPallets = async () => {
    await SubmitNomalCodeTask(task)
    return JSON.stringify(vi.mocked(Post).mock.lastCall).match(/"Stack":"\w*"/g)
  }
  expect(await sentPallets()).toEqual(Array(4).fill('"Stack":""'))
  await SqlHelper.ExecuteSql(sql`UPDATE Codes_p SET Stack = 'B' WHERE Code = 'carton'`)
  expect(await sentPallets()).toEqual(Array(4).fill('"Stack":"B"'))
})

test('set labels keep their pallets, even if pallets were switched off since', async () => {
  const task = { TaskID: 's', Status: 0, LevelRatio: '1', IsUseStack: 0 } as InCollectTask
  SqlHelper.Init('1_3')
  SetAccountInfo({ StoreStaffID: 1 } as AccountInfo)
  await SqlHelper.InsertSingle('InCollectTask', { ...task })
  await SqlHelper.CreateTableByTpl('CodeTable', 'Codes_s')
  await SqlHelper.ExecuteSql(['a', 'b'].map((Code) => insert('Codes_s', { Code, Stack: '' })))
  const expectSent = async (Codes: SetLabel[]) => {
    await SubmitLevelPreCodeTask(task)
    const request = expect.objectContaining({ Codes })
    expect(Post).toHaveBeenLastCalledWith(expect.anything(), request, expect.anything())
  }
  await expectSent([{ Code: 'a' }, { Code: 'b' }])
  await SqlHelper.ExecuteSql(sql`UPDATE Codes_s SET Stack = '1号托盘' WHERE Code = 'a'`)
  const Stack = expect.stringMatching(/^\w{8,}$/)
  await expectSent([
    { Code: 'a', Stack },
    { Code: 'b', Stack: '' },
  ])
})
