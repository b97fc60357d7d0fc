import { type Ref, ref } from 'vue'
import { SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import { TaskStatus } from '@/utils/device/taskTables'

type Status = (typeof TaskStatus)[keyof typeof TaskStatus]

/** Which rows of a list to read; all if there is no `count`. */
interface Some {
  from?: number
  count?: number
}

/** Reads the tasks with this status, newest first. */
export type StatusReader<Task> = (status: Status, some?: Some) => Promise<Task[]>

/** Returns the rows of the tasks with this status, newest first. */
export async function rowsWith<Row>(
  name: 'InCollectTask' | 'OutCollectTask' | 'ProductRevokeInCollectTask',
  Status: Status,
  { from = 0, count = -1 }: Some = {},
): Promise<Row[]> {
  // Devices keep finished tasks for years. The index finds the open ones without reading those.
  const byStatus = table(`${name}_Status`)
  await SqlHelper.ExecuteSql(sql`CREATE INDEX IF NOT EXISTS ${byStatus} ON ${table(name)} (Status)`)
  return SqlHelper.QuerySql<Row>(
    sql`SELECT * FROM ${table(name)} WHERE Status = ${Status}
      ORDER BY rowid DESC LIMIT ${count} OFFSET ${from}`,
  )
}

const STEP = 40

/** The tasks of a list, by status. Finished ones are read as the user scrolls to them. */
export function useStoredTasks<Task>(read: StatusReader<Task>) {
  const tasks = ref([]) as Ref<Task[][]>
  return {
    tasks,

    /** Reads the tasks with this status. A reload reads as many as were shown. */
    async load(status: Status): Promise<Task[]> {
      const shown = tasks.value[status]?.length ?? 0
      const some = status === TaskStatus.submitted ? { count: Math.max(STEP, shown) } : {}
      tasks.value[status] = await read(status, some)
      return tasks.value[status]
    },

    async loadMore(status: Status) {
      const shown = tasks.value[status]
      if (status !== TaskStatus.submitted || !shown) return
      const more = await read(status, { from: shown.length, count: STEP })
      // The tasks may have been reloaded meanwhile.
      if (more.length > 0 && tasks.value[status] === shown)
        tasks.value[status] = [...shown, ...more]
    },
  }
}
