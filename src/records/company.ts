import type { Change, Operation, PagedOperation } from './operations'

/** A staff member. Other records refer to people by `StaffID`, not by the row's own `ID`. */
export interface StoreStaff {
  ID: number
  StaffID: number
  StaffName: string
  StaffNo: string
  StaffPhoneNum: string
  StaffSex: '男' | '女' | ''
  StaffBirthday: string | null
  StaffCardID: string | null
  JoinTime: string | null
  StaffHeadImg: string | null
  StoreRemark: string | null
  /** Login name; empty for people who don't log in. */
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
  ManagerID: number | null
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
  ManagerID: number | null
  Remark: string
  StoreID: number
}

/** A production line in a workshop. */
export interface Pipeline {
  PipelineID: number
  PipelineName: string
  FactoryID: number | null
  FactoryName: string
  Manager: string
  ManagerID: number | null
  EquipmentModel: string
  Manufacturer: string
  Remark: string
  CreateTime: string
  CheckTime: string
  StoreID: number
}

/** A phone or handheld that collects codes. */
export interface StoreCollectDevice {
  DeviceID: string
  /** Assigned by staff; empty at first. */
  DeviceName: string
  DeviceType: string
  /** Brand and model. */
  Remark: string
  BindStaffName: string
  BindTime: string
  DeviceOS: string
  DeviceOSVersion: string
  /** Client id for push messages. */
  CID: string
}

/** A device with its user, and the organisations it is used for. */
export interface OrgCollectDevice extends StoreCollectDevice {
  StaffName: string
  BindStaffID: number | null
  /** Comma-separated names of the organisations. */
  Orgs: string | null
}

/** A job that the servers run in the background. */
export interface BackgroundTask {
  ID: number
  TaskDesc: string
  CreaterName: string
  TaskType: string
  TaskStatus: number
  CreateTime: string
  StartTime: string | null
  FinishTime: string | null
  TaskRemark: string
}

/** An action of a staff member. */
export interface StoreActionLog {
  ID: number
  Type: string
  Source: string
  Creater: string
  Content: string
  LogTime: string
  StoreID: number
}

interface WarehouseWhere {
  /** Comma-separated warehouse types. */
  Types?: string
  /** Leaves out the warehouses of this organisation. */
  ExStoreID?: number | string
}

export interface CompanyOperations {
  '/api/store/SearchStoreStaffs': PagedOperation<StoreStaff, { RoleName?: string }>
  '/api/Storage/Warehouses': PagedOperation<Warehouse, WarehouseWhere>
  '/api/Storage/CreateWarehouse': Operation<Partial<Warehouse>, unknown>
  '/api/Storage/EditWarehouse': Operation<Change<Warehouse, 'ID'>, unknown>
  '/api/Storage/DelWarehouse': Operation<{ ID: number }, unknown>
  '/api/produce/QueryFactorys': PagedOperation<Factory>
  '/api/produce/CreateFactory': Operation<Partial<Factory>, unknown>
  '/api/produce/ModifyFactory': Operation<Change<Factory, 'FactoryID'>, unknown>
  /** Also deletes the workshop's production lines. */
  '/api/Produce/DelFactory': Operation<{ FactoryID: number }, unknown>
  '/api/produce/QueryPipelines': PagedOperation<Pipeline, { FactoryID?: number | string }>
  '/api/produce/CreatePipeline': Operation<Partial<Pipeline>, unknown>
  '/api/produce/ModifyPipeline': Operation<Change<Pipeline, 'PipelineID'>, unknown>
  '/api/Produce/DelPipeline': Operation<{ PipelineID: number }, unknown>
  '/api/Store/QueryStoreCollectDevices': PagedOperation<
    StoreCollectDevice,
    {
      /** Only devices whose users have this role. */
      Role?: string
      /** Comma-separated device types. */
      Types?: string
    }
  >
  '/api/Store/QueryStoreOrgCollectDevices': PagedOperation<
    OrgCollectDevice,
    { Role?: string; Types?: string }
  >
  '/api/Store/QuerySingleStoreCollectDevice': Operation<
    { DeviceID: string },
    StoreCollectDevice | null
  >
  '/api/Store/ModifyStoreCollectDeviceName': Operation<
    Pick<StoreCollectDevice, 'DeviceID' | 'DeviceName'>,
    unknown
  >
  '/api/Store/DelStoreCollectDevice': Operation<{ DeviceID: string }, unknown>
  '/api/Store/QueryBackgroundTasks': PagedOperation<BackgroundTask>
  '/api/Store/QueryStoreActionLogs': PagedOperation<StoreActionLog>
}
