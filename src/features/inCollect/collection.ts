import type { Ref } from 'vue'
import type { CollectedCodes } from '@/features/scanning/corrections'
import type { CodeRow } from '@/utils/taskTables'
import type { LevelCount } from './levels'

/** Says that a task has what it asks for. More can be collected. */
export const COMPLETE = '采集目标已完成'

/** A row of the code table; of set labels only the code, its pallet and the time are kept. */
export type CollectedCode = Pick<CodeRow, 'Code' | 'Stack' | 'CreateTime'> & Partial<CodeRow>

/** The codes of one task, as its kind of label asks for. */
export interface Collection extends CollectedCodes<CollectedCode> {
  RealCount: Readonly<Ref<number>>
  /** The latest codes, newest first. */
  TaskCodes: Readonly<Ref<CollectedCode[]>>
  ScanTips: Readonly<Ref<string>>
  /** The levels of the package from the top, where each of them is scanned. */
  levels?: readonly LevelCount[]
  load(): Promise<unknown>
  /** Packages of the top level that a pallet takes from now on; 0 without pallets. */
  resizePallets(size: number): Promise<void>
  /** Why a code of this level can't be taken now. */
  refuseLevel(level: number): string | undefined
  /** Stores a code and says what follows; false when the task has it already. */
  add(code: string): Promise<boolean>
}
