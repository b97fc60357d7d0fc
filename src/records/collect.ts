import type { CodeType } from './device'
import type { Operation, PagedOperation } from './operations'

/** A production plan whose codes are yet to be collected by a device. */
export interface ProduceTask {
  PlanID: string
  CreateTime: string
  BatchNo: string
  /** The product number contained in the codes. */
  ProductNum: number
  ProductName: string
  ProductBrand: string
  ProductID: string
  /** Number of the package size. */
  ProductPackageNum: number
  ProductPackage: string
  ProductPackageID: string
  /** With unit names, such as 1箱:10盒. */
  ProductPackageRatio: string | null
  PackageUnit: string
  Factory: string | null
  FactoryID: number | null
  Pipeline: string | null
  PipelineID: number | null
  Warehouse: string | null
  WarehouseID: number | null
  /** Planned output in packages of the top level. */
  CollectCount: number | null
  TotalCount?: number | null
  LevelRatio?: string | null
  /** JSON text. */
  LevelCounts?: string | null
  /** Packages per pallet; 0 without pallets. */
  IsUseStack?: number | null
}

/** A code with everything packed into it. */
export interface CodeNode {
  Code: string
  /** Code of the enclosing package; empty at the top level. */
  PCode: string
  /** Id of the pallet; empty without pallets. */
  Stack: string
  /** Absent at level 1, which has nothing packed into it. */
  Nodes?: CodeNode[]
}

/** A label of a set whose contents the server knows. */
export interface SetLabel {
  Code: string
  /** Absent without pallets. */
  Stack?: string
}

/** A finished in-collection task with its codes. */
export interface InCollectSubmission {
  TaskID: string
  PlanCreateTime: string
  BatchNo: string
  ProductNum: number
  ProductPackageID: string
  FactoryID: number | null
  PipelineID: number | null
  PipelineOut: number
  WarehouseID: number | null
  PlanRealOutPut: number
  PlanOutPut: number
  CodeType: CodeType
  /** 1 if the task was taken from a production plan. */
  IsCloudTask: 0 | 1
  /** Only if `IsCloudTask` is 1. */
  PlanID?: string
  IsSyncDevice: 1
  SyncDeviceID: string
  Codes: CodeNode[] | SetLabel[]
}

export interface CollectOperations {
  '/api/Collect/QueryProduceTasks': PagedOperation<ProduceTask, { DeviceID?: string }>
  /** Reserves a plan for one device. */
  '/api/collect/TaskMarkSync': Operation<{ PlanID: string; DeviceID: string }, unknown>
  /** Releases a plan. `DeviceID` defaults to the calling device. */
  '/api/collect/TaskCancleMarkSync': Operation<{ PlanID: string; DeviceID?: string }, unknown>
  '/api/Collect/SubmitProductInCollectTaskInfo': Operation<InCollectSubmission, unknown>
}
