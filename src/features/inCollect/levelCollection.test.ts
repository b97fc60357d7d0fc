import { beforeEach, expect, test, vi } from 'vitest'
import { databases } from '@/platform/database'
import type { AccountInfo } from '@/records/account'
import { makeCode } from '@/records/codeLayout'
import { SetAccountInfo } from '@/store'
import { SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import { type CodeRow, type InCollectTask, inCodeTable } from '@/utils/device/taskTables'
import type { Collection } from './collection'
import { levelCollection } from './levelCollection'
import { CalcCodeCount } from './levels'
import { expectedLevel } from './packing'
import { readTask, storeTask } from './tasks'

vi.mock('@/platform/database')
vi.mock('@/utils/device/FileLogger')
vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  agrees: async () => true,
}))

const TaskID = 't'
const codes = table(inCodeTable(TaskID))
let users = 0
let collection: Collection
let task: InCollectTask

/** A pallet takes two cartons of two boxes of two bags: 15 codes, including its own. */
beforeEach(async () => {
  SqlHelper.Init(`1_${++users}`)
  const CodeType = '单标签码'
  const packages = { ProductPackageRatio: '1托盘:2箱:2盒:2袋', CollectCount: 2, CodeType } as const
  const { levels, ...counts } = CalcCodeCount(packages)
  task = { TaskID, CodeType, ...counts, LevelCounts: JSON.stringify(levels) } as InCollectTask
  await storeTask(task)
  collection = levelCollection(task)
})

async function collect(from: number, to: number) {
  for (let number = from; number <= to; number++) await collection.add(`c${number}`)
}
const expected = () => expectedLevel(collection.levels ?? [])
const row = async (code: string) => (await collection.find(code)) as CodeRow
const rows = () => SqlHelper.QuerySql<CodeRow>(sql`SELECT * FROM ${codes}`)
const storedCount = async () => (await readTask(TaskID)).ReallyCollectCount

test('a package of four levels is deleted with all it holds', async () => {
  await collect(1, 19)
  await collection.remove(await row('c15'))
  expect((await rows()).map(({ Code }) => Code)).toEqual(['c16', 'c17', 'c18', 'c19'])
  expect([collection.RealCount.value, await storedCount()]).toEqual([4, 4])
  expect(expected()).toBe(1)
})

test('a package is asked for only while it is full', async () => {
  await collect(1, 6)
  expect(expected()).toBe(3)
  await collection.remove(await row('c3'))
  expect(expected()).toBe(1)
  expect(collection.ScanTips.value).toBe('请继续采集1级包装码')
  await collect(7, 9)
  expect(expected()).toBe(3)

  await collect(10, 17)
  expect(expected()).toBe(4)
  await collection.remove(await row('c17'))
  expect(expected()).toBe(1)
})

test('a code is replaced by one of its own level, and keeps what it holds', async () => {
  await collect(1, 4)
  const box = await row('c3')
  const label = (Level: number) => makeCode({ ProductNum: 0, Level, serial: 9 })
  expect(collection.replacementRefusal(label(2), box)).toBeUndefined()
  expect(collection.replacementRefusal(label(1), box)).toContain('您需要扫描2级码')
  await collection.replace(box, 'new')
  expect((await rows()).map(({ Code, PCode }) => [Code, PCode])).toEqual([
    ['c1', 'new'],
    ['c2', 'new'],
    ['new', '----'],
    ['c4', '----'],
  ])
})

test('a code that could not be stored whole is not counted', async () => {
  await collect(1, 2)
  await SqlHelper.ExecuteSql(sql`CREATE TRIGGER Full BEFORE UPDATE ON ${codes}
    BEGIN SELECT raise(ABORT, 'no space'); END`)
  await expect(collection.add('c3')).rejects.toThrow('no space')
  expect(await rows()).toMatchObject([{ PCode: '----' }, { PCode: '----' }])
  expect([collection.RealCount.value, expected()]).toEqual([2, 2])
})

test('all codes of a top-level package share its pallet, even after a restart', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  SetAccountInfo({ StoreStaffID: 1 } as AccountInfo)
  task.IsUseStack = 1
  for (const [from, to] of [
    [1, 6],
    [7, 15],
    [16, 17],
  ]) {
    collection = levelCollection(task)
    await collection.load()
    await collect(from, to)
    vi.advanceTimersByTime(1)
  }
  vi.useRealTimers()
  const pallets = (await rows()).map(({ Stack }) => Stack)
  expect(new Set(pallets.slice(0, 15)).size).toBe(1)
  expect(pallets[16]).toBe(pallets[15])
  expect(pallets[15]).not.toBe(pallets[0])
})

test('no statement of a scan reads a whole table', async () => {
  await collect(1, 2)
  const run = vi.spyOn(databases, 'run')
  const select = vi.spyOn(databases, 'select')
  await collection.add('c3')
  await collection.add('c3')
  const statements = [...select.mock.calls, ...run.mock.calls].flatMap(([, statement]) => statement)
  expect(statements).toHaveLength(4)
  for (const { sql, values } of statements) {
    const plan = { sql: `EXPLAIN QUERY PLAN ${sql}`, values }
    for (const { detail } of await SqlHelper.QuerySql<{ detail: string }>(plan))
      expect(detail).toMatch(/^SEARCH/)
  }
})
