import type { PackCode } from '@/records/activation'
import type { Measure } from '@/utils/amounts/quantity'

export type PackLevel = PackCode['CodeLevel']

/** What the printer puts codes on: packs of two sizes, and the single bags in them. */
export const packNames: Record<PackLevel, string> = { 3: '大包码', 2: '中包码', 1: '小包码' }

/** Maximum length. Longer codes belong to single bags. */
const LONGEST_OF_PACKS = 10

const isPartOfPack = (code: string) => code.indexOf('-') > 0

/** Returns the level of a typed code: "B13-2" is a part of "B13". */
export function levelOf(code: string): PackLevel {
  if (code.length > LONGEST_OF_PACKS) return 1
  return isPartOfPack(code) ? 2 : 3
}

/** Names a scanned code by its level. Corrects level 1 of short codes and level 3 of parts by their form. */
export function nameOf({ Code, CodeLevel }: PackCode) {
  if (CodeLevel === 1 && Code.length > LONGEST_OF_PACKS) return packNames[1]
  return packNames[CodeLevel === 2 || isPartOfPack(Code) ? 2 : 3]
}

/** Returns how many bags make up a package that is sold. Servers count packs in bags. */
export function measureOfBags({
  Weight,
  PackageWeight,
  PackageUnit,
}: {
  /** Weight of a bag. */
  Weight: number
  PackageWeight: number
  PackageUnit: string
}): Measure {
  const size = Math.round(PackageWeight / Weight)
  return { unit: PackageUnit, size: Number.isFinite(size) && size > 1 ? size : 1 }
}

/** Returns the codes from what the servers have found, which may also be objects. */
export const codesOf = (found: unknown[]) =>
  found.flatMap((one) => {
    const code = typeof one === 'object' && one && 'Code' in one ? one.Code : one
    return typeof code === 'string' ? [code] : []
  })

/** Adds the product's number to short codes, as each product has its own "B12". */
export const requestedCode = ({ Code, CodeLevel }: PackCode, ProductNum: number): PackCode => ({
  Code: Code.length < LONGEST_OF_PACKS ? `${ProductNum}_${Code}` : Code,
  CodeLevel,
})
