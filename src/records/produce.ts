import type { Change, Operation, PagedOperation, Whole } from './operations'
import type { ProductStorage, StoredPackage } from './productStock'
import type { DeductionModel, Picking } from './stock'
import type { ItemSource, ProduceFormula, ProduceFormulaStep } from './workmanship'

export const PlanStatus = {
  created: 0,
  picked: 1,
  producing: 2,
  finished: 3,
  abolished: -1,
  calledBack: -2,
} as const

/** How a plan's output enters stock. */
export const PlanType = { registered: 0, collected: 1 } as const

/** A batch of a product to be made. Counts are in packages, weights in `WeightUnit`. */
export interface ProducePlan {
  ProducePlanID: string
  BatchNo: string
  CreateTime: string
  TraceData: string
  ProductID: string
  ProductName: string
  ProductType: string
  ProductBrand: string
  ProductPackageID: string
  ProductPackageName: string
  PackageUnit: string
  PackageWeight: number
  /** Weight of the smallest unit. */
  Weight: number
  WeightUnit: string
  FactoryID: number | string
  FactoryName: string
  /** Several lines have comma-separated ids, and names in the same order. */
  PipelineID: number | string
  PipelineName: string
  PlanWeight: number
  PlanCountWeight: number
  PlanType: (typeof PlanType)[keyof typeof PlanType] | 2
  /** The device that must collect the codes; empty if any device may. */
  SyncDeviceID: string
  SyncDeviceName: string
  PlanStatus: (typeof PlanStatus)[keyof typeof PlanStatus]
  PlanRealOutPut: number
  PlanRealOutPutRemark: string
  /** Where the output was stored. */
  WarehouseID: number | null
  Warehouse: string
  Creater: string
  StoreID: number
  Remark: string
}

export type StepName = '创建' | '领料' | '生产' | '包装' | '质检' | '设备传码' | '核验入库'

/** A plan as entered. The servers add the rest. */
type NewProducePlan = Partial<
  Omit<
    ProducePlan,
    | 'ProducePlanID'
    | 'ProductType'
    | 'ProductBrand'
    | 'PlanStatus'
    | 'PlanRealOutPut'
    | 'PlanRealOutPutRemark'
    | 'WarehouseID'
    | 'Warehouse'
    | 'Creater'
    | 'StoreID'
  >
>

export interface PlanStep {
  StepID: string
  StepIndex: number
  StepName: StepName
  /** 1 if the step is done. */
  Status: 0 | 1
  Actioner: string
  ActionTime: string
}

export interface PlanProgress extends ProducePlan {
  PlanSteps: PlanStep[]
  Type: string
  Brand: string
}

/** Sent to finish a step of a plan. */
export interface FinishedStep {
  ProducePlanID: string
  StepIndex: number
  StepName: StepName
  Remark: string
}

/** An item that a plan needs. For goods, `ItemID` is the package size. */
export interface PickingLine {
  ItemID: string
  ItemName: string
  ItemType: string
  ItemBrand: string
  ItemSource: Picking['ItemSource']
  Unit: string
  Weight: number
  WeightUnit: string
  /** Quantity in stock. */
  SurplusCount: number
  PickingCount: number
  Remark: string
}

interface PickedLine extends PickingLine {
  ProducePlanID: string
  DeductionModel: DeductionModel
  /** The quantity that the servers proposed. */
  RecommendAcount: number
  /** JSON text of the shares by `StorageID` (goods) or `ID` (materials), with `OutCount` and `OutRemark`. */
  OutItemJson: string
}

/** An item that a step feeds at once, with the available quantity. */
export interface FeedingItem
  extends Pick<
    ProduceFormula,
    | 'FormulaID'
    | 'ItemID'
    | 'ItemSource'
    | 'ItemName'
    | 'ItemType'
    | 'ItemBrand'
    | 'Action'
    | 'Unit'
    | 'Weight'
    | 'WeightUnit'
  > {
  StepCount: number
  PickingCount: number
  SumPutCount: number
}

export interface ProducePlanFormulas {
  ProducePlanID: string
  FormulaID: string
  FormulaRemark: string
  ItemID: string
  ItemSource: ItemSource
  PipelineID: string
  PipelineName: string
  StepCount: number
}

export interface FedItem
  extends Omit<
    FeedingItem,
    'FormulaID' | 'ItemID' | 'ItemSource' | 'PickingCount' | 'SumPutCount'
  > {
  Creater: string
  Remark: string
}

/** A reading of temperature and humidity. */
export interface THLog {
  ID: number
  /** Empty unless the reading was taken for a production plan. */
  ProduceID: string
  ProduceBatchNo: string
  CheckTime: string
  Area: string
  /** In °C. */
  Temperature: number | string
  /** In %. */
  Humidity: number | string
  CheckResult: string
  PipelineID: string
  PipelineName: string
  Actioner: string
  ActionerID: number | string
  Remark: string
  DocUrls: string
}

/** An item used for packing. */
export interface UsedPackaging extends Picking {
  UsedCount: number
}

/** The quality report of a plan, possibly with one by an external institute. */
export interface ProduceDetection {
  ID: number
  ProducePlanID: string
  FactoryReportNo: string
  FactoryReportDate: string
  FactoryReportResult: string
  /** Comma-separated file URLs. */
  FactoryReportDocs: string
  /** Without this number, there is no external report. */
  ThirdPartyReportNo: string
  ThirdPartyName: string
  ThirdPartyReportDate: string
  ThirdPartyReportResult: string
  ThirdPartyReportDocs: string
  Remark: string
}

