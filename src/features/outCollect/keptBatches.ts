import { reactive, watch } from 'vue'
import { usePage } from '@/screen'
import { SqlHelper, sql } from '@/utils/device/SqlHelper'
import type { OutTask, SaleLine } from '@/utils/device/taskTables'
import { lineKey } from '@/utils/TaskManager/codeChecks'
import { createBatches, forgetBatches } from '@/utils/TaskManager/goodsNotes'
import { type BatchLine, batchLine, type CollectItem } from './batches'

type Kept = Record<string, CollectItem[]>

/**
 * Consists of the position, as a bill may list the same goods twice, and the goods, as the task may have been
 * edited since.
 */
const keyOf = (line: SaleLine, position: number) => `${position} ${lineKey(line)}`

async function read(TaskID: string): Promise<Kept> {
  await SqlHelper.ExecuteSql(createBatches)
  const text = await SqlHelper.QuerySqlScalar<string>(
    sql`SELECT Batches FROM ChosenBatches WHERE TaskID = ${TaskID}`,
  )
  return text ? JSON.parse(text) : {}
}

/** Returns the lines of a task. Their chosen batches survive a restart, until the page is left. */
export function useBatchLines(task: OutTask): BatchLine[] {
  const { TaskID, Products } = task
  const page = usePage()
  const lines = reactive(Products.map((line) => batchLine(line))) as BatchLine[]
  page.onLoad(() =>
    page.betweenScans(async () => {
      const kept = await read(TaskID)
      lines.forEach((line, i) => {
        line.CollectItems = kept[keyOf(line, i)] ?? []
      })
    }),
  )
  watch(lines, () => {
    const kept = Object.fromEntries(lines.map((line, i) => [keyOf(line, i), line.CollectItems]))
    return SqlHelper.ExecuteSql(
      sql`INSERT OR REPLACE INTO ChosenBatches (TaskID, Batches)
        VALUES (${TaskID}, ${JSON.stringify(kept)})`,
    )
  })
  page.onUnload(() => SqlHelper.ExecuteSql(forgetBatches(TaskID)))
  return lines
}
