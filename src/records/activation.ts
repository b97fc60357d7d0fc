import type { Operation } from './operations'

/** A scanned code. Level 3 is a large pack, 2 a middle one, 1 a single bag. */
export interface PackCode {
  Code: string
  CodeLevel: 1 | 2 | 3
}

/** The codes that the servers found for the scanned ones. Sent back unchanged. */
export interface ResolvedCodes {
  /** Codes of packs. */
  LevelCodes: unknown[]
  /** Codes of the bags in the packs. Their number is the quantity sold. */
  TraceCodes: unknown[]
}

/** Bags that enter stock and are sold in one step. */
export interface PreCollectionSaleTask {
  CreateTime: string
  BatchNo: string
  ProductPackageID: string
  ProductID: string
  ProductNum: number
  /** The customer. */
  Saler: string
  SalerID: number
  WarehouseID: number
  SaleDocImgs: ''
  StoreRemark: string
  /** Where the seed comes from. */
  Source: string
  /** The finished task that made the bags; 0 if there is none. */
  ProducePlanID: string | number
  /** Short codes follow the number of their product: "1003_B12". */
  Codes: PackCode[]
}

/** What is sold for one line of an order. */
export interface ActivatedLine {
  ProductPackageID: string
  /** Ordered quantity in packages. */
  DemandCount: number
  Name: string
  Brand: string
  Type: string
  Weight: number
  WeightUnit: string
  PackageWeight: number
  PackageUnit: string
  ProductPackageName: string
  /** Number of bags that the check found. */
  ActivationSaleCount: number
  /** Id of the order line. */
  DemandItemID: number
  ProducePlanID: string | number
  BatchNo: string
  /** The codes as scanned. */
  LevelCodes: PackCode[]
  /** All codes that the check found: first those of packs, then those of bags. */
  TraceCodes?: unknown[]
}

interface PreCollectionFromDemandBill {
  CreateTime: string
  BatchNo: string
  StoreRemark: string
  WarehouseName: string
  WarehouseID: number
  Source: string
  DemandBillNo: string
  /** Keyed by product id. */
  ProductCodes: Record<string, ActivatedLine>
}

export interface ActivationOperations {
  '/api/Collect/CheckPreCollectionLevelCodes': Operation<PreCollectionSaleTask, ResolvedCodes>
  '/api/Collect/SubmitPreCollectionSaleTask': Operation<
    PreCollectionSaleTask & {
      /** Number of bags that the check found. */
      SaleCount: number
      /** All codes that the check found: first those of packs, then those of bags. */
      TraceCodes: unknown[]
    },
    unknown
  >
  /** Request and reply are keyed by product id. */
  '/api/Collect/CheckPreCollectionMultiProductLevelCodes': Operation<
    { ProductCodes: Record<string, PackCode[]> },
    Record<string, ResolvedCodes>
  >
  '/api/Collect/SubmitPreCollectionFromDemandBill': Operation<PreCollectionFromDemandBill, unknown>
}
