import { mount } from '@vue/test-utils'
import Vant from 'vant'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import type { AccountInfo } from '@/records/account'
import { configurePages, restartAt } from '@/screen'
import ScreenRoot from '@/screen/ScreenRoot.vue'
import { SetAccountInfo, SetPlatformConfig } from '@/store'
import { SqlHelper } from '@/utils/device/SqlHelper'
import { orgNoteDeletion, orgNoteInsertion } from '@/utils/TaskManager/taskOrgs'
import { createPageCodes, pageCodeTable, pagesWithCodes, usePageScan } from './pageScan'

vi.mock('@/platform/database')
vi.mock('@/utils/device/FileLogger')
vi.mock('@/utils/currentOrg', () => ({ staysInOrg: async () => true }))

const post = vi.fn()

const workIn = (CurrentStoreID: number) =>
  SetAccountInfo({ CurrentStoreID, OrgIDs: [1, 2] } as AccountInfo)

let scan: ReturnType<typeof usePageScan>

configurePages({
  pages: { '/scan': {} },
  tabs: [],
  defaultTitle: '',
  load: async () =>
    defineComponent(() => {
      scan = usePageScan({ head: ref({}), post, trace: async () => 'untraceable' })
      return () => h('p', scan.shown.value.map(({ Code }) => Code).join())
    }),
})

test('codes that earlier versions kept for all organisations only show in their own', async () => {
  SqlHelper.Init('1_1')
  SetPlatformConfig({ EnableStoreOrg: '1' })
  workIn(1)
  await SqlHelper.ExecuteSql([createPageCodes('/scan'), ...orgNoteInsertion('/scan')])
  await SqlHelper.InsertSingle(pageCodeTable('/scan'), {
    Code: 'a',
    Row: '{"Code":"a"}',
    CreateTime: '2026-01-05 08:00:00',
  })

  const screen = mount(ScreenRoot, { global: { plugins: [Vant], stubs: { DragButton: true } } })
  async function expectIn(org: number, codes: string) {
    workIn(org)
    await restartAt('/scan')
    await vi.waitFor(() => expect(screen.get('main p').text()).toBe(codes))
    await new Promise((resolve) => setTimeout(resolve, 50))
    expect(screen.get('main p').text()).toBe(codes)
  }
  await expectIn(2, '')
  await expectIn(1, 'a')

  // Some notes were lost. Then the codes don't belong to where they are corrected.
  await SqlHelper.ExecuteSql(orgNoteDeletion('/scan'))
  await expectIn(2, 'a')
  await scan.add({ Code: 'b' })
  await scan.remove('a')
  await expectIn(1, 'b')

  await scan.clear()
  await scan.add({ Code: 'b' })
  await SqlHelper.ExecuteSql(orgNoteDeletion('/scan?OrgID=1'))
  expect(await pagesWithCodes('/scan')).toEqual([{ OrgID: '1' }])
  await scan.remove('b')
  expect(await pagesWithCodes('/scan')).toEqual([])
  workIn(2)
  await restartAt('/scan')
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(screen.text()).not.toContain('另有扫码记录')
})

test("goods are booked once, even if the rest of the scans can't be read after that", async () => {
  await restartAt('/scan')
  await scan.add({ Code: 'a' })
  post.mockImplementation(async () => {
    vi.spyOn(SqlHelper, 'QuerySql').mockRejectedValueOnce(new Error('malformed'))
  })
  expect(await scan.submit((book) => book({ Codes: ['a'] }))).toBe(true)
  expect(post).toHaveBeenCalledOnce()
})
