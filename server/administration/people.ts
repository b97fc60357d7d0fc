import type { Request } from '../../src/records'
import type { DeviceAccount } from '../../src/records/people'
import { now } from '../clock'
import { allMenus, rights } from '../company/menus'
import { type Member, makeMember, passwords, persons, staff } from '../company/staff'
import { groups, roles, SUPER } from '../company/teams'
import { type Handlers, type MemberContext, Refusal } from '../handlers'
import { page } from '../paging'
import { newNumber, ownOrganisation, recordHandlers } from '../storedRecords'
import type { World } from '../world'

const member = recordHandlers(staff, 'StaffID', {
  StaffID: newNumber,
  RoleNames: () => null,
  IsGod: () => 0 as const,
})

/** Returns a staff member whose account the user may change. Only super users may change super users. */
function changeable(query: Pick<Member, 'StaffID'>, context: MemberContext) {
  const one = member.read(query, context)
  if (one.IsSuper && !context.member.IsSuper) throw new Refusal(-1, `只有${SUPER}可以变更${SUPER}`)
  return one
}

function addStaff(known: Partial<Member>, context: MemberContext) {
  const joined = makeMember(context.world, {
    StaffName: '',
    Account: null,
    OrgIDs: [ownOrganisation(context)],
    JoinTime: now(),
    ...known,
    RoleNames: null,
    IsGod: 0,
    ID: newNumber(context),
    StaffID: newNumber(context),
  })
  return member.add(joined, context.world)
}

/** Returns the account name. Throws if it belongs to anyone but `owner`. */
function freeAccount(name: string, { world }: MemberContext, owner?: number) {
  const isTaken = staff(world).some((one) => one.Account === name && one.StaffID !== owner)
  if (isTaken) throw new Refusal(-1, '登录账号已被使用')
  return name
}

function search(query: Request<'/api/store/SearchStoreStaffs'>, { world }: MemberContext) {
  const { RoleName, StoreID } = query
  const found = member
    .list(world)
    .filter(
      ({ Source, RoleNames, OrgIDs }) =>
        !Source &&
        (!RoleName || RoleNames?.split(',').includes(RoleName)) &&
        (!StoreID || OrgIDs.includes(Number(StoreID))),
    )
  return page(found, query, ['StaffName', 'StaffPhoneNum'])
}

const deviceAccounts = (world: World): DeviceAccount[] =>
  member
    .list(world)
    .flatMap(({ Source, Account, JoinTime, CurrentStoreID, ...one }) =>
      Source && Account
        ? { ...one, Source, Account, JoinTime: JoinTime ?? '', StoreID: CurrentStoreID }
        : [],
    )

export const people: Handlers = {
  '/api/Store/StoreRoles': (_, { world }) =>
    roles.list(world).map(({ id, name }) => ({ RoleID: id, RoleName: name })),
  '/api/Store/AddStoreRole': ({ RoleName }, { world }) => roles.add(world, RoleName),
  '/api/Store/ModifyStoreRoleName': ({ RoleID, RoleName }, { world }) =>
    roles.rename(world, RoleID, RoleName),
  '/api/Store/DeleteStoreRole': ({ RoleName }, { world }) => roles.remove(world, RoleName),
  '/api/Store/ModifyStaffRoles': ({ StaffID, RoleIDs }, context) => {
    const one = member.read({ StaffID }, context)
    const RoleNames = roles.names(context.world, RoleIDs)
    const isSuper = RoleNames?.split(',').includes(SUPER) ? 1 : 0
    if (isSuper !== one.IsSuper && !context.member.IsSuper) {
      throw new Refusal(-1, `只有${SUPER}可以变更${SUPER}`)
    }
    one.RoleNames = RoleNames
  },
  '/api/Store/StoreRoleMenuActions': ({ RoleID }, { world, origin }) => ({
    AllActions: allMenus(origin),
    RoleActions: rights(world)[Number(RoleID)] ?? [],
  }),
  '/api/Store/SaveStoreRoleMenuActions': ({ RoleID, RoleMenuAction }, { world }) => {
    rights(world)[Number(RoleID)] = RoleMenuAction
  },

  '/api/Store/StoreGroups': (_, { world }) =>
    groups.list(world).map(({ id, name }) => ({ GroupID: id, GroupName: name })),
  '/api/Store/AddStoreGroup': ({ GroupName }, { world }) => groups.add(world, GroupName),
  '/api/Store/ModifyStoreGroupName': ({ GroupID, GroupName }, { world }) =>
    groups.rename(world, GroupID, GroupName),
  '/api/Store/DeleteStoreGroup': ({ GroupName }, { world }) => groups.remove(world, GroupName),
  '/api/Store/ModifyStaffGroups': ({ StaffID, GroupIDs }, context) => {
    member.read({ StaffID }, context).GroupNames = groups.names(context.world, GroupIDs)
  },

  '/api/Store/StoreStaffs': (_, { world }) => staff(world),
  '/api/store/StoreStaff': ({ StaffID }, { world }) => {
    const found = persons(world).find((one) => one.StaffID === Number(StaffID))
    if (!found) throw new Refusal(-1, '员工不存在')
    return found
  },
  '/api/Store/QueryStoreStaffs': search,
  '/api/store/SearchStoreStaffs': search,
  '/api/Store/AddStoreStaff': addStaff,
  '/api/Store/EditStoreStaff': (sent, context) => {
    const one = changeable(sent, context)
    if (one.Account && one.Account === one.StaffPhoneNum && sent.StaffPhoneNum) {
      one.Account = freeAccount(sent.StaffPhoneNum, context, one.StaffID)
    }
    return member.modify(sent, context)
  },
  '/api/Store/DelStoreStaff': (query, context) =>
    member.remove(changeable(query, context), context),

  '/api/Store/CreateStoreStaffAccount': ({ StaffID, AccountName, Pwd }, context) => {
    changeable({ StaffID }, context).Account = freeAccount(AccountName, context, StaffID)
    passwords(context.world)[StaffID] = Pwd
  },
  '/api/Store/ResetStoreStaffAccountPwd': ({ StaffID }, context) => {
    passwords(context.world)[StaffID] = changeable({ StaffID }, context)
      .StaffPhoneNum.replace(/\D/g, '')
      .slice(-6)
  },
  '/api/Store/DelStoreStaffAccount': ({ StaffID }, context) => {
    changeable({ StaffID }, context).Account = null
  },
  '/api/Store/ModifyStoreStaffAccountPwd': ({ StaffID, OldPwd, NewPwd }, { world }) => {
    if (passwords(world)[StaffID] !== OldPwd) throw new Refusal(-1, '旧密码不正确')
    passwords(world)[StaffID] = NewPwd
  },

  '/api/Store/DeviceAccounts': (query, { world }) =>
    page(deviceAccounts(world), query, ['StaffName', 'Account']),
  '/api/store/CreateDeviceAccount': ({ Account, AccountPwd, Remark, ...fields }, context) => {
    const known = { ...fields, Account: freeAccount(Account, context), StoreRemark: Remark }
    passwords(context.world)[addStaff(known, context).StaffID] = AccountPwd
  },
  '/api/store/EditDeviceAccount': ({ Account, Remark, ...fields }, context) => {
    freeAccount(Account, context, fields.StaffID)
    return member.modify({ ...fields, Account, StoreRemark: Remark }, context)
  },
}
