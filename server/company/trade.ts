import { FomatFloat } from '../../src/utils/QLib/numbers'

/** Selling price per tonne in yuan, by product type. */
const prices: Record<string, number> = {
  糕点: 26000,
  面包: 19000,
  乳制品: 13000,
  饮料: 8000,
  肉制品: 125000,
  蛋制品: 32000,
  谷物: 15000,
  休闲食品: 48000,
}

const TONNES: Record<string, number> = { g: 1e-6, ml: 1e-6, kg: 1e-3, l: 1e-3 }

/** Falls back to a default, as users can add types of their own. */
const priceOf = (type: string) => prices[type] ?? prices.谷物

export const inTonnes = (weight: number, unit: string) =>
  weight * (TONNES[unit.toLowerCase()] ?? TONNES.kg)

/** Returns the selling price of goods by their weight. */
export const saleValue = (type: string, weight: number, unit: string) =>
  FomatFloat(priceOf(type) * inTonnes(weight, unit))

/** Returns a number between 0 and 1, always the same for the same arguments. */
export function pseudoRandom(...numbers: number[]) {
  const wave = Math.sin(numbers.reduce((sum, number) => sum * 31.7 + number + 1, 7)) * 43758.5453
  return wave - Math.floor(wave)
}
