import { beforeEach, expect, test, vi } from 'vitest'
import type { AccountInfo } from '@/records/account'
import type { CodeType } from '@/records/device'
import { SetAccountInfo } from '@/store'
import { SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import { type InCollectTask, inCodeTable } from '@/utils/device/taskTables'
import type { Collection } from './collection'
import { labelSetCollection } from './labelSetCollection'
import { levelCollection } from './levelCollection'
import { CalcCodeCount } from './levels'
import { readTask, storeTask } from './tasks'

vi.mock('@/platform/database')
vi.mock('@/utils/device/FileLogger')
vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  agrees: async () => true,
}))

const TaskID = 't'
let users = 0
let collection: Collection
let made = 0

beforeEach(() => {
  SqlHelper.Init(`1_${++users}`)
  SetAccountInfo({ StoreStaffID: 1 } as AccountInfo)
  made = 0
})

async function open() {
  const task = await readTask(TaskID)
  collection = task.CodeType === '套标签码' ? labelSetCollection(task) : levelCollection(task)
  await collection.load()
}

/** Starts a task with cartons of two bags. */
async function begin(CodeType: CodeType, IsUseStack: number) {
  const { levels, ...counts } = CalcCodeCount({
    ProductPackageRatio: '1箱:2袋',
    CollectCount: 99,
    CodeType,
  })
  const LevelCounts = JSON.stringify(levels)
  await storeTask({ TaskID, CodeType, IsUseStack, ...counts, LevelCounts } as InCollectTask)
  await open()
}

async function pack(cartons: number) {
  for (let i = 0; i < cartons; i++) {
    const carton = `c${++made}`
    if (collection.levels) for (const bag of ['a', 'b']) await collection.add(`${carton}${bag}`)
    await collection.add(carton)
  }
}

async function remove(carton: string) {
  const row = await collection.find(carton)
  if (row) await collection.remove(row)
}

/** Returns the cartons on each pallet, in the order in which the pallets were started. */
async function pallets() {
  const rows = await SqlHelper.QuerySql<{ cartons: string }>(
    sql`SELECT group_concat(Code, ' ') AS cartons FROM ${table(inCodeTable(TaskID))}
      WHERE Code NOT LIKE '%a' AND Code NOT LIKE '%b' GROUP BY Stack ORDER BY min(rowid)`,
  )
  return rows.map(({ cartons }) => cartons)
}

const kinds: CodeType[] = ['单标签码', '套标签码']

test.each(kinds)('%s: a full pallet takes no more, whatever the next one takes', async (kind) => {
  await begin(kind, 2)
  await pack(2)
  await collection.resizePallets(3)
  await open()
  await pack(4)
  expect(await pallets()).toEqual(['c1 c2', 'c3 c4 c5', 'c6'])
})

test.each(kinds)('%s: a pallet that was begun takes as many as was said last', async (kind) => {
  await begin(kind, 4)
  await pack(2)
  for (const size of [1, 0, 3]) await collection.resizePallets(size)
  await pack(2)
  expect(await pallets()).toEqual(['c1 c2 c3', 'c4'])
})

test.each(kinds)(
  '%s: a deleted package leaves its place on the latest pallet alone',
  async (kind) => {
    await begin(kind, 2)
    await pack(2)
    await collection.resizePallets(3)
    await remove('c2')
    await pack(2)
    expect(await pallets()).toEqual(['c1 c3', 'c4'])
    await remove('c1')
    await pack(3)
    expect(await pallets()).toEqual(['c3', 'c4 c5 c6', 'c7'])
  },
)

test.each(kinds)('%s: a package without a pallet closes the one before it', async (kind) => {
  await begin(kind, 4)
  await pack(2)
  for (const size of [0, 4]) {
    await collection.resizePallets(size)
    await pack(1)
    await open()
  }
  expect(await pallets()).toEqual(['c1 c2', 'c3', 'c4'])
  await remove('c4')
  await remove('c3')
  await pack(3)
  expect(await pallets()).toEqual(['c1 c2 c5 c6', 'c7'])
})

test.each(kinds)(
  '%s: a mistyped size closes no pallet, even if the page was left',
  async (kind) => {
    await begin(kind, 4)
    await pack(2)
    await collection.resizePallets(2)
    await open()
    await collection.resizePallets(3)
    await pack(2)
    expect(await pallets()).toEqual(['c1 c2 c3', 'c4'])
  },
)

test('the contents of a package share its pallet, even if the size shrinks meanwhile', async () => {
  await begin('单标签码', 3)
  await pack(1)
  await collection.add('bag')
  await collection.resizePallets(1)
  for (const code of ['other', 'box', 'next']) await collection.add(code)
  const stacks = []
  for (const code of ['c1', 'bag', 'other', 'box', 'next'])
    stacks.push((await collection.find(code))?.Stack)
  const [first, , , , last] = stacks
  expect(stacks).toEqual([first, first, first, first, last])
  expect(last).not.toBe(first)
})
