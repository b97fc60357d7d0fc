import { $c } from './exact'
import { FomatFloat, shownCount } from './QLib/numbers'

/**
 * The package in which a quantity is shown and typed. What is stored, compared and sent is always the
 * exact count of smallest units: 100 of them at three a package show as 33.33 and stay 100.
 */
export interface Measure {
  unit: string
  /** Smallest units in a package. */
  size: number
  /** What the smallest units are called, where they differ from the package. */
  smallUnit?: string
}

/** A quantity in packages, rounded: for the eye only. */
export const inPackages = (units: number, { size }: Measure): number =>
  shownCount($c(units).divide(size).value)

/**
 * A quantity as it stands in a field: with as many places as it takes to be read back to the same unit. Recipes
 * take parts of a unit, too.
 */
export function fieldText(units: number, { size }: Measure): string {
  const places = Math.max(Number.isInteger(units) ? 2 : 4, Math.ceil(Math.log10(size)))
  return String(shownCount($c(units).divide(size).value, places))
}

export const quantityText = (units: number, measure: Measure) =>
  `${inPackages(units, measure)}${measure.unit}`

/**
 * Smallest units of a typed count of packages. A count that reads like all there is means exactly all; any
 * other means the whole number of units that reads like it, if there is one.
 */
export function inUnits(
  typed: number | string,
  { size }: Pick<Measure, 'size'>,
  there?: number,
): number {
  const count = $c(typed)
  if (count.value === 0) return 0
  const decimals = count.toString().split('.')[1]?.length ?? 0
  // More places than these hold the rounding of the numbers themselves.
  const rounded = (packages: number) => FomatFloat(packages, Math.min(Math.max(2, decimals), 10))
  const readsLikeIt = (units: number) =>
    rounded($c(units).divide(size).value) === rounded(count.value)
  if (there !== undefined && readsLikeIt(there)) return there
  const exact = count.multiply(size).value
  const whole = Math.round(exact)
  return readsLikeIt(whole) ? whole : exact
}
