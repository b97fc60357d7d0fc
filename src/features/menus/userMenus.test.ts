import { expect, test } from 'vitest'
import type { Menu } from '@/records/account'
import { adjustMenus } from './userMenus'

const salesMenu = (...entries: [name: string, group: string][]) =>
  [
    {
      MenuName: '销售信息',
      BannerSubMenus: entries.map(([MenuName, Group]) => ({ MenuName, Group, WebUrl: 'x' })),
      GroupBannerSubMenus: {},
    },
  ] as Menu[]

test.each([
  ['1', '销售发货', 2],
  ['0', '销售发货', 1],
  ['1', '别的', 1],
])(
  'codes are activated when the company does so (%s) and the user ships (%s)',
  (PreCollection, group, count) => {
    const [sales] = adjustMenus(salesMenu(['销售发货单', group]), { PreCollection })
    expect(sales.BannerSubMenus).toHaveLength(count)
    expect(sales).not.toHaveProperty('GroupBannerSubMenus')
  },
)

test.each([
  [{ EnableDealer: '1' }, '/pages/Customer/Index'],
  [{}, '/pages/Customer/CustomerNomal'],
])('with %o, customers are listed at %s', (config, page) => {
  const [sales] = adjustMenus(salesMenu(['客户管理', '客户']), config)
  expect(sales.BannerSubMenus?.[0].WebUrl).toBe(page)
})
