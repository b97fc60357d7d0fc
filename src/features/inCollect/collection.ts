import type { Ref } from 'vue'
import type { CodeRow } from '@/utils/taskTables'
import type { Packing } from './packing'

/** A row of the code table; of set labels only the code, its pallet and the time are kept. */
export type CollectedCode = Pick<CodeRow, 'Code' | 'Stack' | 'CreateTime'> & Partial<CodeRow>

/** The codes of one task, as its kind of label asks for. */
export interface Collection {
  RealCount: Readonly<Ref<number>>
  /** The latest codes, newest first. */
  TaskCodes: Readonly<Ref<CollectedCode[]>>
  ScanTips: Readonly<Ref<string>>
  /** The levels of the package, where each of them is scanned. */
  packing?: Packing
  load(): Promise<unknown>
  find(code: string): Promise<CollectedCode | null>
  /** Why a code of this level can't be taken now. */
  refuseLevel(level: number): string | undefined
  /** Stores a code and says what follows. */
  add(code: string): Promise<unknown>
  /** Takes a code out, once the user agrees; false when it stays. */
  remove(code: CollectedCode): Promise<boolean>
  /** Why a code of this product and level can't stand in for the old one. */
  refuseReplacement(code: string, old: CollectedCode): string | undefined
  replace(old: CollectedCode, code: string): Promise<unknown>
}
