import type { BatchSaleOutLine, OutItem, WaitOutItem } from '@/records/saleOut'
import { $c, sumOf } from '@/utils/amounts/exact'
import { isDivisible, type Measure, receivedUnits } from '@/utils/amounts/quantity'
import type { SaleLine } from '@/utils/device/taskTables'
import { FomatFloat, shownCount } from '@/utils/QLib/numbers'
import { levelsOf } from '@/utils/QLib/packages'

/** Formats smallest units in the levels of a package, such as 1箱2袋. */
export function inLevels(units: number, levels: Measure[]): string {
  let rest = units
  let text = ''
  for (const [index, { unit, size }] of levels.entries()) {
    const isSmallest = index === levels.length - 1
    // Goods sold by weight leave part of a smallest unit.
    const count = isSmallest ? shownCount(rest, 4) : Math.floor($c(rest).divide(size).value)
    if (count) text += `${count}${unit}`
    rest = $c(rest).subtract($c(count).multiply(size)).value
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

const smallUnitOf = (levels: Measure[]) => levels[levels.length - 1].unit

/**
 * Returns the package in which a stock is counted. Its size follows from its weights. These may be rounded, so a
 * level of almost the same size is preferred.
 */
export function stockMeasure(stock: WaitOutItem, levels: Measure[]): Measure {
  const smallUnit = smallUnitOf(levels)
  const size = stock.PackageWeight / stock.LiteWeight
  const level = levels.find((one) => Math.abs(one.size / size - 1) < 0.01)
  // A barrel may hold 190.5 kg.
  const places = isDivisible(smallUnit) ? 4 : 0
  return { unit: stock.PackageUnit, size: level?.size ?? FomatFloat(size, places), smallUnit }
}

export const stockUnits = (stock: WaitOutItem, levels: Measure[]) =>
  receivedUnits(stock.SurplusCount, stockMeasure(stock, levels))

export const unitsOf = (shares: StockShare[], levels: Measure[]) =>
  sumOf(
    shares.flatMap(({ counts }) =>
      levels.map(({ size }, level) => $c(counts[level]).multiply(size)),
    ),
  ).value

/**
 * Returns why a stock can't give what was typed. Allows parts of a bag while the user `isTyping`, as 0.25 boxes of 12
 * bags are only 0.2 until the last digit.
 */
export function shareRefusal(
  share: StockShare,
  levels: Measure[],
  missing: number,
  isTyping = false,
) {
  const units = unitsOf([share], levels)
  const inStock = stockUnits(share.stock, levels)
  const isCounted = !isDivisible(smallUnitOf(levels)) && [missing, inStock].every(Number.isInteger)
  const hasPart = isCounted && !isTyping && !Number.isInteger(units)
  if (hasPart || units < 0) return '出库数量只能填整数'
  if (units > inStock) return '出库不可大于库存数量'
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
    (missing, { ProductStorageItems }) =>
      $c(missing).subtract(unitsOf(ProductStorageItems, levels)).value,
    receivedUnits(SaleCount, { ...levels[0], smallUnit: smallUnitOf(levels) }),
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
      const { size } = stockMeasure(share.stock, levels)
      return {
        StorageID: share.stock.StorageID,
        OutCount: FomatFloat(unitsOf([share], levels) / size, 6),
        OutRemark: share.OutRemark,
      }
    }),
  )
  return { ...line, OutItemJson: JSON.stringify(items) }
}
