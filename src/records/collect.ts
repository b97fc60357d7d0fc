import type { CodeType } from './device'
import type { Operation, PagedOperation } from './operations'

/** A production plan that waits for a device to collect its codes. */
export interface ProduceTask {
  PlanID: string
  CreateTime: string
  BatchNo: string
  /** The product number that the codes carry. */
  ProductNum: number
  ProductName: string
  ProductBrand: string
  ProductID: string
  /** The number of the package specification. */
  ProductPackageNum: number
  ProductPackage: string
  ProductPackageID: string
  /** With unit words, such as 1箱:10盒. */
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

/** A code with all that is packed into it. */
export interface CodeNode {
  Code: string
  /** Empty for a code of the top level. */
  PCode: string
  /** Empty without pallets. */
  Stack: string
  /** Absent on level 1, where nothing is packed into anything. */
  Nodes?: CodeNode[]
}

/** A label of a set, whose contents the server knows. */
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
  /** 1 for a task that was taken from a production plan. */
  IsCloudTask: 0 | 1
  /** Only with such a task. */
  PlanID?: string
  IsSyncDevice: 1
  SyncDeviceID: string
  Codes: CodeNode[] | SetLabel[]
}

export interface CollectOperations {
  '/api/Collect/QueryProduceTasks': PagedOperation<ProduceTask, { DeviceID?: string }>
  /** Keeps a plan for one device. */
  '/api/collect/TaskMarkSync': Operation<{ PlanID: string; DeviceID: string }, unknown>
  /** Without a device it speaks for the one that calls. */
  '/api/collect/TaskCancleMarkSync': Operation<{ PlanID: string; DeviceID?: string }, unknown>
  '/api/Collect/SubmitProductInCollectTaskInfo': Operation<InCollectSubmission, unknown>
}
