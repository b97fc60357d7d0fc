import { ref } from 'vue'
import type { Statement } from '@/platform/database'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { type InCollectTask, inCodeTable } from '@/utils/taskTables'
import type { CollectedCode } from './collection'

/** The codes of a task on this device, and the latest of them in memory. */
export function useCodeTable({ TaskID }: InCollectTask) {
  const codes = table(inCodeTable(TaskID))
  const TaskCodes = ref<CollectedCode[]>([])
  const countCodes = sql`UPDATE InCollectTask
    SET ReallyCollectCount = (SELECT count(*) FROM ${codes}) WHERE TaskID = ${TaskID}`

  async function LoadTop10Codes() {
    TaskCodes.value = await SqlHelper.QuerySql<CollectedCode>(
      sql`SELECT * FROM ${codes} ORDER BY rowid DESC LIMIT 10`,
    )
  }

  return {
    codes,
    TaskCodes,
    LoadTop10Codes,

    find: (code: string) =>
      SqlHelper.QuerySqlFirst<CollectedCode>(sql`SELECT * FROM ${codes} WHERE Code = ${code}`),

    /** Stores a scanned code with what follows from it, and the task's new count, all or nothing. */
    async store(row: CollectedCode, count: number, ...consequences: Statement[]) {
      const { Code, PCode, Level, Stack, CreateTime } = row
      await SqlHelper.ExecuteSql([
        sql`INSERT INTO ${codes} (Code, PCode, Level, Stack, CreateTime)
          VALUES (${Code}, ${PCode}, ${Level}, ${Stack}, ${CreateTime})`,
        ...consequences,
        sql`UPDATE InCollectTask SET ReallyCollectCount = ${count} WHERE TaskID = ${TaskID}`,
      ])
      TaskCodes.value = [row, ...TaskCodes.value.slice(0, 9)]
    },

    /** Changes rows that exist; the task's count follows. */
    async change(...statements: Statement[]) {
      await SqlHelper.ExecuteSql([...statements, countCodes])
      await LoadTop10Codes()
    },
  }
}
