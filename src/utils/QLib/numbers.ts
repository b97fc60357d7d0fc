import { plainText } from '../amounts/exact'

/** Rounds to `places` decimals, halves upwards. */
export function FomatFloat(value: number, places = 2): number {
  const factor = 10 ** places
  // Adding 0 turns -0 into 0.
  return Math.round(value * factor) / factor + 0
}

/** Rounds a calculated amount to at least three digits: 37.5 g of a 25 kg bag mustn't turn into 50 g. */
export function FineFloat(value: number): number {
  const places = value === 0 ? 2 : 2 - Math.floor(Math.log10(Math.abs(value)))
  return FomatFloat(value, Math.max(2, places))
}

const FINEST = 8

/** Rounds a count for display, with more decimals if it would otherwise show as 0. */
export const shownCount = (count: number, places = 2): number =>
  count !== 0 && Math.abs(count) < 10 ** -places && places < FINEST
    ? shownCount(count, places + 1)
    : FomatFloat(count, places)

/** Formats a number with thousands separators. Only small ones have more than two decimals. */
export const NumFormat = (value: number): string =>
  Math.abs(value) < 1
    ? plainText(shownCount(value))
    : String(FomatFloat(value)).replace(/\B(?=(\d{3})+(?!\d))/g, ',')

const largerUnit: Record<string, string> = { g: 'kg', kg: 't', ml: 'l' }

/** Formats a weight or volume in the unit that reads best, from `unit` upwards. */
export function UnitTransform(
  value: number | string | null | undefined,
  unit: string,
  places = 2,
): string {
  const amount = FomatFloat(Number.parseFloat(String(value)) || 0, places)
  let shownUnit = ['G', 'KG', 'ML'].includes(unit) ? unit.toLowerCase() : unit
  let size = 1
  while (amount >= size * 1000 && largerUnit[shownUnit]) {
    size *= 1000
    shownUnit = largerUnit[shownUnit]
  }
  return `${FomatFloat(amount / size, places)}${shownUnit}`
}
