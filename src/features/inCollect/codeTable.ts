import { shallowRef } from 'vue'
import type { Statement } from '@/platform/database'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { type InCollectTask, inCodeTable } from '@/utils/taskTables'
import type { CollectedCode } from './collection'
import { usePallets } from './pallets'

/** The codes of a task on this device with their pallets, and the latest of them in memory. */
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

  return {
    codes,
    TaskCodes,
    load,
    resizePallets: pallets.resize,

    find: (code: string) => SqlHelper.QuerySqlFirst<CollectedCode>(sameCode(code)),

    /**
     * Stores a scanned code with what follows from it, or neither when the task has it already. What is stored
     * is given back, to be shown together with the new counts: a scan draws the screen once.
     */
    async store(code: Omit<CollectedCode, 'Stack'>, ...consequences: Statement[]) {
      const row = { ...code, Stack: pallets.next() }
      const { Code, PCode, Level, Stack, CreateTime } = row
      const insertion = sql`INSERT INTO ${codes} (Code, PCode, Level, Stack, CreateTime)
        VALUES (${Code}, ${PCode}, ${Level}, ${Stack}, ${CreateTime})`
      if (await SqlHelper.StoreNew([insertion, ...consequences], sameCode(Code))) return undefined
      pallets.put(row)
      return row
    },

    show(row: CollectedCode) {
      TaskCodes.value = [row, ...TaskCodes.value.slice(0, 9)]
    },

    async change(...statements: Statement[]) {
      await SqlHelper.ExecuteSql(statements)
      await load()
    },
  }
}
