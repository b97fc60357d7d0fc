import type { Statement } from '@/platform/database'
import { SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import { type InCollectTask, inCodeTable } from '@/utils/device/taskTables'
import { palletId } from '@/utils/TaskManager/palletId'
import type { CollectedCode } from './collection'
import type { LevelCount } from './levels'

/** Holds the pallets that have been full, and their size then, as the pallet size of a task may change. */
const createFullPallets = sql`CREATE TABLE IF NOT EXISTS "FullPallet" (
  "TaskID" text NOT NULL,
  "Stack" text NOT NULL,
  "Size" integer,
  PRIMARY KEY ("TaskID", "Stack")
)`

export const palletsDeletion = (TaskID: string): Statement[] => [
  createFullPallets,
  sql`DELETE FROM FullPallet WHERE TaskID = ${TaskID}`,
]

interface Pallet {
  Stack: string
  /** Number of top-level packages on it. */
  packages: number
  /** Contents of the next package were scanned, so that this package must go onto the same pallet. */
  isPacking: boolean
  /** How many packages were on it when it was full. */
  fullSize?: number | null
  /** A package that is on no pallet came after it. */
  isClosed?: boolean
}

/**
 * Puts the codes of a task on pallets. Each takes packages until it holds as many as the task says, or until
 * one follows that is on no pallet. A full one takes no more, even if the size grows, as one code may ship all
 * that is on it.
 */
export function usePallets(task: InCollectTask, nameAfter: (last?: string) => string = palletId) {
  const { TaskID } = task
  const codes = table(inCodeTable(TaskID))
  const [{ Level: top }]: LevelCount[] = JSON.parse(task.LevelCounts)
  const size = () => Number(task.IsUseStack)
  /** The latest pallet. */
  let pallet: Pallet | undefined

  const takesMore = ({ packages, isPacking, fullSize, isClosed }: Pallet) =>
    !isClosed && (isPacking || packages < (fullSize ?? size()))

  return {
    /** Restores the state after a restart or deletions. Set labels are stored without their level. */
    async load() {
      await SqlHelper.ExecuteSql([
        createFullPallets,
        sql`DELETE FROM FullPallet
          WHERE TaskID = ${TaskID} AND Stack NOT IN (SELECT Stack FROM ${codes})`,
      ])
      const latest = await SqlHelper.QuerySqlFirst<CollectedCode & { rowid: number }>(
        sql`SELECT rowid, * FROM ${codes} WHERE Stack <> '' ORDER BY rowid DESC LIMIT 1`,
      )
      if (!latest) {
        pallet = undefined
        return
      }
      const { rowid, Stack, Level } = latest
      const packages = await SqlHelper.QuerySqlScalar<number>(
        sql`SELECT count(*) FROM ${codes}
          WHERE Stack = ${Stack} AND coalesce(Level, ${top}) = ${top}`,
      )
      const fullSize = await SqlHelper.QuerySqlScalar<number>(
        sql`SELECT Size FROM FullPallet WHERE TaskID = ${TaskID} AND Stack = ${Stack}`,
      )
      const isClosed = await SqlHelper.QuerySqlScalar<number>(
        sql`SELECT EXISTS (SELECT 1 FROM ${codes}
          WHERE rowid > ${rowid} AND coalesce(Level, ${top}) = ${top})`,
      )
      pallet = {
        Stack,
        packages: packages ?? 0,
        isPacking: (Level ?? top) < top,
        fullSize,
        isClosed: !!isClosed,
      }
    },

    areUsed: () => !!pallet,

    /**
     * Returns the pallet for the next code, empty without pallets, and what to store together with the code.
     * Call `onStored` once that is done.
     */
    next(Level = top) {
      const isPackage = Level === top
      if (!size())
        return {
          Stack: '',
          statements: [],
          onStored() {
            if (pallet && isPackage) pallet.isClosed = true
          },
        }
      const next: Pallet =
        pallet && takesMore(pallet)
          ? { ...pallet }
          : { Stack: nameAfter(pallet?.Stack), packages: 0, isPacking: false }
      const { Stack } = next
      next.isPacking = !isPackage
      if (isPackage) next.packages++
      const isFull = isPackage && next.packages >= size()
      if (isFull) next.fullSize = next.packages
      const keepSize = sql`INSERT OR REPLACE INTO FullPallet (TaskID, Stack, Size)
        VALUES (${TaskID}, ${Stack}, ${next.packages})`
      return {
        Stack,
        statements: isFull ? [keepSize] : [],
        onStored() {
          pallet = next
        },
      }
    },

    /** Sets how many packages a pallet takes from now on; 0 for no pallets. */
    async resize(IsUseStack: number) {
      await SqlHelper.ExecuteSql(
        sql`UPDATE InCollectTask SET IsUseStack = ${IsUseStack} WHERE TaskID = ${TaskID}`,
      )
      task.IsUseStack = IsUseStack
    },
  }
}
