import { FomatFloat, shownCount } from '../QLib/numbers'
import { $c, plainText } from './exact'

/**
 * The package in which a quantity is shown and typed. It is stored, compared and sent as the exact count of
 * smallest units: 100 units at 3 per package show as 33.33 and stay 100.
 */
export interface Measure {
  unit: string
  /** Smallest units per package. */
  size: number
  /** Name of the smallest unit, if it differs from the package. */
  smallUnit?: string
  /** Decimals that are displayed; 2 by default. */
  places?: number
}

/** Converts to packages, rounded for display only. */
export const inPackages = (units: number, { size, places }: Measure): number =>
  shownCount($c(units).divide(size).value, places)

/**
 * Formats a quantity for a field, with enough decimals to be read back to the same unit. Recipes use
 * fractions of a unit, too.
 */
export function fieldText(units: number, { size }: Measure): string {
  const places = Math.max(Number.isInteger(units) ? 2 : 4, Math.ceil(Math.log10(size)))
  return plainText(shownCount($c(units).divide(size).value, places))
}

export const quantityText = (units: number, measure: Measure) =>
  `${plainText(inPackages(units, measure))}${measure.unit}`

/** Formats a quantity of large packages in their small units, such as = 36袋. Empty if there are none. */
export const smallUnitsText = (units: number | undefined, { smallUnit }: Measure) =>
  smallUnit && units ? `= ${shownCount(units)}${smallUnit}` : ''

/** Lists goods with their quantities, such as 山楂汁 4箱，白砂糖 2袋. */
export const quantitiesText = (goods: { name: string; count?: number; measure: Measure }[]) =>
  goods.map(({ name, count = 0, measure }) => `${name} ${quantityText(count, measure)}`).join('，')

/** Units of weight, volume, length and area, which can be divided. Goods in other units are counted. */
const DIVISIBLE =
  /^(t|kg|g|mg|l|ml|m|cm|m2|m3|吨|公斤|千克|市?斤|两|克|毫克|磅|升|公升|毫升|米|厘米|平方米?|立方米?)$/i

/** Keyboards also offer single characters such as ㎏ and ㎡. */
export const isDivisible = (unit: string) => DIVISIBLE.test(unit.normalize('NFKC').trim())

/**
 * Converts a typed count of packages to smallest units. If it looks like the available quantity
 * (`available`), it means exactly that. Otherwise, counted goods mean the whole number of units that looks like
 * it, if there is one: 0.7 boxes of 144 bottles are 101 bottles.
 */
export function inUnits(
  typed: number | string,
  { size, smallUnit = '', places = 2 }: Omit<Measure, 'unit'>,
  available?: number,
): number {
  const count = $c(typed)
  if (count.value === 0) return 0
  const decimals = count.toString().split('.')[1]?.length ?? 0
  // Further decimals would show the rounding errors of the numbers themselves.
  const rounded = (packages: number) =>
    FomatFloat(packages, Math.min(Math.max(places, decimals), 10))
  const readsLikeIt = (units: number) =>
    rounded($c(units).divide(size).value) === rounded(count.value)
  if (available !== undefined && readsLikeIt(available)) return available
  const exact = count.multiply(size).value
  const whole = Math.round(exact)
  const isCounted = Number.isInteger(size) && !isDivisible(smallUnit)
  return isCounted && readsLikeIt(whole) ? whole : exact
}

/** Counts with more decimals weren't typed, but calculated, and then rounded or cut. */
const TYPED_DECIMALS = 3

/**
 * Like `inUnits`, for counts that may have been rounded on their way: 0.6666 boxes are two of three bags, and
 * 0.761111 barrels of 18 kg are 13.7 kg.
 */
export function receivedUnits(count: number, measure: Pick<Measure, 'size' | 'smallUnit'>): number {
  const units = inUnits(count, measure)
  const decimals = String(count).split('.')[1]?.length ?? 0
  if (measure.size === 1 || decimals <= TYPED_DECIMALS) return units
  // Take the roundest quantity that would have given this count.
  const error = measure.size / 10 ** Math.min(decimals, 8)
  const candidates = [0, 1, 2, 3].map((places) => FomatFloat(units, places))
  const isNear = (candidate: number) => Math.abs($c(candidate).subtract(units).value) < error
  return candidates.find(isNear) ?? units
}
