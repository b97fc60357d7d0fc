import { shallowRef } from 'vue'
import type { Statement } from '@/platform/database'
import { SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import { type InCollectTask, inCodeTable } from '@/utils/device/taskTables'
import type { CollectedCode } from './collection'
import { usePallets } from './pallets'

/** The stored codes of a task with their pallets. Keeps the latest ones in memory. */
export function useCodeTable(task: InCollectTask, nameOfPallet?: (last?: string) => string) {
  const codes = table(inCodeTable(task.TaskID))
  const pallets = usePallets(task, nameOfPallet)
  const TaskCodes = shallowRef<CollectedCode[]>([])
  const sameCode = (Code: string) => sql`SELECT * FROM ${codes} WHERE Code = ${Code}`

  async function load() {
    TaskCodes.value = await SqlHelper.QuerySql<CollectedCode>(
      sql`SELECT * FROM ${codes} ORDER BY rowid DESC LIMIT 10`,
    )
    await pallets.load()
  }

  async function change(...statements: Statement[]) {
    await SqlHelper.ExecuteSql(statements)
    await load()
  }

  return {
    codes,
    TaskCodes,
    load,
    resizePallets: pallets.resize,
    usesPallets: pallets.areUsed,
    clearPallets: () => change(sql`UPDATE ${codes} SET Stack = '' WHERE Stack <> ''`),

    find: (code: string) => SqlHelper.QuerySqlFirst<CollectedCode>(sameCode(code)),

    /**
     * Stores a scanned code together with `consequences`. Returns undefined if the task has the code already,
     * otherwise the row: pass it to `show` along with the new counts, so that a scan renders only once.
     */
    async store(code: Omit<CollectedCode, 'Stack'>, ...consequences: Statement[]) {
      const { Stack, statements, onStored } = pallets.next(code.Level)
      const row = { ...code, Stack }
      const { Code, PCode, Level, CreateTime } = row
      const insertion = sql`INSERT INTO ${codes} (Code, PCode, Level, Stack, CreateTime)
        VALUES (${Code}, ${PCode}, ${Level}, ${Stack}, ${CreateTime})`
      const known = await SqlHelper.StoreNew(
        [insertion, ...consequences, ...statements],
        sameCode(Code),
      )
      if (known) return undefined
      onStored()
      return row
    },

    show(row: CollectedCode) {
      TaskCodes.value = [row, ...TaskCodes.value.slice(0, 9)]
    },

    change,
  }
}
