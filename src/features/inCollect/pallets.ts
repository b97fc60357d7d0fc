import type { Statement } from '@/platform/database'
import { SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import { type InCollectTask, inCodeTable } from '@/utils/device/taskTables'
import { palletId } from '@/utils/TaskManager/palletId'
import type { CollectedCode } from './collection'
import type { LevelCount } from './levels'

/** Holds pallets that were full when the pallet size of their task changed. */
const createFullPallets = sql`CREATE TABLE IF NOT EXISTS "FullPallet" (
  "TaskID" text NOT NULL,
  "Stack" text NOT NULL,
  "Size" integer,
  PRIMARY KEY ("TaskID", "Stack")
)`

export const forgetPallets = (TaskID: string): Statement[] => [
  createFullPallets,
  sql`DELETE FROM FullPallet WHERE TaskID = ${TaskID}`,
]

interface Pallet {
  Stack: string
  /** Number of top-level packages on it. */
  packages: number
  /** Contents of the next package were scanned, so that this package must go onto the same pallet. */
  isPacking: boolean
  /** How many packages it takes, if that isn't the task's size any more. */
  ownSize?: number | null
}

/**
 * Puts the codes of a task on pallets. Each pallet is filled until it holds as many top-level packages as it
 * takes. A full one takes no more, even if the size grows, as one code may ship all that is on it.
 */
export function usePallets(task: InCollectTask, nameAfter: (last?: string) => string = palletId) {
  const { TaskID } = task
  const codes = table(inCodeTable(TaskID))
  const [{ Level: top }]: LevelCount[] = JSON.parse(task.LevelCounts)
  const size = () => Number(task.IsUseStack)
  /** The pallet of the latest code. */
  let pallet: Pallet | undefined
  /** The pallet size when that code came, as users who correct a typo change the size twice in between. */
  let sizeThen = size()

  const isFull = ({ packages, isPacking, ownSize }: Pallet, size: number) =>
    !isPacking && packages >= (ownSize ?? size)

  return {
    /** Restores the state after a restart or deletions. Set labels are stored without their level. */
    async load() {
      await SqlHelper.ExecuteSql([
        createFullPallets,
        sql`DELETE FROM FullPallet
          WHERE TaskID = ${TaskID} AND Stack NOT IN (SELECT Stack FROM ${codes})`,
      ])
      const latest = await SqlHelper.QuerySqlFirst<CollectedCode>(
        sql`SELECT * FROM ${codes} WHERE Stack <> '' ORDER BY rowid DESC LIMIT 1`,
      )
      if (!latest) {
        pallet = undefined
        return
      }
      const { Stack, Level } = latest
      const packages = await SqlHelper.QuerySqlScalar<number>(
        sql`SELECT count(*) FROM ${codes}
          WHERE Stack = ${Stack} AND coalesce(Level, ${top}) = ${top}`,
      )
      const ownSize = await SqlHelper.QuerySqlScalar<number>(
        sql`SELECT Size FROM FullPallet WHERE TaskID = ${TaskID} AND Stack = ${Stack}`,
      )
      pallet = { Stack, packages: packages ?? 0, isPacking: (Level ?? top) < top, ownSize }
    },

    /** Returns the pallet for the next code; empty without pallets. */
    next() {
      if (!size()) return ''
      return pallet && !isFull(pallet, size()) ? pallet.Stack : nameAfter(pallet?.Stack)
    },

    /** Counts a code that was stored. */
    put({ Stack, Level = top }: CollectedCode) {
      if (!Stack) return
      if (Stack !== pallet?.Stack) pallet = { Stack, packages: 0, isPacking: false }
      pallet.isPacking = Level < top
      if (!pallet.isPacking) pallet.packages++
      sizeThen = size()
    },

    /** Sets how many packages a pallet takes from now on; 0 for no pallets. */
    async resize(IsUseStack: number) {
      if (pallet && sizeThen && isFull(pallet, sizeThen)) pallet.ownSize ??= sizeThen
      await SqlHelper.ExecuteSql([
        sql`UPDATE InCollectTask SET IsUseStack = ${IsUseStack} WHERE TaskID = ${TaskID}`,
        ...(pallet?.ownSize
          ? [
              sql`INSERT OR REPLACE INTO FullPallet (TaskID, Stack, Size)
                VALUES (${TaskID}, ${pallet.Stack}, ${pallet.ownSize})`,
            ]
          : []),
      ])
      task.IsUseStack = IsUseStack
    },
  }
}
