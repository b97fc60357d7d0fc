import type { StoredMaterial } from './materialStock'
import type { PagedOperation } from './operations'
import type { PlanStep, ProducePlan, StepName } from './produce'

/** Material that a plan took from a purchased batch, as a negative `CountChange`. */
export interface ProducePlanPickingLog extends StoredMaterial {
  CountChange: number
  PlanCreateTime: string
  /** Time of the purchase. */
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

/** Sales of a batch on one day. */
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
  /** Result in the batch's quality report; empty if there is none. Some servers omit it. */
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
  /** Comma-separated file URLs. */
  DocUrls: string
}

/** Reports for inspectors, compiled from other records. */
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
