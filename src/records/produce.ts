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

/** A batch of a product that is to be made. Its counts are in packages, its weights in `WeightUnit`. */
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
  /** Of the smallest unit. */
  Weight: number
  WeightUnit: string
  FactoryID: number | string
  FactoryName: string
  /** Several lines are joined by ",", and their names in the same order. */
  PipelineID: number | string
  PipelineName: string
  PlanWeight: number
  PlanCountWeight: number
  PlanType: (typeof PlanType)[keyof typeof PlanType] | 2
  /** The device that has to collect the codes; empty when any may. */
  SyncDeviceID: string
  SyncDeviceName: string
  PlanStatus: (typeof PlanStatus)[keyof typeof PlanStatus]
  PlanRealOutPut: number
  PlanRealOutPutRemark: string
  /** Where the output went. */
  WarehouseID: number | null
  Warehouse: string
  Creater: string
  StoreID: number
  Remark: string
}

export type StepName = '创建' | '领料' | '生产' | '包装' | '质检' | '设备传码' | '核验入库'

/** As it is entered; the servers know the rest. */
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
  /** 1 when it is done. */
  Status: 0 | 1
  Actioner: string
  ActionTime: string
}

export interface PlanProgress extends ProducePlan {
  PlanSteps: PlanStep[]
  Type: string
  Brand: string
}

/** What finishes a step of a plan. */
export interface FinishedStep {
  ProducePlanID: string
  StepIndex: number
  StepName: StepName
  Remark: string
}

/** Something that a plan needs; of goods `ItemID` is a package. */
export interface PickingLine {
  ItemID: string
  ItemName: string
  ItemType: string
  ItemBrand: string
  ItemSource: Picking['ItemSource']
  Unit: string
  Weight: number
  WeightUnit: string
  /** In stock. */
  SurplusCount: number
  PickingCount: number
  Remark: string
}

interface PickedLine extends PickingLine {
  ProducePlanID: string
  DeductionModel: DeductionModel
  /** What the servers had proposed. */
  RecommendAcount: number
  /** JSON text of the shares by `StorageID` of goods or `ID` of materials, with `OutCount` and `OutRemark`. */
  OutItemJson: string
}

/** What a step feeds at once, with what there is of it. */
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
  /** Empty unless it was taken for a production plan. */
  ProduceID: string
  ProduceBatchNo: string
  CheckTime: string
  Area: string
  /** °C */
  Temperature: number | string
  /** % */
  Humidity: number | string
  CheckResult: string
  PipelineID: string
  PipelineName: string
  Actioner: string
  ActionerID: number | string
  Remark: string
  DocUrls: string
}

/** A row of what packing has used. */
export interface UsedPackaging extends Picking {
  UsedCount: number
}

/** The quality report of a plan; one of an outside institute may come with it. */
export interface ProduceDetection {
  ID: number
  ProducePlanID: string
  FactoryReportNo: string
  FactoryReportDate: string
  FactoryReportResult: string
  /** Addresses of files, joined by ",". */
  FactoryReportDocs: string
  /** Without its number there is no outside report. */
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

/** What is kept of a batch to be looked at later. */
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
  /** Of the product, and of its keeping. */
  ExpireDate: string
  RetentionExpireDate: string
  Warehouse: string
  Creater: string
  StoreID: number
  Remark: string
}

/** How the output of a plan was counted: by hand, by the devices that collect its codes, or from a file. */
type OutRecordType = 'Input' | 'Submit' | 'File'

export interface Verification extends FinishedStep {
  OutRecordType: OutRecordType
  PlanRealOutPut: number
  Warehouse: string
  WarehouseID: number
  /** JSON text of the counts of the production lines. */
  PipelineOut?: string
  PlanRealOutPutRemark?: string
  RetentionCount: number
  RetentionUnit: string
  RetentionExpireMonth: number
  RetentionWarehouse: string
  RetentionWarehouseID: number
  GiveBackModel: DeductionModel | ''
  /** JSON text of what goes back to stock. */
  JsonContent: string
}

/** What a plan gives back of an item. */
export interface GivenBack {
  ItemID: string
  GiveBackCount: number
  /** JSON text of the shares by `ID`, with `OutCount` and `OutRemark`. */
  GBJson: string
}

export interface ProductOutput extends Omit<ProductStorage, 'PurchaseCount'>, StoredPackage {
  /** All that came into stock. */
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
      /** Several are joined by ",". */
      PlanStatus?: string
      ProductPackageID?: string
      /** 0 leaves out the plans that were made from printed codes. */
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
  /** The feedings of a step by the names of the lines, and then by their own. */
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
  /** Without a `DetectionID` it finishes the step of the plan. */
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
  /** Null when nothing was kept. */
  '/api/produce/QuerySingleProductSampleByProducePlanID': Operation<PlanId, ProductSample | null>
  '/api/produce/QueryProductSamples': PagedOperation<ProductSample, { ProductID?: string }>
  '/api/Product/QueryProductStorages': PagedOperation<ProductOutput>
  '/api/Product/ModifyProductStorageRellayOut': Operation<
    { StorageID: number; ReallyOutCount: number },
    unknown
  >
}
