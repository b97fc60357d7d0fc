import { menusOf } from '../company/menus'
import { company, factoryOrg } from '../company/organisations'
import { secondCompany } from '../company/secondCompany'
import { settings, settingTitles } from '../company/settings'
import { passwords, staff } from '../company/staff'
import { type CallContext, type Handlers, type MemberContext, Refusal } from '../handlers'
import { type World, worldState } from '../world'
import { addLogEntry } from './actionLog'

/** Active logins, by token. */
const logins = worldState('logins', () => new Map<string, Login>())

interface Login {
  company: World
  StaffID: number
  Account: string
  device: string
}

export function authenticate(
  world: World,
  token: string,
): Pick<MemberContext, 'world' | 'member' | 'device'> {
  const login = logins(world).get(token)
  const member =
    login &&
    staff(login.company).find(
      ({ StaffID, Account }) => StaffID === login.StaffID && Account === login.Account,
    )
  if (!member) throw new Refusal(-1001, '登录凭证已失效')
  return { world: login.company, member, device: login.device }
}

export const signOut = (world: World, token: string) => void logins(world).delete(token)

export const authentication: Handlers<CallContext> = {
  '/api/StoreAccount/login': ({ AccountName, AccountPwd, DeviceID }, { world, origin }) => {
    const owner = (company: World) =>
      staff(company).find(({ Account }) => Account && Account === AccountName)
    const company = owner(world) ? world : secondCompany(world)
    const member = owner(company)
    const StaffID = member?.StaffID
    if (!StaffID || passwords(company)[StaffID] !== AccountPwd)
      throw new Refusal(-202, '账号或密码错误，请重新输入')
    const Token = crypto.randomUUID()
    logins(world).set(Token, { company, StaffID, Account: AccountName, device: DeviceID })
    addLogEntry({ world: company, member }, '登录', '登录系统')
    return { Token, TSHost: origin }
  },
}

/** Returns the company's settings. Its public pages are on this server. */
const settingsOf = ({ world, origin }: CallContext): Record<string, string> => ({
  H5Host: origin,
  ...settings(world),
})

export const account: Handlers = {
  '/api/store/StoreAndAccountInfo': (_, { world, origin, member }) => {
    const { StaffPhoneNum, StaffID, StaffName, RoleNames, GroupNames } = member
    const { IsSuper, IsGod, OrgIDs, CurrentStoreID } = member
    const divided = settings(world).EnableStoreOrg === '1'
    return {
      StoreInfo: { ...company(world), TerminalServer: origin },
      AccountInfo: {
        StoreID: company(world).StoreID,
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
  '/api/store/StoreSettingByKey': ({ SKey }, context) => {
    const SValue = settingsOf(context)[SKey]
    return SValue === undefined ? null : { SKey, SValue }
  },
  '/api/store/StoreSettingByKeys': ({ SKeys }, context) =>
    Object.entries(settingsOf(context))
      .filter(([SKey]) => SKeys.split(',').includes(SKey))
      .map(([SKey, SValue]) => ({ SKey, SValue, Title: settingTitles[SKey] })),
  '/api/Store/StoreSettingObjByKeys': ({ SKeys }, context) =>
    Object.fromEntries(
      SKeys.split(',').flatMap((key) => {
        const value = settingsOf(context)[key]
        return value === undefined ? [] : [[key, value]]
      }),
    ),
  '/api/Store/SwitchAccountCurrentStore': ({ OrgID }, { member }) => {
    const allowed = member.IsSuper || member.OrgIDs.includes(OrgID)
    if (!allowed) throw new Refusal(-1, '您不属于该组织，无法切换')
    member.CurrentStoreID = OrgID
    return null
  },
  '/api/store/StaffMenuActions': (_, { world, member, origin }) => menusOf(member, world, origin),
}
