import { ref } from 'vue'
import type { Statement } from '@/platform/database'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { type InCollectTask, inCodeTable } from '@/utils/taskTables'
import type { CollectedCode } from './collection'

/** The codes of a task on this device, and the latest of them in memory. */
export function useCodeTable({ TaskID }: InCollectTask) {
  const codes = table(inCodeTable(TaskID))
  const TaskCodes = ref<CollectedCode[]>([])
  const sameCode = (Code: string) => sql`SELECT * FROM ${codes} WHERE Code = ${Code}`

  async function LoadTop10Codes() {
    TaskCodes.value = await SqlHelper.QuerySql<CollectedCode>(
      sql`SELECT * FROM ${codes} ORDER BY rowid DESC LIMIT 10`,
    )
  }

  return {
    codes,
    TaskCodes,
    LoadTop10Codes,

    find: (code: string) => SqlHelper.QuerySqlFirst<CollectedCode>(sameCode(code)),

    /** Stores a scanned code with what follows from it, or neither when the task has it already. */
    async store(row: CollectedCode, ...consequences: Statement[]) {
      const { Code, PCode, Level, Stack, CreateTime } = row
      const insertion = sql`INSERT INTO ${codes} (Code, PCode, Level, Stack, CreateTime)
        VALUES (${Code}, ${PCode}, ${Level}, ${Stack}, ${CreateTime})`
      if (await SqlHelper.StoreNew([insertion, ...consequences], sameCode(Code))) return false
      TaskCodes.value = [row, ...TaskCodes.value.slice(0, 9)]
      return true
    },

    async change(...statements: Statement[]) {
      await SqlHelper.ExecuteSql(statements)
      await LoadTop10Codes()
    },
  }
}
