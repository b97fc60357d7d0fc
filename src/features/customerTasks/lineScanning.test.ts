import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { expect, test, vi } from 'vitest'
import { defineComponent, ref } from 'vue'
import { configurePages, deliverScan, restartAt, usePage } from '@/screen'
import ScreenRoot from '@/screen/ScreenRoot.vue'
import { createTable, SqlHelper, sql } from '@/utils/device/SqlHelper'
import type { ScannedLine } from './lineCounts'
import { useLineScanning } from './lineScanning'

vi.mock('@/platform/database')
vi.mock('@/utils/device/FileLogger')

test('a code is stored as it was scanned, whatever is tapped while it waits', async () => {
  SqlHelper.Init('1_1')
  await SqlHelper.ExecuteSql(createTable('CodeTable', 'Codes_t'))
  const lines = ['box', 'bag'].map(
    (ProductPackageID) => ({ ProductPackageID, ProductNum: 1, CollectCount: 0 }) as ScannedLine,
  )
  const marksPallets = ref(false)
  async function check(code: string) {
    if (code === 'c') marksPallets.value = true
    return undefined
  }
  let scanning: ReturnType<typeof useLineScanning<ScannedLine>> | undefined
  const page = defineComponent(() => {
    scanning = useLineScanning({
      lines,
      codeTable: 'Codes_t',
      wanted: () => 9,
      purpose: '',
      limitsCount: true,
      marksPallets,
      check: ref(check),
    })
    usePage().onScan(scanning.take)
    return () => null
  })
  configurePages({ pages: { '/scan': {} }, tabs: [], defaultTitle: '', load: async () => page })
  mount(ScreenRoot, { global: { plugins: [Vant] } })
  await restartAt('/scan')
  await vi.waitFor(() => expect(scanning).toBeDefined())

  await scanning?.ExpandMenu(lines[0])
  const scans = ['a', 'b', 'c'].map(deliverScan)
  scanning?.ExpandMenu(lines[1])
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
