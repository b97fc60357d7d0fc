import type { CodeType } from '@/records/device'

/** The codes of one package level of a task. A task keeps the list of its levels as JSON text. */
export interface LevelCount {
  Level: number
  /** Codes that the task needs. */
  Count: number
  CollectCount: number
  /** How many packages of this level go into one of the level above; 0 for the top level. */
  BaseLevelCount: number
  /** Collected codes that no package of the level above holds yet. */
  UnPCodeCount: number
  unit: string
}

interface PlannedPackages {
  /** Counts and unit words from the top level down, such as 1箱:10盒:5瓶. */
  ProductPackageRatio: string
  /** Packages of the top level. */
  CollectCount: number | string
  CodeType: CodeType | ''
}

/** What follows from a task's package and planned count; of set labels only the top level is scanned. */
export function CalcCodeCount({ ProductPackageRatio, CollectCount, CodeType }: PlannedPackages) {
  const LevelRatio = ProductPackageRatio.replace(/[\u4e00-\u9fa5]/g, '')
  const ratio = LevelRatio.split(':')
  const units = ProductPackageRatio.replace(/[0-9]/g, '').split(':')
  const levels: LevelCount[] = []
  for (const [i, part] of ratio.entries()) {
    const perPackage = Number.parseInt(part, 10)
    levels.push({
      Level: ratio.length - i,
      // Of 33.33 planned boxes, 33 can be packed.
      Count: i === 0 ? Math.trunc(Number(CollectCount)) : perPackage * levels[i - 1].Count,
      CollectCount: 0,
      BaseLevelCount: i === 0 ? 0 : perPackage,
      UnPCodeCount: 0,
      unit: units[i],
    })
  }
  const TotalCount =
    CodeType === '套标签码' ? levels[0].Count : levels.reduce((sum, { Count }) => sum + Count, 0)
  return { LevelRatio, levels, TotalCount }
}
