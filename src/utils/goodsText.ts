import type { StoredPackage } from '@/records/productStock'
import { $c } from './exact'
import { moneyText } from './QLib/money'
import { shownCount, UnitTransform } from './QLib/numbers'

const smallerUnits: Record<string, string | undefined> = { t: 'kg', kg: 'g', l: 'ml' }

/** A weight or volume in the unit that reads best, however little it is. */
export function weightText(amount: number, unit: string): string {
  const smaller = smallerUnits[unit.toLowerCase()]
  return smaller && amount !== 0 && Math.abs(amount) < 0.1
    ? weightText($c(amount).multiply(1000).value, smaller)
    : UnitTransform(amount, unit)
}

/** A count with what so many weigh, such as 12箱(60kg). Cartons and labels are counted, not weighed. */
export const withWeight = (text: string, count: number, weight: number, unit: string) =>
  Number(weight) > 0
    ? `${text}(${weightText(Math.abs($c(count).multiply(weight).value), unit)})`
    : text

/** So many packages of goods, such as 12箱. */
export const countOf = (count: number, { PackageUnit }: Pick<StoredPackage, 'PackageUnit'>) =>
  `${shownCount(count)}${PackageUnit}`

/** Records name the unit of their weight in one way or the other. */
type Packed = Pick<StoredPackage, 'PackageUnit' | 'PackageWeight'> & {
  LiteWeightUnit?: string
  WeightUnit?: string
}

/** So many packages with their weight. `shown`: the count as it is written, where it isn't rounded as usual. */
export const weighedGoods = (count: number, goods: Packed, shown?: number | string) =>
  withWeight(
    shown === undefined ? countOf(count, goods) : `${shown}${goods.PackageUnit}`,
    count,
    goods.PackageWeight,
    goods.LiteWeightUnit || goods.WeightUnit || '',
  )

interface Ingredient {
  Unit: string
  Weight: number
  WeightUnit: string
}

/** What a recipe or a plan takes of something, such as 2.4袋(60kg). */
export const weighedItem = (count: number, { Unit, Weight, WeightUnit }: Ingredient) =>
  withWeight(`${shownCount(count, 4)}${Unit}`, count, Weight, WeightUnit)

/** What so many cost at a price. */
export const costText = (price: number, count: number) => moneyText($c(price).multiply(count).value)
