import type { PackCode } from '@/records/activation'
import type { Measure } from '@/utils/quantity'

export type PackLevel = PackCode['CodeLevel']

/** What the printing house puts codes on: packs of two sizes, and the single bags in them. */
export const packNames: Record<PackLevel, string> = { 3: '大包码', 2: '中包码', 1: '小包码' }

/** Longer codes are those of single bags. */
const LONGEST_OF_PACKS = 10

const isPartOfPack = (code: string) => code.indexOf('-') > 0

/** What a typed code stands on: "B13-2" is a part of "B13". */
export function levelOf(code: string): PackLevel {
  if (code.length > LONGEST_OF_PACKS) return 1
  return isPartOfPack(code) ? 2 : 3
}

/** What a scanned code looks like, whatever button was pressed for it. */
export function nameOf({ Code, CodeLevel }: PackCode) {
  if (CodeLevel === 1 && Code.length > LONGEST_OF_PACKS) return packNames[1]
  return packNames[CodeLevel === 2 || isPartOfPack(Code) ? 2 : 3]
}

/** Servers count the bags in packs. Twelve of them may be one package of what is sold. */
export function measureOfBags({
  Weight,
  PackageWeight,
  PackageUnit,
}: {
  /** Of a bag. */
  Weight: number
  PackageWeight: number
  PackageUnit: string
}): Measure {
  const size = Math.round(PackageWeight / Weight)
  return { unit: PackageUnit, size: Number.isFinite(size) && size > 1 ? size : 1 }
}

/** The codes among what the servers have found: they may say more of each. */
export const codesOf = (found: unknown[]) =>
  found.flatMap((one) => {
    const code = typeof one === 'object' && one && 'Code' in one ? one.Code : one
    return typeof code === 'string' ? [code] : []
  })

/** Each product has a "B12" of its own: short codes go out behind its number. */
export const requestedCode = ({ Code, CodeLevel }: PackCode, ProductNum: number): PackCode => ({
  Code: Code.length < LONGEST_OF_PACKS ? `${ProductNum}_${Code}` : Code,
  CodeLevel,
})

/** Bags that were made on a day are the batch of its number. */
export const ofDate = (CreateTime: string) => ({
  CreateTime,
  BatchNo: CreateTime.replace(/-/g, ''),
})
