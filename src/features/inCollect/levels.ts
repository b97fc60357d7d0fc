import type { CodeType } from '@/records/device'

/** The codes of one package level of a task, which stores the list of its levels as JSON. */
export interface LevelCount {
  Level: number
  /** How many codes the task needs. */
  Count: number
  CollectCount: number
  /** How many packages of this level go into one of the level above; 0 for the top level. */
  BaseLevelCount: number
  /** Collected codes that aren't packed in the level above yet. */
  UnPCodeCount: number
  unit: string
}

interface PlannedPackages {
  /** Counts and units from the top level down, such as 1箱:10盒:5瓶. */
  ProductPackageRatio: string
  /** Number of top-level packages. */
  CollectCount: number | string
  CodeType: CodeType | ''
}

/** Returns how many codes a task needs, by level and in total. Of set labels, only the top level counts. */
export function CalcCodeCount({ ProductPackageRatio, CollectCount, CodeType }: PlannedPackages) {
  const LevelRatio = ProductPackageRatio.replace(/[\u4e00-\u9fa5]/g, '')
  const ratio = LevelRatio.split(':')
  const units = ProductPackageRatio.replace(/[0-9]/g, '').split(':')
  const levels: LevelCount[] = []
  for (const [i, part] of ratio.entries()) {
    const perPackage = Number.parseInt(part, 10)
    levels.push({
      Level: ratio.length - i,
      // If 33.33 boxes are planned, 33 can be packed.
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
