import { menusOf } from './company/menus'
import { company, factoryOrg, organisations } from './company/organisations'
import { settings } from './company/settings'
import { staff } from './company/staff'
import { type Handlers, Refusal, type Signed, type Visit } from './handlers'
import { page } from './paging'
import { type World, worldState } from './world'

/** Every account of the demo company has it. */
const PASSWORD = 'demo'

/** Who is signed in, and on which device, by token. */
const logins = worldState<Record<string, { account: string; device: string }>>('logins', () => ({}))

export function signedIn(world: World, token: string): Pick<Signed, 'member' | 'device'> {
  const login = logins(world)[token]
  const member = login && staff(world).find(({ Account }) => Account === login.account)
  if (!member) throw new Refusal(-1001, '登录凭证已失效')
  return { member, device: login.device }
}

export const signOut = (world: World, token: string) => void delete logins(world)[token]

export const authentication: Handlers<Visit> = {
  '/api/StoreAccount/login': ({ AccountName, AccountPwd, DeviceID }, { world, origin }) => {
    const known = staff(world).some(({ Account }) => Account && Account === AccountName)
    if (!known || AccountPwd !== PASSWORD) throw new Refusal(-202, '账号或密码错误，请重新输入')
    const Token = crypto.randomUUID()
    logins(world)[Token] = { account: AccountName, device: DeviceID }
    return { Token, TSHost: origin }
  },
}

export const account: Handlers = {
  '/api/store/StoreAndAccountInfo': (_, { world, origin, member }) => {
    const { StaffPhoneNum, StaffID, StaffName, RoleNames, GroupNames } = member
    const { IsSuper, IsGod, OrgIDs, CurrentStoreID } = member
    const divided = settings(world).EnableStoreOrg === '1'
    return {
      StoreInfo: { ...company, TerminalServer: origin },
      AccountInfo: {
        StoreID: company.StoreID,
        StoreStaffID: StaffID,
        StaffID,
        StaffName,
        PhoneNum: StaffPhoneNum,
        RoleNames: RoleNames ?? '',
        GroupNames: GroupNames ?? '',
        IsSuper,
        IsGod,
        OrgIDs: divided ? OrgIDs : [factoryOrg],
        CurrentStoreID: divided ? CurrentStoreID : factoryOrg,
      },
    }
  },
  '/api/store/StoreSettingByKey': ({ SKey }, { world }) => {
    const SValue = settings(world)[SKey]
    return SValue === undefined ? null : { SKey, SValue }
  },
  '/api/store/StoreSettingByKeys': ({ SKeys }, { world }) =>
    SKeys.split(',').flatMap((SKey) => {
      const SValue = settings(world)[SKey]
      return SValue === undefined ? [] : { SKey, SValue }
    }),
  '/api/Store/StoreSettingObjByKeys': ({ SKeys }, { world }) =>
    Object.fromEntries(
      SKeys.split(',').flatMap((key) => {
        const value = settings(world)[key]
        return value === undefined ? [] : [[key, value]]
      }),
    ),
  '/api/store/QueryStoreOrgs': (query) => page(organisations, query, ['OrgName', 'OrgAddress']),
  '/api/Store/SwitchAccountCurrentStore': ({ OrgID }, { member }) => {
    const allowed = member.IsSuper || member.OrgIDs.includes(OrgID)
    if (!allowed) throw new Refusal(-1, '您不属于该组织，无法切换')
    member.CurrentStoreID = OrgID
    return null
  },
  '/api/store/StaffMenuActions': (_, { member, origin }) => menusOf(member, origin),
}
