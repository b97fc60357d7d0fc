import { reactive, watch } from 'vue'
import { usePage } from '@/screen'
import { SqlHelper, sql } from '@/utils/device/SqlHelper'
import type { OutTask, SaleLine } from '@/utils/device/taskTables'
import { lineKey } from '@/utils/TaskManager/codeChecks'
import { createBatches } from '@/utils/TaskManager/requestNotes'
import { type BatchLine, batchLine, type CollectItem } from './batches'

/** Starts with the position, as a bill may list the same goods twice. */
const keyOf = (line: SaleLine, position: number) => `${position} ${lineKey(line)}`

/** Resolves to the batches chosen for each line, in the order that the lines had then. */
async function read(TaskID: string): Promise<[key: string, CollectItem[]][]> {
  await SqlHelper.ExecuteSql(createBatches)
  const text = await SqlHelper.QuerySqlScalar<string>(
    sql`SELECT Batches FROM ChosenBatches WHERE TaskID = ${TaskID}`,
  )
  return Object.entries(JSON.parse(text ?? '{}'))
}

/** Returns the lines of a task. Their chosen batches are kept until they are booked or discarded. */
export function useBatchLines(task: OutTask): BatchLine[] {
  const { TaskID, Products } = task
  const page = usePage()
  const lines = reactive(Products.map((line) => batchLine(line))) as BatchLine[]
  page.onLoad(() =>
    page.betweenScans(async () => {
      const kept = await read(TaskID)
      for (const line of lines) {
        // Other lines may have been added or removed since, so count only those with the same goods.
        const place = kept.findIndex(([key]) => key.endsWith(` ${lineKey(line)}`))
        line.CollectItems = place < 0 ? [] : kept.splice(place, 1)[0][1]
      }
    }),
  )
  watch(lines, () => {
    const kept = Object.fromEntries(lines.map((line, i) => [keyOf(line, i), line.CollectItems]))
    return SqlHelper.ExecuteSql(
      sql`INSERT OR REPLACE INTO ChosenBatches (TaskID, Batches)
        VALUES (${TaskID}, ${JSON.stringify(kept)})`,
    )
  })
  return lines
}
