import type { Menu } from './account'
import type { StoreStaff } from './company'
import type { Nothing, Operation, PagedOperation } from './operations'

interface StoreRole {
  RoleID: number
  RoleName: string
}

/** A work group. */
interface StoreGroup {
  GroupID: number
  GroupName: string
}

/** A permission of a role: for a menu, a menu entry, or an action of that entry. */
export interface RoleMenuAction {
  RoleName: string
  MenuName: string
  SubMenu: string | null
  /** "显示" grants the menu or the entry itself. */
  Action: string
  Platform: 'APP'
}

/** The editable fields of a person. Dates have no time; unknown ones are empty. */
export interface StaffFields {
  StaffName: string
  StaffNo: string
  StaffPhoneNum: string
  StaffBirthday: string
  StaffSex: StoreStaff['StaffSex']
  StaffCardID: string
  JoinTime: string
  StaffHeadImg: string
  StoreRemark: string
}

/** The login of a collecting device: the collect-and-print client, or a handheld. */
export interface DeviceAccount {
  StaffID: number
  StaffName: string
  Account: string
  Source: 'PipelineCollect' | 'PDA_Little'
  JoinTime: string
  StoreID: number
  StoreRemark: string | null
}

interface DeviceAccountFields extends Pick<DeviceAccount, 'StaffName' | 'Account' | 'Source'> {
  Remark: string
}

export interface PeopleOperations {
  '/api/Store/StoreRoles': Operation<Nothing, StoreRole[]>
  '/api/Store/AddStoreRole': Operation<{ RoleName: string }, unknown>
  '/api/Store/ModifyStoreRoleName': Operation<StoreRole, unknown>
  '/api/Store/DeleteStoreRole': Operation<{ RoleName: string }, unknown>
  /** `RoleIDs` are comma-separated and replace all roles of the person. */
  '/api/Store/ModifyStaffRoles': Operation<{ StaffID: number; RoleIDs: string }, unknown>
  '/api/Store/StoreRoleMenuActions': Operation<
    { RoleID: number | string },
    { AllActions: Menu[]; RoleActions: RoleMenuAction[] }
  >
  /** Replaces all permissions of the role. */
  '/api/Store/SaveStoreRoleMenuActions': Operation<
    { RoleID: number | string; RoleMenuAction: RoleMenuAction[] },
    unknown
  >

  '/api/Store/StoreGroups': Operation<Nothing, StoreGroup[]>
  '/api/Store/AddStoreGroup': Operation<{ GroupName: string }, unknown>
  '/api/Store/ModifyStoreGroupName': Operation<StoreGroup, unknown>
  '/api/Store/DeleteStoreGroup': Operation<StoreGroup, unknown>
  '/api/Store/ModifyStaffGroups': Operation<{ StaffID: number; GroupIDs: string }, unknown>

  /** Returns the whole staff at once. */
  '/api/Store/StoreStaffs': Operation<Nothing, StoreStaff[]>
  '/api/store/StoreStaff': Operation<{ StaffID: number | string }, StoreStaff>
  '/api/Store/QueryStoreStaffs': PagedOperation<StoreStaff>
  '/api/Store/AddStoreStaff': Operation<Partial<StaffFields>, unknown>
  '/api/Store/EditStoreStaff': Operation<StaffFields & { StaffID: number }, unknown>
  /** Marks a person as having left or, with `TrueDel`, deletes the account of a device. */
  '/api/Store/DelStoreStaff': Operation<{ StaffID: number; TrueDel?: 1 }, unknown>

  '/api/Store/CreateStoreStaffAccount': Operation<
    { StaffID: number; AccountName: string; Pwd: string },
    unknown
  >
  '/api/Store/ResetStoreStaffAccountPwd': Operation<{ StaffID: number }, unknown>
  '/api/Store/DelStoreStaffAccount': Operation<{ StaffID: number }, unknown>
  '/api/Store/ModifyStoreStaffAccountPwd': Operation<
    { StaffID: number; OldPwd: string; NewPwd: string },
    unknown
  >

  '/api/Store/DeviceAccounts': PagedOperation<DeviceAccount>
  '/api/store/CreateDeviceAccount': Operation<DeviceAccountFields & { AccountPwd: string }, unknown>
  '/api/store/EditDeviceAccount': Operation<DeviceAccountFields & { StaffID: number }, unknown>
}
