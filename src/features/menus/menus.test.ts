import { beforeEach, expect, test } from 'vitest'
import type { AccountInfo, Menu } from '@/records/account'
import { SetAccountInfo, SetAppActions, SetPlatformConfig } from '@/store'
import { applicationMenus } from './applicationMenus'
import { groupEntries } from './groups'

const entry = (MenuName: string, Group?: string) => ({ MenuName, Icon: '', Group })
const names = (groups: ReturnType<typeof groupEntries>) =>
  groups.map(({ heading, entries }) => [heading, ...entries.map((e) => e.MenuName)])

test('entries of a group stay together, after those without a group', () => {
  const entries = [
    entry('1', 'A'),
    entry('2', 'B'),
    entry('3', 'A'),
    entry('4', 'Default'),
    entry('5'),
  ]
  expect(names(groupEntries(entries))).toEqual([
    ['', '5'],
    ['A', '1', '3'],
    ['B', '2'],
    ['', '4'],
  ])
})

beforeEach(() => {
  SetAppActions([
    { MenuName: '企业资料', Platform: '', BannerSubMenus: [entry('企业信息', '基础信息')] },
    { MenuName: '平台', Platform: 'Web', BannerSubMenus: [entry('x', 'X')] },
  ] as Menu[])
})

test.each([
  [1, '1', ['企业信息', '组织信息']],
  [0, '1', ['企业信息']],
  [1, '0', ['企业信息']],
])(
  'a super user (%i) of a company with organisations (%s) gets their list',
  (IsSuper, EnableStoreOrg, entries) => {
    SetAccountInfo({ IsSuper } as AccountInfo)
    SetPlatformConfig({ EnableStoreOrg })
    const [company, web] = applicationMenus()
    expect(names(company.GroupSubs)).toEqual([['基础信息', ...entries]])
    expect(web.GroupSubs).toEqual([])
  },
)
