import { expect, test } from 'vitest'
import type { AccountInfo, Menu } from '@/records/account'
import type { ProductStorageTransferApplyBill } from '@/records/productStock'
import { SetAccountInfo, SetAppActions } from '@/store'
import { actionsForApplication } from './applications'

const transfers = [
  { MenuName: '产品及库存', BannerSubMenus: [{ MenuName: '产品调拨' }] },
] as unknown as Menu[]
const [own, other, third] = [1, 2, 3]

test.each<[InStoreID: number, OutStoreID: number, Partial<AccountInfo>, Menu[], actions: object]>([
  [own, other, { IsSuper: 1 }, transfers, { [-1]: ['撤销申请', '申请单详情'] }],
  // Between warehouses of the same organisation.
  [own, own, { IsSuper: 1 }, transfers, { [-1]: ['撤销申请', '申请单详情'] }],
  [other, own, { RoleNames: '销售,仓管员' }, transfers, { [-1]: ['申请单审核'], 1: ['扫码调拨'] }],
  [other, own, { IsSuper: 1 }, transfers, { [-1]: ['申请单审核'], 1: ['扫码调拨'] }],
  [other, own, { RoleNames: '销售' }, transfers, { [-1]: ['申请单审核'] }],
  [other, own, { IsSuper: 1 }, [], { [-1]: ['申请单审核'] }],
  [other, third, { IsSuper: 1 }, transfers, {}],
])(
  'an application from %i to %i offers %o only their own actions',
  (into, from, account, menus, actions) => {
    SetAccountInfo({ CurrentStoreID: own, ...account } as AccountInfo)
    SetAppActions(menus)
    const offered = [-3, -2, -1, 0, 1, 2].flatMap((BillStatus) => {
      const bill = { InStoreID: into, OutStoreID: from, BillStatus }
      const names = actionsForApplication(bill as ProductStorageTransferApplyBill)
      return names.length ? [[BillStatus, names]] : []
    })
    expect(Object.fromEntries(offered)).toEqual(actions)
  },
)
