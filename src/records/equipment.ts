import type { Change, Operation, PagedOperation } from './operations'

/** Equipment of the company other than its production lines. */
export interface Equipment {
  EquipmentID: number
  EquipmentName: string
  FactoryID: number | null
  FactoryName: string
  Manager: string
  ManagerID: number | null
  EquipmentType: string
  EquipmentModel: string
  Manufacturer: string
  /** Who provides after-sales maintenance. */
  Maintenancer: string
  Remark: string
  CreateTime: string
  CheckTime: string
  StoreID: number
}

/** Maintenance or inspection of a piece of equipment, or of a production line if `EquipmentType` is "生产线". */
export interface CheckEquipmentLog {
  EquipmentID: number
  EquipmentType: string
  EquipmentName: string
  EquipmentModel: string
  Actioner: string
  ActionerID: number | null
  Checker: string
  CheckTime: string
  CheckResult: '正常' | '异常' | '其它'
  /** Comma-separated file URLs. */
  DocUrls: string
  Remark: string
}

export interface EquipmentOperations {
  '/api/Store/QueryEquipments': PagedOperation<Equipment>
  '/api/store/CreateEquipment': Operation<Partial<Equipment>, unknown>
  '/api/store/ModifyEquipment': Operation<Change<Equipment, 'EquipmentID'>, unknown>
  '/api/Store/DelEquipment': Operation<{ EquipmentID: number }, unknown>
  /** `EquipmentType` only separates production lines from equipment. Logs may hold another type. */
  '/api/Ledger/QueryCheckEquipmentLogs': PagedOperation<
    CheckEquipmentLog,
    { EquipmentID?: number | string; EquipmentType?: string }
  >
  '/api/Ledger/CreateCheckEquipmentLog': Operation<CheckEquipmentLog, unknown>
}
