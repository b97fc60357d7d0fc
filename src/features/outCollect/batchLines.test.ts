import { expect, test, vi } from 'vitest'
import { SqlHelper, sql } from '@/utils/device/SqlHelper'
import type { OutTask } from '@/utils/device/taskTables'
import { useBatchLines } from './batchLines'

const page = vi.hoisted(() => ({ loading: Promise.resolve() as Promise<unknown> }))

vi.mock('@/platform/database')
vi.mock('@/utils/device/FileLogger')
vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  usePage: () => ({
    onLoad(load: () => Promise<unknown>) {
      page.loading = load()
    },
    betweenScans: (work: () => unknown) => work(),
    onUnload() {},
  }),
}))

const line = (ProductPackageID: string) => ({
  ProductNum: 1,
  ProductPackageID,
  ProductPackageRatio: '1盒',
})

test('chosen batches stay with their goods when another line has been removed', async () => {
  SqlHelper.Init('1_1')
  const task = (...goods: string[]) =>
    ({ TaskID: 't', Products: goods.map(line) }) as unknown as OutTask
  const chosen = (lines: ReturnType<typeof useBatchLines>) =>
    lines.map(({ CollectItems }) => CollectItems.map(({ Code }) => Code).join())
  const before = useBatchLines(task('bag', 'box', 'box'))
  await page.loading
  for (const [place, Code] of ['a', 'b', 'c'].entries())
    before[place].CollectItems = [
      { Code, ProducePlanID: '', ProduceBatchNo: '', ProductStorageItems: [] },
    ]
  await vi.waitFor(async () =>
    expect(await SqlHelper.QuerySqlScalar(sql`SELECT Batches FROM ChosenBatches`)).toContain('"c"'),
  )
  const after = useBatchLines(task('box', 'box', 'tin'))
  await page.loading
  expect(chosen(after)).toEqual(['b', 'c', ''])
})
