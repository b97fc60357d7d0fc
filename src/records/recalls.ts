import type { BillRange, Operation, PagedOperation, Whole } from './operations'
import type { StoredPackage } from './productStock'

/** A batch that is called back from those who bought it. */
export interface ProductCallBackPlan extends StoredPackage {
  BillNo: string
  ProduceBatchNo: string
  /** Packages that were made, are left, were sold and have come back. */
  ProduceOutPut: number
  SurplusCount: number
  SaleCount: number
  CallBackCount: number
  /** What one package has cost. Not every server knows it. */
  ReallyCost?: number
  Publisher: string
  ProductionDate: string
  ExpireDate: string
  RecordTime: string
  Reason: string
  StoreID: number
}

/** A batch that can be called back. Its counts are in packages. */
export interface RecallableBatch extends StoredPackage {
  /** How the servers know it again. Its number may be that of other goods of the same day. */
  ProducePlanID?: string
  ProduceBatchNo: string
  /** What was made, and what customers have of it. */
  TotalCount: number
  TotalSaleCount: number
  ReallyCost?: number
}

/** What a sale has shipped of a batch that is called back. */
export interface ProductCallBackPlanItem extends StoredPackage {
  ID: number
  /** The sale bill. */
  BillNo: string
  /** The customer. */
  Saler: string
  OutCount: number
  /** What of it had come back already. */
  ReturnCount: number
  SingleAmount: number
  /** 0 until somebody has seen to it. */
  ReallyCallBackCount: number
  ProductDisposaler: string
  ProductDisposalDesc: string
}

/** What became of the goods that a customer has given back. */
interface ProductCallBackDisposalInfo {
  /** The recall; spelled so. */
  CallBackBillNO: string
  ID: number
  ReallyCallBackCount: number
  ProductDisposaler: string
  ProductDisposalerID: number | string
  ProductDisposalDesc: string
}

export interface RecallOperations {
  '/api/Bill/QueryProductCallBackPlans': PagedOperation<ProductCallBackPlan, { ProductID?: string }>
  '/api/Bill/QueryProductCallBackPlanItems': PagedOperation<
    ProductCallBackPlanItem,
    { BillNo: string }
  >
  '/api/Bill/RecordProductCallBackDisposalInfo': Operation<ProductCallBackDisposalInfo, unknown>
  '/api/Product/QueryCanCallBackProducts': PagedOperation<
    RecallableBatch,
    BillRange & { StoreID: number | string }
  >
  /** Every batch becomes a plan of its own. */
  '/api/Bill/CreateProductCallBackPlan': Operation<
    {
      CallBackItems: Whole<RecallableBatch>[]
      /** Why; spelled so. */
      Resaon: string
    },
    unknown
  >
}