export interface ListedDetection
  extends ProduceDetection,
    Pick<
      ProducePlan,
      | 'ProductName'
      | 'BatchNo'
      | 'ProductPackageName'
      | 'PlanRealOutPut'
      | 'PackageUnit'
      | 'PackageWeight'
      | 'WeightUnit'
      | 'StoreID'
      | 'ProductID'
    > {
  Type: string
  Brand: string
  ProductionDate: string
}

/** A sample retained from a batch for later inspection. */
export interface ProductSample {
  ID: number
  ProducePlanID: string
  ProductID: string
  Name: string
  ProduceBatchNo: string
  ProductPackageName: string
  Type: string
  Brand: string
  RetentionCount: number
  RetentionUnit: string
  ProductionDate: string
  /** Expiry of the product, and end of the retention period. */
  ExpireDate: string
  RetentionExpireDate: string
  Warehouse: string
  Creater: string
  StoreID: number
  Remark: string
}

/** How a plan's output was counted: by hand, by the devices that collect its codes, or from a file. */
type OutRecordType = 'Input' | 'Submit' | 'File'

export interface Verification extends FinishedStep {
  OutRecordType: OutRecordType
  PlanRealOutPut: number
  Warehouse: string
  WarehouseID: number
  /** JSON text of the output of each production line. */
  PipelineOut?: string
  PlanRealOutPutRemark?: string
  RetentionCount: number
  RetentionUnit: string
  RetentionExpireMonth: number
  RetentionWarehouse: string
  RetentionWarehouseID: number
  GiveBackModel: DeductionModel | ''
  /** JSON text of what is returned to stock. */
  JsonContent: string
}

/** What a plan returns of an item. */
export interface GivenBack {
  ItemID: string
  GiveBackCount: number
  /** JSON text of the shares by `ID`, with `OutCount` and `OutRemark`. */
  GBJson: string
}

export interface ProductOutput extends Omit<ProductStorage, 'PurchaseCount'>, StoredPackage {
  /** Total quantity that entered stock. */
  StorageCount: number
  Source: string
  Creater: string
  Remark: string
}

type PlanId = Pick<ProducePlan, 'ProducePlanID'>

export interface ProduceOperations {
  '/api/produce/QueryProducePlans': PagedOperation<
    ProducePlan,
    {
      ExcludePlanStatus?: number
      /** Comma-separated states. */
      PlanStatus?: string
      ProductPackageID?: string
      /** 0 leaves out plans created from printed codes. */
      IncludeCodePlan?: 0
    }
  >
  '/api/produce/QuerySingleProducePlan': Operation<PlanId, ProducePlan>
  '/api/produce/CreateProducePlan': Operation<NewProducePlan, unknown>
  '/api/produce/ModifyProducePlan': Operation<Change<ProducePlan, 'ProducePlanID'>, unknown>
  '/api/Produce/DelProducePlan': Operation<PlanId, unknown>
  '/api/Produce/CopyPlan': Operation<PlanId & { PlanBatchNo: string }, unknown>
  '/api/Produce/AbolitionPlan': Operation<PlanId, unknown>
  '/api/produce/QueryProducePlanActions': PagedOperation<
    PlanProgress,
    { IsPickinged?: 1; ProductPlanID?: string }
  >
  '/api/produce/CheckPicking': Operation<PlanId, PickingLine[]>
  '/api/produce/ProducePlanPicking': Operation<Whole<PickedLine>[], unknown>

  '/api/Produce/QueryProduceFormulaSteps': Operation<{ ProductID: string }, ProduceFormulaStep[]>
  '/api/produce/QueryProduceStepFormula': Operation<
    PlanId & { FormulaStepID: string },
    FeedingItem[]
  >
  '/api/produce/SaveProducePlanFormulas': Operation<ProducePlanFormulas[], unknown>
  '/api/produce/BatchSaveProducePlanFormulas': Operation<
    { Count: number; Items: ProducePlanFormulas[] },
    unknown
  >
  /** The feedings of a step, by the name of the production line, then by the name of the feeding. */
  '/api/Produce/QueryProducePlanFormulasGroupByPipelineTimes': Operation<
    PlanId & { FormulaStepID: string },
    Record<string, Record<string, FedItem[]>>
  >
  '/api/Ledger/CreateTHLog': Operation<Partial<THLog>, unknown>
  '/api/Ledger/QueryTHLogs': PagedOperation<THLog, { ProduceID?: string }>
  '/api/Produce/SavePlanProduceOverStep': Operation<FinishedStep, unknown>

  '/api/produce/QueryProducePlanStepByID': Operation<
    { StepID: string },
    PlanStep & { Remark: string; JsonContent: string }
  >
  '/api/Produce/SavePlanPackage': Operation<FinishedStep & { JsonContent: string }, unknown>

  '/api/produce/QuerySingleProduceDetection': Operation<PlanId, ProduceDetection>
  /** Finishes the step of the plan, unless `DetectionID` is set. */
  '/api/produce/SaveProduceDetection': Operation<
    Whole<
      Omit<ProduceDetection, 'ID'> &
        Omit<FinishedStep, 'StepIndex'> & { ID?: number; DetectionID: number; StepIndex?: number }
    >,
    unknown
  >
  '/api/Produce/QueryProduceDetections': PagedOperation<
    ListedDetection,
    { ProductID?: string; Type?: string; ExtType?: string }
  >

  '/api/produce/SavePlanCheck': Operation<Verification, unknown>
  /** Null if no sample was retained. */
  '/api/produce/QuerySingleProductSampleByProducePlanID': Operation<PlanId, ProductSample | null>
  '/api/produce/QueryProductSamples': PagedOperation<ProductSample, { ProductID?: string }>
  '/api/Product/QueryProductStorages': PagedOperation<ProductOutput>
  '/api/Product/ModifyProductStorageRellayOut': Operation<
    { StorageID: number; ReallyOutCount: number },
    unknown
  >
}
