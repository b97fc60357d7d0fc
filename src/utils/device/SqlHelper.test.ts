import { beforeEach, expect, test, vi } from 'vitest'
import { databases } from '@/platform/database'
import { tell } from '@/screen'
import { FileLogger } from './FileLogger'
import { createTable, insert, SqlHelper, sql, table } from './SqlHelper'

vi.mock('@/platform/database')
vi.mock('./FileLogger')
vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  tell: vi.fn(),
}))
const log = vi.mocked(FileLogger.tag)

let users = 0
beforeEach(() => {
  log.mockClear()
  SqlHelper.Init(`1_${++users}`)
})

// Android adds a table of its own.
const tables = async () =>
  (await SqlHelper.QuerySql(sql`SELECT name FROM sqlite_master WHERE type = 'table'`))
    .map(({ name }) => name)
    .filter((name) => name !== 'android_metadata')

test('a new user can work at once, with two empty task tables', async () => {
  expect(await SqlHelper.QueryTableCount('InCollectTask')).toBe(0)
  expect(await tables()).toEqual(['InCollectTask', 'OutCollectTask'])
  expect(log.mock.calls.map(([, message]) => message)).toEqual([
    `_doc/1_${users}.db [InCollectTask]初始化完成`,
    `_doc/1_${users}.db [OutCollectTask]初始化完成`,
  ])
})

test('an app killed before it made the tables makes them at the next start', async () => {
  await databases.open('killed')
  await databases.close('killed')
  SqlHelper.Init('killed')
  expect(await tables()).toEqual(['InCollectTask', 'OutCollectTask'])
})

test('a database that holds any table is left as it is', async () => {
  await databases.open('old')
  await databases.run('old', [sql`CREATE TABLE DelaySaleCode (TaskID text)`])
  await databases.close('old')
  SqlHelper.Init('old')
  expect(await tables()).toEqual(['DelaySaleCode'])
})

test('calls run in their order without waiting', async () => {
  SqlHelper.CreateTableByTpl('CodeTable', 'Codes_1')
  SqlHelper.InsertSingle('Codes_1', { Code: 'a', Level: 1 })
  SqlHelper.InsertBatch('Codes_1', [{ Code: 'b' }, { Code: 'c' }])
  const before = SqlHelper.QueryTableCount('Codes_1')
  SqlHelper.ExecuteSql(sql`DELETE FROM Codes_1 WHERE Code = ${'a'}`)
  expect([await before, await SqlHelper.QueryTableCount('Codes_1')]).toEqual([3, 2])
})

test('values and names never become part of a statement', async () => {
  const name = `Codes_x"; DROP TABLE 'InCollectTask'`
  const Code = `O'Hara"; DROP TABLE InCollectTask; --`
  await SqlHelper.CreateTableByTpl('CodeTable', name)
  await SqlHelper.InsertSingle(name, { Code, Level: 2, PCode: null, Stack: undefined })
  expect(
    await SqlHelper.QuerySqlFirst(
      sql`SELECT Code, Level, PCode, Stack FROM ${table(name)} WHERE Code = ${Code} AND Level = ${2}`,
    ),
  ).toEqual({ Code, Level: 2, PCode: null, Stack: null })
  expect(await tables()).toContain('InCollectTask')
})

test('a column decides how a value is stored', async () => {
  await SqlHelper.InsertSingle('InCollectTask', { TaskID: 7, ProductNum: '0012', FactoryID: 3 })
  expect(
    await SqlHelper.QuerySqlFirst(sql`SELECT TaskID, ProductNum, FactoryID FROM InCollectTask`),
  ).toEqual({ TaskID: '7', ProductNum: 12, FactoryID: '3' })
})

test('a query without rows', async () => {
  const none = sql`SELECT TaskID FROM InCollectTask`
  expect(await SqlHelper.QuerySql(none)).toEqual([])
  expect(await SqlHelper.QuerySqlFirst(none)).toBeNull()
  expect(await SqlHelper.QuerySqlScalar(none)).toBeNull()
})

