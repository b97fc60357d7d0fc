import type { Operation, PagedOperation } from './operations'

/** A member of the staff. Other records name a person by `StaffID`, not by the row's own `ID`. */
export interface StoreStaff {
  ID: number
  StaffID: number
  StaffName: string
  StaffNo: string
  StaffPhoneNum: string
  StaffSex: '男' | '女'
  StaffBirthday: string | null
  StaffCardID: string | null
  JoinTime: string | null
  StaffHeadImg: string | null
  StoreRemark: string | null
  /** The login name; empty for people who don't log in. */
  Account: string | null
  RoleNames: string | null
  GroupNames: string | null
  Orgs: string | null
  Childer: string | null
}

export const warehouseTypes = [
  '原料库',
  '配料库',
  '半成品库',
  '成品库',
  '留样库',
  '线边仓',
  '其它',
] as const
export type WarehouseType = (typeof warehouseTypes)[number]

export interface Warehouse {
  ID: number
  Name: string
  Type: WarehouseType | null
  Location: string
  Manager: string
  ManagerID: number
  Remark: string
  StoreID: number
}

/** A workshop. */
export interface Factory {
  FactoryID: number
  FactoryName: string
  FactoryLocation: string
  FactoryTel: string
  Manager: string
  ManagerID: number
  Remark: string
  StoreID: number
}

/** A production line of a workshop. */
export interface Pipeline {
  PipelineID: number
  PipelineName: string
  FactoryID: number | null
  FactoryName: string
  Manager: string
  ManagerID: number
  EquipmentModel: string
  Manufacturer: string
  Remark: string
  CreateTime: string
  CheckTime: string
  StoreID: number
}

export interface WarehouseWhere {
  /** Warehouse types, joined by ",". */
  Types?: string
  /** Leaves out the warehouses of this organisation. */
  ExStoreID?: number | string
}

export interface CompanyOperations {
  '/api/store/SearchStoreStaffs': PagedOperation<StoreStaff, { RoleName?: string }>
  '/api/Store/DelStoreStaffAccount': Operation<{ StaffID: number }, unknown>
  '/api/Storage/Warehouses': PagedOperation<Warehouse, WarehouseWhere>
  /** The same list; two spellings of the path are in use. */
  '/api/storage/Warehouses': PagedOperation<Warehouse, WarehouseWhere>
  '/api/produce/QueryFactorys': PagedOperation<Factory>
  '/api/produce/QueryPipelines': PagedOperation<Pipeline, { FactoryID?: number | string }>
}
