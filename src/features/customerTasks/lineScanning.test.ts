import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { expect, test, vi } from 'vitest'
import { defineComponent, reactive, ref } from 'vue'
import { configurePages, deliverScan, restartAt, usePage } from '@/screen'
import ScreenRoot from '@/screen/ScreenRoot.vue'
import { defaultSysConfig, SetConfig } from '@/store'
import { createTable, SqlHelper, sql } from '@/utils/device/SqlHelper'
import type { OutCodeRow } from '@/utils/device/taskTables'
import type { ScannedLine } from './lineCounts'
import { type LineScanning, useLineScanning } from './lineScanning'

vi.mock('@/platform/database')
vi.mock('@/utils/device/FileLogger')

type Scanning = ReturnType<typeof useLineScanning<ScannedLine>>

/** Opens a page that collects codes for these lines. */
async function open(lines: ScannedLine[], options: Partial<LineScanning<ScannedLine>>) {
  SqlHelper.Init('1_1')
  await SqlHelper.ExecuteSql([
    sql`DROP TABLE IF EXISTS Codes_t`,
    ...createTable('CodeTable', 'Codes_t'),
  ])
  let scanning: Scanning | undefined
  const page = defineComponent(() => {
    scanning = useLineScanning({
      lines,
      codeTable: 'Codes_t',
      wanted: () => 9,
      purpose: '',
      limitsCount: true,
      ...options,
    })
    usePage().onScan(scanning.take)
    return () => null
  })
  configurePages({ pages: { '/scan': {} }, tabs: [], defaultTitle: '', load: async () => page })
  mount(ScreenRoot, { global: { plugins: [Vant] }, attachTo: document.body })
  await restartAt('/scan')
  await vi.waitFor(() => expect(scanning).toBeDefined())
  return scanning as Scanning
}

const click = (name: string) =>
  vi.waitFor(() => {
    const button = [...document.querySelectorAll('button')].find(
      (one) => one.textContent?.trim() === name,
    )
    expect(button).toBeDefined()
    button?.click()
  })

const lineOf = (ProductPackageID: string) =>
  ({ ProductPackageID, ProductNum: 1, CollectCount: 0 }) as ScannedLine

test('a code is stored as it was scanned, whatever is tapped while it waits', async () => {
  const lines = ['box', 'bag'].map(lineOf)
  const marksPallets = ref(false)
  async function check(code: string) {
    if (code === 'c') marksPallets.value = true
    return undefined
  }
  const scanning = await open(lines, { marksPallets, check: ref(check) })

  await scanning.ExpandMenu(lines[0])
  const scans = ['a', 'b', 'c'].map(deliverScan)
  scanning.ExpandMenu(lines[1])
  await Promise.all([...scans, deliverScan('d')])
  expect(
    await SqlHelper.QuerySql(sql`SELECT Code, ProductPackageID, Stack FROM Codes_t ORDER BY Code`),
  ).toEqual([
    { Code: 'a', ProductPackageID: 'box', Stack: '0' },
    { Code: 'b', ProductPackageID: 'box', Stack: '0' },
    { Code: 'c', ProductPackageID: 'box', Stack: '0' },
    { Code: 'd', ProductPackageID: 'bag', Stack: '1' },
  ])
})

test('after a deletion, the line that is short takes the next code, also if others have the same goods', async () => {
  const lines = reactive(['box', 'bag', 'box'].map((size) => ({ ...lineOf(size), SaleCount: 1 })))
  const scanning = await open(lines, { wanted: () => 1 })
  for (const [i, line] of lines.entries()) {
    await scanning.ExpandMenu(line)
    await deliverScan(`code ${i}`)
    await click('知道了')
  }
  expect(scanning.isComplete.value).toBe(true)

  scanning.corrections.DoDeleteCode({ Code: 'code 0' } as OutCodeRow)
  await click('确定删除')
  await vi.waitFor(() => expect(scanning.openLine.value).toBe(lines[2]))
  expect(lines.map(({ CollectCount }) => CollectCount)).toEqual([1, 1, 0])
})

test('a plain number of another maker is shipped, whatever product its digits seem to name', async () => {
  SetConfig({ ...defaultSysConfig(), CodeType: '自定义码', LimitCodeLength: false })
  const line = lineOf('bag')
  const scanning = await open([line], {})
  await scanning.ExpandMenu(line)
  await deliverScan('81690123456000001701')
  expect(await SqlHelper.QuerySqlScalar(sql`SELECT count(*) FROM Codes_t`)).toBe(1)
  SetConfig(defaultSysConfig())
})
