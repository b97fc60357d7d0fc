import { expect, test } from 'vitest'
import type { Request } from '../../src/records'
import { salesOrg } from '../company/organisations'
import { staff } from '../company/staff'
import { testServers } from '../testing/testServers'

const { on } = testServers()
const post = on('office')

test('a renamed role keeps its rights and its members', () => {
  const role = () => post('/api/Store/StoreRoles', {}).find(({ RoleID }) => RoleID === 3)
  const holders = () =>
    post('/api/Store/StoreStaffs', {}).filter(({ RoleNames }) => RoleNames === role()?.RoleName)
  const rights = () => post('/api/Store/StoreRoleMenuActions', { RoleID: 3 }).RoleActions
  const [before, granted] = [holders(), rights()]
  expect(before).not.toHaveLength(0)
  post('/api/Store/ModifyStoreRoleName', { RoleID: 3, RoleName: '会计' })
  expect(holders()).toEqual(before)
  expect(rights()).toEqual(granted)
  expect(() => post('/api/Store/AddStoreRole', { RoleName: '会计' })).toThrow('名称已存在')

  const [{ StaffID }] = before
  const rolesOf = () =>
    post('/api/Store/StoreStaffs', {}).find((one) => one.StaffID === StaffID)?.RoleNames
  post('/api/Store/ModifyStaffRoles', { StaffID, RoleIDs: '4,3' })
  expect(rolesOf()).toBe('仓管,会计')
  post('/api/Store/DeleteStoreRole', { RoleName: '会计' })
  expect(rolesOf()).toBe('仓管')
  post('/api/Store/AddStoreRole', { RoleName: '会计' })
  const { RoleID = 0 } = post('/api/Store/StoreRoles', {}).at(-1) ?? {}
  expect(post('/api/Store/StoreRoleMenuActions', { RoleID }).RoleActions).toEqual([])
})

test('only users with all rights can grant them', () => {
  const { world, on } = testServers()
  const post = on('office')
  const [user, { StaffID }] = staff(world)
  const [{ RoleID, RoleName }] = post('/api/Store/StoreRoles', {})
  post('/api/Store/ModifyStaffRoles', { StaffID, RoleIDs: String(RoleID) })
  user.RoleNames = '管理'
  const ways = [
    () => post('/api/Store/ModifyStaffRoles', { StaffID: user.StaffID, RoleIDs: String(RoleID) }),
    () => post('/api/Store/ResetStoreStaffAccountPwd', { StaffID }),
    () => post('/api/Store/CreateStoreStaffAccount', { StaffID, AccountName: 'a', Pwd: 'b' }),
    () => post('/api/Store/DeleteStoreRole', { RoleName }),
  ]
  for (const way of ways) expect(way).toThrow(RoleName)
  const sent = {
    StaffID: user.StaffID,
    StaffName: '沈清',
    RoleNames: RoleName,
  } as unknown as Request<'/api/Store/EditStoreStaff'>
  post('/api/Store/EditStoreStaff', sent)
  post('/api/Store/AddStoreStaff', sent)
  expect(staff(world).filter(({ IsSuper }) => IsSuper)).toHaveLength(1)
})

test('balances follow from the entries', () => {
  const create = { AccountType: '现金', AccountNo: '1', AccountBalance: 1000 }
  post('/api/store/CreateStoreAccount', create)
  const account = () => post('/api/Store/QueryStoreAccounts', { Keyword: '现金' }).ArrayData.at(-1)
  const ID = account()?.ID ?? 0
  const entry = (ChangeAmount: number) =>
    post('/api/store/RecordStoreAccountLog', {
      AccountID: ID,
      PayType: ChangeAmount > 0 ? 1 : 0,
      ChangeAmount,
      LogType: '采购',
      OperatingTime: '2026-01-05 10:00',
    } as Parameters<typeof post<'/api/store/RecordStoreAccountLog'>>[1])
  for (const amount of [-0.1, -0.2]) entry(amount)
  post('/api/store/EditStoreAccount', { ID, AccountBalance: 5, Remark: '柜台' })
  expect(account()).toMatchObject({ AccountBalance: 999.7, Remark: '柜台' })
  entry(0.3)
  expect(post('/api/store/QueryStoreAccountLogstatistics', { InOut: 0, AccountID: ID })).toEqual({
    IncomeAmount: 0.3,
    IncomeCount: 1,
    OutlayAmount: 0.3,
    OutlayCount: 2,
    TotalAmount: 0,
  })

  const accounts = post('/api/Store/QueryStoreAccounts', { PageSize: 100 }).ArrayData
  const { AssetInfo } = post('/api/report/AppHomeStatistics', { Modules: ['AssetInfo'] })
  const money = accounts.reduce((sum, { AccountBalance }) => sum + AccountBalance, 0)
  expect(AssetInfo?.AccountAmount).toBeCloseTo(money)
})

test('a dealer linked individually is linked by region again once that link is removed', () => {
  const org = { OrgID: salesOrg }
  const linkOf = (ID: number) =>
    post('/api/Customer/QueryOrgCustomer', org).ArrayData.find((row) => row.ID === ID)?.LinkType
  const { Customers } = post('api/Customer/QueryOrgCustomerConfigs', org)
  const near = Customers.find(({ Address }) => Address.startsWith('湖北省'))?.ID ?? 0
  const far = Customers.find(({ ID }) => !linkOf(ID))?.ID ?? 0
  post('api/Customer/UpdateOrgCustomers', { ...org, CustomerIDs: [near, far] })
  expect([linkOf(near), linkOf(far)]).toEqual([1, 1])
  for (const CustomerID of [near, far]) post('api/Customer/DelOrgCustomer', { ...org, CustomerID })
  expect([linkOf(near), linkOf(far)]).toEqual([2, undefined])
})
