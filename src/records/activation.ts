import type { Operation } from './operations'

/** A code as it was scanned: 3 on a large pack, 2 on a middle one, 1 on a single bag. */
export interface PackCode {
  Code: string
  CodeLevel: 1 | 2 | 3
}

/** Codes that the servers have found for those that were scanned: they go back as they came. */
export interface ResolvedCodes {
  /** Those of packs. */
  LevelCodes: unknown[]
  /** Those of the bags in them: so many are sold. */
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
  /** The finished task that has made them; 0 without one. */
  ProducePlanID: string | number
  /** Short codes stand behind the number of their product: "1003_B12". */
  Codes: PackCode[]
}

/** What is sold of a line of an order. */
export interface ActivatedLine {
  ProductPackageID: string
  /** What was ordered, in packages. */
  DemandCount: number
  Name: string
  Brand: string
  Type: string
  Weight: number
  WeightUnit: string
  PackageWeight: number
  PackageUnit: string
  ProductPackageName: string
  /** How many bags the check has found. */
  ActivationSaleCount: number
  /** The line of the order. */
  DemandItemID: number
  ProducePlanID: string | number
  BatchNo: string
  /** As they were scanned. */
  LevelCodes: PackCode[]
  /** All that the check has found: those of packs, then those of bags. */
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
  /** By the ids of their products. */
  ProductCodes: Record<string, ActivatedLine>
}

export interface ActivationOperations {
  '/api/Collect/CheckPreCollectionLevelCodes': Operation<PreCollectionSaleTask, ResolvedCodes>
  '/api/Collect/SubmitPreCollectionSaleTask': Operation<
    PreCollectionSaleTask & {
      /** How many bags the check has found. */
      SaleCount: number
      /** All that it has found: those of packs, then those of bags. */
      TraceCodes: unknown[]
    },
    unknown
  >
  /** Both by the ids of products. */
  '/api/Collect/CheckPreCollectionMultiProductLevelCodes': Operation<
    { ProductCodes: Record<string, PackCode[]> },
    Record<string, ResolvedCodes>
  >
  '/api/Collect/SubmitPreCollectionFromDemandBill': Operation<PreCollectionFromDemandBill, unknown>
}
