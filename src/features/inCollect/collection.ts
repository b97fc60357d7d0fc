import type { Ref } from 'vue'
import type { CollectedCodes } from '@/features/scanning/corrections'
import type { CodeRow } from '@/utils/device/taskTables'
import type { LevelCount } from './levels'

/** Shown once a task has all its codes. More can still be collected. */
export const COMPLETE = '采集目标已完成'

/** A row of the code table. Set labels only have a code, its pallet and the time. */
export type CollectedCode = Pick<CodeRow, 'Code' | 'Stack' | 'CreateTime'> & Partial<CodeRow>

/** The codes of a task, collected as its type of label requires. */
export interface Collection extends CollectedCodes<CollectedCode> {
  RealCount: Readonly<Ref<number>>
  /** The latest codes, newest first. */
  TaskCodes: Readonly<Ref<CollectedCode[]>>
  ScanTips: Readonly<Ref<string>>
  /** Package levels from the top down, if all of them are scanned. */
  levels?: readonly LevelCount[]
  load(): Promise<unknown>
  /** Sets how many top-level packages a pallet takes from now on; 0 for no pallets. */
  resizePallets(size: number): Promise<void>
  /** Whether any code is on a pallet. */
  usesPallets(): boolean
  /** Takes all codes off their pallets. */
  clearPallets(): Promise<void>
  /** Returns why a code of this level can't be taken now. */
  levelRefusal(level: number): string | undefined
  /** Stores a code and tells the user what comes next. Resolves to false if the task has it already. */
  add(code: string): Promise<boolean>
}
