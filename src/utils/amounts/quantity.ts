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
}

/** Converts to packages, rounded for display only. */
export const inPackages = (units: number, { size }: Measure): number =>
  shownCount($c(units).divide(size).value)

/**
 * Formats a quantity for a field, with enough decimals to be read back to the same unit. Recipes use
 * fractions of a unit, too.
 */
export function fieldText(units: number, { size }: Measure): string {
  const places = Math.max(Number.isInteger(units) ? 2 : 4, Math.ceil(Math.log10(size)))
  return plainText(shownCount($c(units).divide(size).value, places))
}

export const quantityText = (units: number, measure: Measure) =>
  `${inPackages(units, measure)}${measure.unit}`

/** Formats a quantity of large packages in their small units, such as = 36袋. Empty if there are none. */
export const smallUnitsText = (units: number | undefined, { smallUnit }: Measure) =>
  smallUnit && units ? `= ${shownCount(units)}${smallUnit}` : ''

/** Lists goods with their quantities, such as 山楂汁 4箱，白砂糖 2袋. */
export const quantitiesText = (goods: { name: string; count?: number; measure: Measure }[]) =>
  goods.map(({ name, count = 0, measure }) => `${name} ${quantityText(count, measure)}`).join('，')

/**
 * Converts a typed count of packages to smallest units. If it looks like the available quantity
 * (`available`), it means exactly that; otherwise the whole number of units that looks like it, if there is
 * one.
 */
export function inUnits(
  typed: number | string,
  { size }: Pick<Measure, 'size'>,
  available?: number,
): number {
  const count = $c(typed)
  if (count.value === 0) return 0
  const decimals = count.toString().split('.')[1]?.length ?? 0
  function readsLikeIt(units: number, leastPlaces = 2) {
    // Further decimals would show the rounding errors of the numbers themselves.
    const places = Math.min(Math.max(leastPlaces, decimals), 10)
    return FomatFloat($c(units).divide(size).value, places) === FomatFloat(count.value, places)
  }
  if (available !== undefined && readsLikeIt(available)) return available
  const exact = count.multiply(size).value
  const whole = Math.round(exact)
  // A barrel of 60.2 kg isn't 60 kg, and half a barrel of 125 kg isn't 63 kg.
  const isRounded = Number.isInteger(size) && readsLikeIt(whole, decimals < 2 ? placesFor(size) : 2)
  return isRounded ? whole : exact
}
