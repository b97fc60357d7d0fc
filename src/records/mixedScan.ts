import type { Operation, Whole } from './operations'

/** Packages of one specification. */
export interface MixedGoods {
  ProductBrand: string
  ProductName: string
  ProductPackageName: string
  Count: number
  PackageUnit: string
}

/** Who gives goods back to whom, with what they are. */
export type ReturnStep = Record<string, MixedGoods[]>

/** How goods that dealers hold would come back to the company. Sent back as it is, it is carried out. */
export interface ReturnFlow {
  PackageGroups: MixedGoods[]
  /** From dealers of the fifth level to those of the fourth, and so on; level 0 is the company. */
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
  /** Sells them on to a customer. */
  '/api/Collect/SubmitScanMixCodes2Transfer': Operation<
    Whole<ReturnFlow & { CustomerName: string; CustomerID: number }>,
    unknown
  >
}
