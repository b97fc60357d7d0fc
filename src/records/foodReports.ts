import type { StoredMaterial } from './materialStock'
import type { PagedOperation } from './operations'
import type { PlanStep, ProducePlan, StepName } from './produce'

/** What a plan has taken from a purchased batch, below 0. */
export interface ProducePlanPickingLog extends StoredMaterial {
  CountChange: number
  PlanCreateTime: string
  /** Of the purchase. */
  BillTime: string
  PurchaseBatchNo: string
  Supplier: string
}

/** A finished step with its plan. */
export interface ProducePlanStepLog
  extends Pick<PlanStep, 'StepID' | 'StepName' | 'ActionTime'>,
    Pick<
      ProducePlan,
      | 'ProductName'
      | 'ProductPackageName'
      | 'PlanRealOutPut'
      | 'PackageUnit'
      | 'BatchNo'
      | 'StoreID'
    > {
  /** JSON text of what was used. */
  JsonContent: string
}

/** What was sold of a batch on one day. */
export interface ProductStorageDateSaleLog {
  ProductName: string
  ProductBrand: string
  ProductPackageName: string
  PackageUnit: string
  OutCount: number
  OutDate: string
  BatchNo: string
  Expire: number
  ExpireUnit: string
  /** Of the batch's quality report; empty without one. Some servers don't tell. */
  FactoryReportResult?: string
  StoreID: number
}

export interface SubstandardFoodDisposalLog {
  ID: number
  ProductName: string
  BatchNo: string
  ProductPackageName: string
  PackageUnit: string
  PlanRealOutPut: number
  Actioner: string
  Reson: string
  DisposalPaln: string
  DisposalTime: string
  Remark: string
  /** Addresses of files, joined by ",". */
  DocUrls: string
}

/** What inspectors read of what others have written. */
export interface FoodReportOperations {
  '/api/Produce/QueryProducePlanPickingLogs': PagedOperation<ProducePlanPickingLog, { Type: '' }>
  '/api/Produce/QueryProducePlanStepByName': PagedOperation<
    ProducePlanStepLog,
    { StepName: StepName }
  >
  '/api/Product/QueryProductStorageDateSaleLogs': PagedOperation<
    ProductStorageDateSaleLog,
    { Type: '' }
  >
  '/api/Ledger/QuerySubstandardFoodDisposalLogs': PagedOperation<SubstandardFoodDisposalLog>
}
