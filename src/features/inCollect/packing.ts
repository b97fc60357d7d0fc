import type { LevelCount } from './levels'

/** What a stored code means for the next one. */
type Step =
  /** All codes of the task are collected; more are taken all the same. */
  | 'complete'
  /** The codes of this level fill a package of the level above, whose code must follow. */
  | 'full'
  /** A package is closed; the next one begins with its smallest units. */
  | 'nextPackage'
  | 'continue'

/** The levels of a package, top level first, down to level 1. */
type Levels = readonly LevelCount[]

export const levelEntry = (levels: Levels, level: number) => levels[levels.length - level]

export const collected = (levels: Levels) =>
  levels.reduce((sum, { CollectCount }) => sum + CollectCount, 0)

const isFull = ({ BaseLevelCount, UnPCodeCount }: LevelCount) =>
  BaseLevelCount > 0 && UnPCodeCount >= BaseLevelCount

/** The level for which the next code is taken: the smallest package that is full gets its own code first. */
export function expectedLevel(levels: Levels): number {
  const full = levels.filter(isFull)
  return full.length > 0 ? full[full.length - 1].Level + 1 : 1
}

/** What the package holds that is being filled, or waits for its code; none in a task of one level. */
export function openPackage(levels: Levels): LevelCount | undefined {
  const contents = levelEntry(levels, Math.max(1, expectedLevel(levels) - 1))
  return contents.BaseLevelCount > 0 ? contents : undefined
}

/**
 * Counts a code stored at the expected level. It packs every code of the level below that was not
 * packed yet, so that level starts anew.
 */
export function countCode(levels: Levels, total: number): Step {
  const level = expectedLevel(levels)
  const entry = levelEntry(levels, level)
  entry.CollectCount++
  entry.UnPCodeCount++
  if (level > 1) levelEntry(levels, level - 1).UnPCodeCount = 0

  if (collected(levels) === total) return 'complete'
  if (expectedLevel(levels) > 1) return 'full'
  return level > 1 ? 'nextPackage' : 'continue'
}
