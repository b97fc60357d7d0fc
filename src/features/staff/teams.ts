import type { StoreStaff } from '@/records/company'
import { submit } from '@/utils/forms/action'
import { Post } from '@/utils/servers/request'

export interface Team {
  id: number
  name: string
}

/** Roles or work groups. Staff may belong to several, and their records contain the names. */
export interface Teams {
  word: '角色' | '班组'
  /** Returns the names of the teams to which someone belongs. */
  namesOf: (staff: StoreStaff, all: Team[]) => string[]
  read(): Promise<Team[]>
  add(name: string): Promise<unknown>
  rename(team: Team, name: string): Promise<unknown>
  remove(team: Team): Promise<unknown>
  /** Replaces all teams of a person with those that have these ids. */
  assign(staff: StoreStaff, ids: number[]): Promise<unknown>
  /** Names that the app depends on. Without a team of that name, its work can't be done. */
  reserved?: string[]
}

/** Staff without a team have no names, or an empty text. */
const split = (names: string | null, joint = ',') => (names ? names.split(joint) : [])

/** Tries several separators, as servers may use any, and names such as 行政、后勤组 contain one. */
function groupNames({ GroupNames }: StoreStaff, all: Team[]) {
  const known = new Set(all.map(({ name }) => name))
  const candidates = [',', '，', '、', ';'].map((joint) => split(GroupNames, joint))
  return candidates.find((names) => names.every((name) => known.has(name))) ?? candidates[0]
}

export const roles: Teams = {
  word: '角色',
  namesOf: ({ RoleNames }) => split(RoleNames),
  read: async () =>
    (await Post('/api/Store/StoreRoles')).map(({ RoleID, RoleName }) => ({
      id: RoleID,
      name: RoleName,
    })),
  add: (RoleName) => submit('/api/Store/AddStoreRole', { RoleName }),
  rename: ({ id }, RoleName) => submit('/api/Store/ModifyStoreRoleName', { RoleName, RoleID: id }),
  remove: ({ name }) => submit('/api/Store/DeleteStoreRole', { RoleName: name }),
  assign: ({ StaffID }, ids) =>
    submit('/api/Store/ModifyStaffRoles', { StaffID, RoleIDs: ids.join(',') }),
  reserved: ['财务', '仓管', '采购', '生产', '销售', '内勤'],
}

export const groups: Teams = {
  word: '班组',
  namesOf: groupNames,
  read: async () =>
    (await Post('/api/Store/StoreGroups')).map(({ GroupID, GroupName }) => ({
      id: GroupID,
      name: GroupName,
    })),
  add: (GroupName) => submit('/api/Store/AddStoreGroup', { GroupName }),
  rename: ({ id }, GroupName) =>
    submit('/api/Store/ModifyStoreGroupName', { GroupName, GroupID: id }),
  remove: ({ id, name }) => submit('/api/Store/DeleteStoreGroup', { GroupID: id, GroupName: name }),
  assign: ({ StaffID }, ids) =>
    submit('/api/Store/ModifyStaffGroups', { StaffID, GroupIDs: ids.join(',') }),
}

/** Its members may do everything. */
export const SUPER_ROLE = '超级管理员'

export const isSuper = ({ RoleNames }: StoreStaff) => split(RoleNames).includes(SUPER_ROLE)