test('statements of one list happen together or not at all', async () => {
  const task = insert('InCollectTask', { TaskID: 't' })
  await expect(
    SqlHelper.ExecuteSql([task, ...createTable('CodeTable', 'Codes_t'), task]),
  ).rejects.toThrow('UNIQUE')
  expect(await SqlHelper.QueryTableCount('InCollectTask')).toBe(0)
  expect(await SqlHelper.ExecuteSql([task, ...createTable('CodeTable', 'Codes_t')])).toBe(true)
})

test('a failing statement is logged and fails its caller only', async () => {
  await expect(SqlHelper.DropTable('Codes_0')).rejects.toThrow('no such table: Codes_0')
  expect(log).toHaveBeenLastCalledWith(
    '【数据库】',
    expect.stringMatching(/^执行异常:\r\nDROP TABLE "Codes_0"\r\n{.*no such table.*}$/),
  )
  await expect(SqlHelper.QuerySql(sql`SELECT 1 FROM Codes_0`)).rejects.toThrow('no such table')
  expect(log).toHaveBeenLastCalledWith('【数据库】', expect.stringMatching(/^查询异常:\r\nSELECT/))
  await expect(SqlHelper.InsertBatch('InCollectTask', [])).rejects.toThrow('执行错误：')
  expect(await SqlHelper.QueryTableCount('InCollectTask')).toBe(0)
})

test.each([
  ['a full phone', 'database or disk is full (code 13 SQLITE_FULL)', '勿清除本应用的数据'],
  ['damage', 'querySQL finalize failed rc: 11 message: database disk image is malformed', '先提交'],
  ['a lost connection', 'No available connection for database 1_2', '请重试'],
])('users are told about %s once for each tap', async (_, failure, advice) => {
  const select = vi.spyOn(databases, 'select').mockRejectedValue(new Error(failure))
  vi.mocked(tell).mockClear()
  const query = () => expect(SqlHelper.QuerySql(sql`SELECT 1`)).rejects.toThrow(failure)
  for (const taps of [1, 2]) {
    dispatchEvent(new Event('pointerdown'))
    await Promise.all([query(), query()])
    await vi.waitFor(() => expect(tell).toHaveBeenCalledTimes(taps))
    await query()
  }
  expect(tell).toHaveBeenCalledTimes(2)
  expect(tell).toHaveBeenCalledWith(
    expect.objectContaining({ message: expect.stringContaining(advice) }),
  )
  select.mockRestore()
})

test('a database whose connection gets lost is opened again by the next call', async () => {
  await SqlHelper.InsertSingle('InCollectTask', { TaskID: 'kept' })
  await databases.close(SqlHelper.dbName)
  await expect(SqlHelper.QueryTableCount('InCollectTask')).rejects.toThrow()
  expect(await SqlHelper.QueryTableCount('InCollectTask')).toBe(1)
})

test('each user has their own tasks, and finds them again after another user', async () => {
  const first = SqlHelper.dbName
  SqlHelper.InsertSingle('InCollectTask', { TaskID: 'mine' })
  SqlHelper.Init('another')
  expect(await SqlHelper.QueryTableCount('InCollectTask')).toBe(0)
  const mine = sql`SELECT * FROM InCollectTask WHERE TaskID = 'mine'`
  expect(await SqlHelper.UsersWith(mine)).toEqual([first])
  SqlHelper.Init(first)
  expect(await SqlHelper.QueryTableCount('InCollectTask')).toBe(1)
})

test('a reset deletes the tasks and starts with empty tables', async () => {
  await SqlHelper.InsertSingle('InCollectTask', { TaskID: 'gone' })
  await SqlHelper.CloseDB()
  await SqlHelper.ReStore(SqlHelper.dbName)
  expect(await SqlHelper.QueryTableCount('InCollectTask')).toBe(0)
  expect(log).toHaveBeenCalledWith('【数据库】', `删除成功:${SqlHelper.dbPath}`)
})

test('the next unpacked codes are found without reading the packed ones', async () => {
  await SqlHelper.CreateTableByTpl('CodeTable', 'Codes_2')
  const plan = await SqlHelper.QuerySql<{ detail: string }>(
    sql`EXPLAIN QUERY PLAN UPDATE Codes_2 SET PCode = ${'b'} WHERE PCode = '----' AND Level = ${1}`,
  )
  expect(plan[0].detail).toContain('USING INDEX Codes_2_Unpacked')
})
