import type { BatchSaleOutLine, OutItem, WaitOutItem } from '@/records/saleOut'
import { $c } from '@/utils/amounts/exact'
import { inUnits, type Measure } from '@/utils/amounts/quantity'
import type { SaleLine } from '@/utils/device/taskTables'
import { FomatFloat } from '@/utils/QLib/numbers'
import { levelsOf } from '@/utils/QLib/packages'

/** Formats smallest units in the levels of a package, such as 1箱2袋. */
export function inLevels(units: number, levels: Measure[]): string {
  let rest = units
  let text = ''
  for (const { unit, size } of levels) {
    const count = Math.floor(rest / size)
    if (count) text += `${count}${unit}`
    rest -= count * size
  }
  return text || `0${levels[0].unit}`
}

/** What is taken from one stock: a typed count for each package level, largest first. */
export interface StockShare {
  stock: WaitOutItem
  counts: string[]
  OutRemark: string
}

/** A production batch from which a line takes goods. */
export interface CollectItem {
  /** The code by which the batch was found. */
  Code: string
  ProducePlanID: string
  ProduceBatchNo: string
  ProductStorageItems: StockShare[]
}

/** Gives a size to stock without weights: its unit tells which of the line's packages it is. */
export const withPackageSize = (stock: WaitOutItem, levels: Measure[]): WaitOutItem =>
  stock.PackageWeight > 0 && stock.LiteWeight > 0
    ? stock
    : {
        ...stock,
        PackageWeight: levels.find(({ unit }) => unit === stock.PackageUnit)?.size ?? 1,
        LiteWeight: 1,
      }

export const stockMeasure = (stock: WaitOutItem): Measure => ({
  unit: stock.PackageUnit,
  size: Math.round(stock.PackageWeight / stock.LiteWeight),
})

export const stockUnits = (stock: WaitOutItem) => inUnits(stock.SurplusCount, stockMeasure(stock))

export const unitsOf = (shares: StockShare[], levels: Measure[]) =>
  shares.reduce(
    (sum, { counts }) =>
      levels.reduce((total, { size }, level) => total + Number(counts[level]) * size, sum),
    0,
  )

/** Returns why a stock can't give what was typed. */
export function shareRefusal(share: StockShare, levels: Measure[], missing: number) {
  const units = unitsOf([share], levels)
  if (units > stockUnits(share.stock)) return '出库不可大于库存数量'
  return units > missing ? '出库数量大于剩余需求数量' : undefined
}

/** A product line whose goods are taken from stock by batch. */
export interface BatchLine extends SaleLine {
  levels: Measure[]
  CollectItems: CollectItem[]
  /** In packages, rounded for display. */
  readonly CollectCount: number
}

/** Returns how many smallest units a line lacks, not counting `beside`. Negative if it has too many. */
export const missingOf = ({ SaleCount, levels, CollectItems }: BatchLine, beside?: CollectItem) =>
  CollectItems.filter((item) => item !== beside).reduce(
    (missing, { ProductStorageItems }) => missing - unitsOf(ProductStorageItems, levels),
    inUnits(SaleCount, levels[0]),
  )

export const batchLine = (line: SaleLine, CollectItems: CollectItem[] = []): BatchLine => ({
  ...line,
  levels: levelsOf(line.ProductPackageRatio),
  CollectItems,
  get CollectCount() {
    const [{ size }] = this.levels
    const missing = missingOf(this)
    return missing
      ? FomatFloat($c(this.SaleCount).subtract(missing / size).value, 4)
      : this.SaleCount
  },
})

/** Converts a complete line to the form in which it is submitted. */
export function toSubmittedLine({
  levels,
  CollectItems,
  ...line
}: BatchLine): SaleLine & Omit<BatchSaleOutLine, 'ShowCodes'> {
  const items = CollectItems.flatMap(({ ProductStorageItems }) =>
    ProductStorageItems.map((share): OutItem => {
      const { size } = stockMeasure(share.stock)
      return {
        StorageID: share.stock.StorageID,
        OutCount: FomatFloat(unitsOf([share], levels) / size, 6),
        OutRemark: share.OutRemark,
      }
    }),
  )
  return { ...line, OutItemJson: JSON.stringify(items) }
}
