import { beforeEach, expect, test, vi } from 'vitest'
import type { AccountInfo, Menu, Org } from '@/records/account'
import { back, openPage, replacePage, toast } from '@/screen'
import { SetAccountInfo, SetAppActions, SetOrgs, SetPlatformConfig } from '@/store'
import { ToPage, ToUrl } from './navigation'
import { CheckShowOrg, CurrentStoreID, IsSelfOrg, ToOrgName } from './organisations'
import { CheckAction, CheckMenu } from './rights'

const showToast = vi.hoisted(() => vi.fn())
vi.mock('@/screen', async (original) => ({
  ...(await original<typeof import('@/screen')>()),
  toast: Object.assign(showToast, { bad: showToast }),
  openPage: vi.fn(async () => {}),
  replacePage: vi.fn(async () => {}),
  back: vi.fn(),
}))
vi.mock('./device/FileLogger')
vi.spyOn(console, 'warn').mockReturnValue()

const entry = (MenuName: string, WebUrl: string, Actions?: string[]) => ({
  MenuName,
  WebUrl,
  Actions,
})

beforeEach(() => {
  vi.clearAllMocks()
  SetAppActions([
    {
      MenuName: '销售信息',
      BannerSubMenus: [
        entry('订单', '/pages/Sale/DemandBills', ['审核']),
        entry('客户', '/pages/Sale/Customer?Type=1'),
        entry('手册', 'https://help.example/a?b=1'),
        entry('计划', ''),
      ],
    },
    { MenuName: '企业资料' },
  ] as Menu[])
})

const scanned = 'http://t/?c=1&x=#100% 汉'

test.each<[opened: string | undefined, ...Parameters<typeof ToUrl>]>([
  [undefined, ''],
  ['/pages/A?PageName=', '/pages/A'],
  ['/pages/A?PageName=%E5%8D%95&No=1', '/pages/A', { No: 1 }, '单'],
  [`/pages/A?PageName=&Q=${encodeURIComponent(scanned)}`, '/pages/A', { Q: scanned }],
  [
    `/pages/Tabbar/WebView?Url=${encodeURIComponent('https://x.example/?from=corvapp&No=1')}`,
    'https://x.example/',
    { No: 1 },
  ],
])('ToUrl opens %s', async (opened, ...call) => {
  await ToUrl(...call)
  expect(vi.mocked(openPage).mock.calls).toEqual(opened ? [[opened]] : [])
})

test.each<[result: string, ...Parameters<typeof ToPage>]>([
  ['/pages/Sale/DemandBills?PageName=%E8%AE%A2%E5%8D%95&No=1', '销售信息', '订单', { No: 1 }],
  ['/pages/Sale/Customer?Type=1&PageName=%E5%AE%A2%E6%88%B7', '销售信息', '客户'],
  [
    `/pages/Tabbar/WebView?Url=${encodeURIComponent('https://help.example/a?b=1')}`,
    '销售信息',
    '手册',
    { No: 1 },
  ],
  ['功能未实现', '销售信息', '计划'],
  ['暂无权限', '销售信息', '别的'],
  ['/pages/Company/StoreOrg/index', '企业资料', '组织信息'],
  ['/pages/Tabbar/Demo', 'TEST', 'TEST'],
  ['暂无权限', 'TEST', '组织信息'],
])('ToPage: %s', async (result, ...call) => {
  await ToPage(...call)
  expect([...vi.mocked(openPage).mock.calls, ...vi.mocked(toast).mock.calls]).toEqual([[result]])
})

test('after a success, users without the right to see the list get no refusal', async () => {
  await ToPage('销售信息', '别的', {}, true)
  expect(toast).not.toHaveBeenCalled()
  expect(back).toHaveBeenCalledOnce()
})

test('a page that cannot be opened yet says so', async () => {
  vi.mocked(openPage).mockRejectedValue(new Error('none'))
  vi.mocked(replacePage).mockRejectedValue(new Error('none'))
  await ToPage('销售信息', '手册')
  expect(toast).not.toHaveBeenCalled()
  await ToUrl('/pages/A')
  await ToPage('销售信息', '订单')
  await ToPage('销售信息', '订单', {}, true)
  await ToPage('TEST', 'TEST')
  expect(vi.mocked(toast).mock.calls).toEqual(Array(4).fill(['功能实现中']))
})

test.each([
  ['订单', undefined, true],
  ['订单', '', true],
  ['订单', '审核', true],
  ['订单', '作废', false],
  ['客户', '审核', false],
  ['别的', undefined, false],
])('%s, %s: %s; callers with a callback get no message', (name, actionName, allowed) => {
  const check = (callback?: () => void) =>
    actionName === undefined
      ? CheckMenu('销售信息', name, callback)
      : CheckAction('销售信息', name, actionName, callback)
  const callback = vi.fn()
  expect(check(callback)).toBe(allowed)
  expect(callback).toHaveBeenCalledTimes(allowed ? 1 : 0)
  expect(toast).not.toHaveBeenCalled()
  expect(check()).toBe(allowed)
  expect(toast).toHaveBeenCalledTimes(allowed ? 0 : 1)
})

test.each<[string, Partial<AccountInfo> | null, string, unknown[]]>([
  ['of several organisations', { OrgIDs: [1, 2], CurrentStoreID: 2 }, '1', [true, false, true, 2]],
  ['of one', { OrgIDs: [2], CurrentStoreID: 2 }, '1', [false, false, true, 2]],
  ['a super user', { IsSuper: 1, OrgIDs: [], CurrentStoreID: 1 }, '1', [true, true, false, 1]],
  ['without organisations', { OrgIDs: [1, 2], CurrentStoreID: 2 }, '0', [false, true, true, '']],
  ['signed out', null, '1', [false, false, false, '']],
])('organisations for a user %s', (_, account, EnableStoreOrg, seen) => {
  SetAccountInfo(account as AccountInfo)
  SetPlatformConfig({ EnableStoreOrg })
  SetOrgs([{ StoreID: 2, OrgName: '南湖' }] as Org[])
  expect([CheckShowOrg(), IsSelfOrg('1'), IsSelfOrg(2), CurrentStoreID()]).toEqual(seen)
  expect([ToOrgName('2'), ToOrgName(1), ToOrgName(null)]).toEqual(['南湖', '-未知-', '-未知-'])
})
