import type { Statement } from '@/platform/database'
import { palletId } from '@/utils/palletId'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { type InCollectTask, inCodeTable } from '@/utils/taskTables'
import type { CollectedCode } from './collection'
import type { LevelCount } from './levels'

/** Pallets that were full when their task got another size. */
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
  /** Packages of the top level that stand there. */
  packages: number
  /** Codes of what lies in the next package have come: that package must stand with them. */
  isPacking: boolean
  /** How many it takes, where that is no longer what the task says. */
  ownSize?: number | null
}

/**
 * Puts the codes of a task on pallets. Each goes where the one before it went, until as many packages of the
 * top level stand there as a pallet takes. One code may ship all that stands on a pallet: a full one takes no
 * more, whatever the next one takes.
 */
export function usePallets(task: InCollectTask, nameAfter: (last?: string) => string = palletId) {
  const { TaskID } = task
  const codes = table(inCodeTable(TaskID))
  const [{ Level: top }]: LevelCount[] = JSON.parse(task.LevelCounts)
  const size = () => Number(task.IsUseStack)
  /** The one that got the latest code. */
  let pallet: Pallet | undefined
  /** How many a pallet took when that code came: who corrects a mistyped size changes it twice in between. */
  let sizeThen = size()

  const isFull = ({ packages, isPacking, ownSize }: Pallet, size: number) =>
    !isPacking && packages >= (ownSize ?? size)

  return {
    /** After a restart, and when codes are gone. Labels of sets are stored without their level. */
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

    /** Where the next code goes; an empty text without pallets. */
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

    /** From now on, pallets take so many packages; 0 puts no more codes on them. */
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
