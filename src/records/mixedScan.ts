import type { Operation, Whole } from './operations'

/** Packages of one size. */
export interface MixedGoods {
  ProductBrand: string
  ProductName: string
  ProductPackageName: string
  Count: number
  PackageUnit: string
}

/** The returned goods, by a text that says who returns them to whom. */
export type ReturnStep = Record<string, MixedGoods[]>

/** How goods held by dealers would return to the company. Sending it back unchanged carries it out. */
export interface ReturnFlow {
  PackageGroups: MixedGoods[]
  /** From dealers of level 5 to those of level 4, and so on. Level 0 is the company. */
  L5To4?: ReturnStep
  L4To3?: ReturnStep
  L3To2?: ReturnStep
  L2To1?: ReturnStep
  L1To0?: ReturnStep
}

export interface MixedScanOperations {
  '/api/Collect/CheckReturnInScanMixCodes': Operation<{ Codes: { Code: string }[] }, ReturnFlow>
  /** Takes the goods into a warehouse. */
  '/api/Collect/SubmitScanMixCodesReturnIn': Operation<
    Whole<ReturnFlow & { WarehouseName: string; WarehouseID: number }>,
    unknown
  >
  /** Sells the goods on to a customer. */
  '/api/Collect/SubmitScanMixCodes2Transfer': Operation<
    Whole<ReturnFlow & { CustomerName: string; CustomerID: number }>,
    unknown
  >
}
