import type { CodeType } from '@/records/device'
import { $c } from '@/utils/amounts/exact'
import { levelsOf } from '@/utils/QLib/packages'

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
  // If 33.33 boxes are planned, 33 can be packed.
  const packages = Math.trunc(Number(CollectCount))
  const levels = levelsOf(ProductPackageRatio).map(
    ({ unit, size }, i, all): LevelCount => ({
      Level: all.length - i,
      Count: $c(packages).multiply(all[0].size).divide(size).value,
      CollectCount: 0,
      BaseLevelCount: i === 0 ? 0 : $c(all[i - 1].size).divide(size).value,
      UnPCodeCount: 0,
      unit,
    }),
  )
  const TotalCount =
    CodeType === '套标签码' ? levels[0].Count : levels.reduce((sum, { Count }) => sum + Count, 0)
  return { LevelRatio, levels, TotalCount }
}
