import type { LevelCount } from './levels'

/** What comes after a stored code. */
type Step =
  /** The task has all its codes, but can take more. */
  | 'complete'
  /** A package of the level above is full, and its code must follow. */
  | 'full'
  /** A package is closed. The next one begins with its smallest units. */
  | 'nextPackage'
  | 'continue'

/** The levels of a package, from the top level down to level 1. */
type Levels = readonly LevelCount[]

export const levelEntry = (levels: Levels, level: number) => levels[levels.length - level]

export const collected = (levels: Levels) =>
  levels.reduce((sum, { CollectCount }) => sum + CollectCount, 0)

const isFull = ({ BaseLevelCount, UnPCodeCount }: LevelCount) =>
  BaseLevelCount > 0 && UnPCodeCount >= BaseLevelCount

/** Returns the level of the next code. The smallest package that is full needs its own code first. */
export function expectedLevel(levels: Levels): number {
  const full = levels.filter(isFull)
  return full.length > 0 ? full[full.length - 1].Level + 1 : 1
}

/** Returns the contents of the package that is being filled or needs its code. Undefined with one level. */
export function unfinishedPackage(levels: Levels): LevelCount | undefined {
  const contents = levelEntry(levels, Math.max(1, expectedLevel(levels) - 1))
  return contents.BaseLevelCount > 0 ? contents : undefined
}

/**
 * Counts a code stored at the expected level. It packs all unpacked codes of the level below, so that their
 * count restarts.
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
