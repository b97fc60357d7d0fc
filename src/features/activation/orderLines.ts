import type { ActivatedLine, PackCode, ResolvedCodes } from '@/records/activation'
import { isSameId } from '@/records/ids'
import type { ProductDemandItem } from '@/records/orders'
import { $c } from '@/utils/amounts/exact'
import { inUnits } from '@/utils/amounts/quantity'
import { shownCount } from '@/utils/QLib/numbers'
import type { ScannedPack } from './packScan'
import { measureOfBags } from './packs'

/** The finished plan that has made the bags of a line. */
export interface LinePlan {
  ProducePlanID: string
  BatchNo: string
  Remark?: string
}

/**
 * Returns the lines of an order that are sold together: one per product, as the servers assign codes by
 * product. An earlier line of the same product follows once the later one is done.
 */
export const linesByProduct = (items: ProductDemandItem[]): ProductDemandItem[] => [
  ...new Map(items.map((item) => [String(item.ProductID), item])).values(),
]

/** Returns how many packages a line still waits for. */
const waitingCount = ({ DemandCount, SaleCount }: ProductDemandItem) =>
  $c(DemandCount).subtract(SaleCount).value

export const waitingText = (item: ProductDemandItem) =>
  `${shownCount(waitingCount(item))}${item.PackageUnit}`

/** Returns the codes of a line in the form that the servers take. */
export const codesOfLine = (packs: ScannedPack[], { ProductID }: ProductDemandItem): PackCode[] =>
  packs
    .filter((pack) => isSameId(pack.ProductID, ProductID))
    .map(({ Code, CodeLevel }) => ({ Code, CodeLevel }))

/** A line to be sold, with what the order still waits for. */
export interface FoundLine extends ActivatedLine {
  waiting: number
}

export const activatedLine = (
  item: ProductDemandItem,
  packs: ScannedPack[],
  { LevelCodes, TraceCodes }: ResolvedCodes = { LevelCodes: [], TraceCodes: [] },
  { ProducePlanID, BatchNo }: LinePlan = { ProducePlanID: '', BatchNo: '' },
): FoundLine => ({
  waiting: waitingCount(item),
  ProductPackageID: item.ProductPackageID,
  DemandCount: item.DemandCount,
  Name: item.Name,
  Brand: item.Brand,
  Type: item.Type,
  Weight: item.Weight,
  WeightUnit: item.WeightUnit,
  PackageWeight: item.PackageWeight,
  PackageUnit: item.PackageUnit,
  ProductPackageName: item.ProductPackageName,
  ActivationSaleCount: TraceCodes.length,
  DemandItemID: item.ID,
  ProducePlanID: ProducePlanID || 0,
  BatchNo,
  LevelCodes: codesOfLine(packs, item),
  TraceCodes: [...LevelCodes, ...TraceCodes],
})

/** Whether exactly as many bags were found as the order waits for. */
export const fitsOrder = (line: FoundLine) =>
  inUnits(line.waiting, measureOfBags(line)) === line.ActivationSaleCount
