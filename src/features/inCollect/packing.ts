import type { LevelCount } from './levels'

/** What a stored code means for the next one. */
export type Step =
  /** All codes of the task are collected; more are taken all the same. */
  | 'complete'
  /** The codes of this level fill a package of the level above, whose code must follow. */
  | 'full'
  /** A package is closed; the next one begins with its smallest units. */
  | 'nextPackage'
  | 'continue'

export interface Packing {
  /** Top level first, down to level 1. */
  levels: LevelCount[]
  /** The level for which the next code is taken. */
  expected: number
}

export const levelEntry = ({ levels }: Packing, level: number) => levels[levels.length - level]

export const collected = ({ levels }: Packing) =>
  levels.reduce((sum, level) => sum + level.CollectCount, 0)

/**
 * Counts a code stored at the expected level. It packs every code of the level below that was not
 * packed yet, so that level starts anew.
 */
export function countCode(packing: Packing, total: number): Step {
  const level = packing.expected
  const entry = levelEntry(packing, level)
  entry.CollectCount++
  entry.UnPCodeCount++
  if (level > 1) levelEntry(packing, level - 1).UnPCodeCount = 0

  const isComplete = collected(packing) === total
  packing.expected = isFull(entry) ? level + 1 : 1
  if (isComplete) return 'complete'
  if (packing.expected > 1) return 'full'
  return level > 1 ? 'nextPackage' : 'continue'
}

const isFull = ({ BaseLevelCount, UnPCodeCount }: LevelCount) =>
  BaseLevelCount > 0 && UnPCodeCount === BaseLevelCount

/** After a recount: the lowest level whose loose codes fill a package asks for that package's code. */
export function levelToResume({ levels }: Packing): number | undefined {
  const filled = levels.filter(
    ({ BaseLevelCount, UnPCodeCount }) => BaseLevelCount > 0 && UnPCodeCount >= BaseLevelCount,
  )
  return filled.length > 0 ? filled[filled.length - 1].Level + 1 : undefined
}
