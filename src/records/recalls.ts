import type { BillRange, Operation, PagedOperation, Whole } from './operations'
import type { StoredPackage } from './productStock'

/** A batch that is recalled from its buyers. */
export interface ProductCallBackPlan extends StoredPackage {
  BillNo: string
  ProduceBatchNo: string
  /** Packages produced, left in stock, sold and returned. */
  ProduceOutPut: number
  SurplusCount: number
  SaleCount: number
  CallBackCount: number
  /** Cost of one package. Not every server knows it. */
  ReallyCost?: number
  Publisher: string
  ProductionDate: string
  ExpireDate: string
  RecordTime: string
  Reason: string
  StoreID: number
}

/** A batch that can be recalled. Counts are in packages. */
export interface RecallableBatch extends StoredPackage {
  /** Identifies the batch, as goods produced on the same day may share a batch number. */
  ProducePlanID?: string
  ProduceBatchNo: string
  /** Quantity produced, and quantity held by customers. */
  TotalCount: number
  TotalSaleCount: number
  ReallyCost?: number
}

/** What a sale shipped of a recalled batch. */
export interface ProductCallBackPlanItem extends StoredPackage {
  ID: number
  /** Number of the sale bill. */
  BillNo: string
  /** The customer. */
  Saler: string
  OutCount: number
  /** Quantity that had already been returned. */
  ReturnCount: number
  SingleAmount: number
  /** 0 until somebody has handled it. */
  ReallyCallBackCount: number
  ProductDisposaler: string
  ProductDisposalDesc: string
}

/** What became of the goods that a customer returned. */
interface ProductCallBackDisposalInfo {
  /** Number of the recall. The spelling is the servers'. */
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
  /** Creates a separate plan for each batch. */
  '/api/Bill/CreateProductCallBackPlan': Operation<
    {
      CallBackItems: Whole<RecallableBatch>[]
      /** The reason. The spelling is the servers'. */
      Resaon: string
    },
    unknown
  >
}
