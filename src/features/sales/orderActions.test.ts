import { beforeEach, expect, test, vi } from 'vitest'
import type { AccountInfo, Menu } from '@/records/account'
import { SetAccountInfo, SetAppActions, SetPlatformConfig } from '@/store'
import { actionsForOrder } from './orderActions'

vi.mock('@/utils/servers/request', () => ({}))

const ME = 306
const order = { Status: -1, StoreID: 2001, CreaterID: ME, PrincipalID: '306,307' } as const
const rights = (...Actions: string[]) => {
  const entry = { MenuName: '销售订货单', Actions }
  SetAppActions([{ MenuName: '销售信息', BannerSubMenus: [entry] }] as unknown as Menu[])
}

beforeEach(() => {
  SetAccountInfo({ StoreStaffID: ME, CurrentStoreID: 2001 } as unknown as AccountInfo)
  SetPlatformConfig({})
  rights('结单', '作废', '审核')
})

test('a new order can only be shipped if it needs no audit or settlement first', () => {
  expect(actionsForOrder(order, {})).toEqual(['详情', '销售发货', '作废', '编辑', '审核'])
  const waits = ['详情', '作废', '编辑', '审核']
  expect(actionsForOrder(order, { ProductOrderAudit: '1' })).toEqual(waits)
  expect(actionsForOrder(order, { SaleSettlementOpportunity: '1' })).toEqual(waits)
  SetPlatformConfig({ PreCollection: '1' })
  const actions = actionsForOrder({ ...order, Status: 3 }, { ProductOrderAudit: '1' })
  expect(actions).toEqual(['详情', '指派采集销售', '码激活销售', '结单'])
})

test("only offers what the user's rights, the order's organisation and its state allow", () => {
  rights()
  expect(actionsForOrder({ ...order, Status: -2 }, {})).toEqual(['详情', '编辑'])
  expect(actionsForOrder({ ...order, Status: -2, CreaterID: 1 }, {})).toEqual(['详情'])
  rights('结单', '作废', '审核')
  for (const Status of [4, -3, -11] as const)
    expect(actionsForOrder({ ...order, Status }, {})).toEqual(['详情'])
  SetPlatformConfig({ EnableStoreOrg: '1' })
  expect(actionsForOrder({ ...order, StoreID: 2002 }, {})).toEqual(['详情'])
})
