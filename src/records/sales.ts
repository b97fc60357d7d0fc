import type { PagedOperation } from './operations'
import type { StoredPackage } from './productStock'

/** A line of a sale bill. */
export interface SaleBillItem extends StoredPackage {
  ID: number
  BillNo: string
  SaleCount: number
  /** Price of one package. */
  SingleAmount: number
  StoreID: number
  Remark: string
}

/** What has come back from a sale. */
export interface ProductStorageRevokeItem extends StoredPackage {
  ID: number
  SaleBillNo: string
  RevokeBillNo: string
  RevokeCount: number
  RevokeRemark: string
  StoreID: number
}

/** A batch that is called back from those who bought it. */
export interface ProductCallBackPlan extends StoredPackage {
  BillNo: string
  ProduceBatchNo: string
  /** Packages that were made, are left, were sold and have come back. */
  ProduceOutPut: number
  SurplusCount: number
  SaleCount: number
  CallBackCount: number
  ReallyCost: number
  Publisher: string
  ProductionDate: string
  ExpireDate: string
  RecordTime: string
  Reason: string
  StoreID: number
}

export interface SalesOperations {
  '/api/Bill/SaleBillItems': PagedOperation<SaleBillItem, { BillNo?: string; ProductID?: string }>
  '/api/bill/QueryProductStorageRevokeItems': PagedOperation<
    ProductStorageRevokeItem,
    { BillNo?: string; ProductID?: string }
  >
  '/api/Bill/QueryProductCallBackPlans': PagedOperation<ProductCallBackPlan, { ProductID?: string }>
}
