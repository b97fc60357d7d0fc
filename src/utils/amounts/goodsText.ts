import type { StoredPackage } from '@/records/productStock'
import { moneyText } from '../QLib/money'
import { FineFloat, shownCount, UnitTransform } from '../QLib/numbers'
import { $c, plainText } from './exact'

const smallerUnits: Record<string, string | undefined> = { t: 'kg', kg: 'g', l: 'ml' }

/** Formats a weight or volume in the unit that reads best, which may be smaller than `unit`. */
export function weightText(amount: number, unit: string): string {
  const smaller = smallerUnits[unit.toLowerCase()]
  // Two decimals of a ton would only be exact to 10 kg.
  const rounded = unit.toLowerCase() === 't' ? amount : FineFloat(amount)
  return smaller && amount !== 0 && Math.abs(amount) < 0.1
    ? weightText($c(amount).multiply(1000).value, smaller)
    : UnitTransform(rounded, unit, 4)
}

/** Adds the total weight to a count, as in 12箱(60kg). Cartons and labels are counted, not weighed. */
export const withWeight = (text: string, count: number, weight: number, unit: string) =>
  Number(weight) > 0
    ? `${text}(${weightText(Math.abs($c(count).multiply(weight).value), unit)})`
    : text

/** Formats a count of packages, such as 12箱. */
export const packageCountText = (
  count: number,
  { PackageUnit }: Pick<StoredPackage, 'PackageUnit'>,
) => `${shownCount(count)}${PackageUnit}`

/** Records name their weight unit in one of two fields. */
type Packed = Pick<StoredPackage, 'PackageUnit' | 'PackageWeight'> & {
  LiteWeightUnit?: string
  WeightUnit?: string
}

/** Formats a count of packages with its weight. `shown` replaces the count if it isn't rounded as usual. */
export const weighedGoods = (count: number, goods: Packed, shown?: number | string) =>
  withWeight(
    shown === undefined ? packageCountText(count, goods) : `${shown}${goods.PackageUnit}`,
    count,
    goods.PackageWeight,
    goods.LiteWeightUnit || goods.WeightUnit || '',
  )

interface Ingredient {
  Unit: string
  Weight: number
  WeightUnit: string
}

/** Formats the amount of an ingredient in a recipe or plan, such as 2.4袋(60kg). */
export const weighedItem = (count: number, { Unit, Weight, WeightUnit }: Ingredient) =>
  withWeight(`${plainText(shownCount(count, 4))}${Unit}`, count, Weight, WeightUnit)

export const costText = (price: number, count: number) => moneyText($c(price).multiply(count).value)
