import { rowsWith, type StatusReader } from '@/features/scanning/storedTasks'
import type { ScannedCode } from '@/records/saleOut'
import {
  createMissing,
  createTable,
  insert,
  SqlHelper,
  sql,
  table,
  update,
} from '@/utils/device/SqlHelper'
import {
  type OutCodeRow,
  outCodeTable,
  type TaskLine,
  TaskStatus,
  TaskType,
} from '@/utils/device/taskTables'
import { taskDataDeletion, taskDeletion } from '@/utils/TaskManager/requestNotes'
import { orgNoteInsertion } from '@/utils/TaskManager/taskOrgs'
import { countLines, isOfLine } from './lineCounts'

/** A task that collects goods on their way to a customer or back. */
export interface CustomerTask {
  TaskID: string
  CreateTime: string
  Status: 0 | 1
  Type: -1 | 0 | 1
  Products: TaskLine[]
}

export const isMixed = ({ Type }: Pick<CustomerTask, 'Type'>) => Type === TaskType.mixedScan

/** Returns how much was collected for a task: packages, or codes of a mixed scan. */
export const collectedCount = ({ Products }: CustomerTask) =>
  Products.reduce((sum, { CollectCount }) => sum + Number(CollectCount), 0)

type Lines = Pick<CustomerTask, 'Products'>

/** Returns those of `lines` whose goods aren't part of the task. */
export const linesNotIn = <Line extends TaskLine>({ Products }: Lines, lines: Line[]) =>
  lines.filter((line) => !Products.some((other) => isOfLine(other, line)))

export type TaskStore<Task extends CustomerTask> = ReturnType<typeof taskStore<Task>>

/** Stores the tasks of one kind on this device. `hasCodes` tells which of them collect code by code. */
export function taskStore<Task extends CustomerTask>(
  name: 'OutCollectTask' | 'ProductRevokeInCollectTask',
  hasCodes: (task: Task) => boolean = () => true,
) {
  const tasks = table(name)

  const toRow = ({ Products, ...columns }: Task): Record<string, string | number | null> => ({
    ...columns,
    ProductsJson: JSON.stringify(Products),
  })

  async function readRow({ ProductsJson, ...columns }: { ProductsJson: string }): Promise<Task> {
    const task = { ...columns, Products: JSON.parse(ProductsJson) } as unknown as Task
    await countCodes(task)
    return task
  }

  /**
   * Updates the counts of an unfinished task from its codes, as the app may have ended before they were
   * stored. Those of a submitted task are final, even if the settings for counting change.
   */
  async function countCodes(task: Task) {
    const { TaskID, Status, Products } = task
    if (Status !== TaskStatus.unfinished) return
    if (!hasCodes(task)) {
      // It may have codes from before it was changed to batches.
      for (const line of Products) line.CollectCount = 0
      return
    }
    const codes = outCodeTable(TaskID)
    await SqlHelper.ExecuteSql(createMissing('CodeTable', codes))
    if (!isMixed(task)) return countLines(Products, codes)
    await moveCodes(task)
    Products[0].CollectCount = await SqlHelper.QueryTableCount(codes)
  }

  /** Moves codes to the table of their task. Earlier versions kept those of a mixed scan in its line. */
  async function moveCodes({ TaskID, Products }: Task) {
    const line: TaskLine & { Codes?: ScannedCode[] } = Products[0]
    if (!line.Codes) return
    const codes = table(outCodeTable(TaskID))
    const insertions = line.Codes.map(
      ({ Code, Stack = '0' }) =>
        sql`INSERT OR IGNORE INTO ${codes} (Code, Stack) VALUES (${Code}, ${Stack})`,
    )
    delete line.Codes
    await SqlHelper.ExecuteSql([...insertions, storeLines({ TaskID, Products })])
  }

  const storing = (task: Task) => [
    insert(name, toRow(task)),
    ...createTable('CodeTable', outCodeTable(task.TaskID)),
    ...orgNoteInsertion(task.TaskID),
  ]

  const sameTask = (TaskID: string) => sql`SELECT * FROM ${tasks} WHERE TaskID = ${TaskID}`

  /** Resolves to undefined if the task is gone. */
  async function read(TaskID: string): Promise<Task | undefined> {
    const row = await SqlHelper.QuerySqlFirst<{ ProductsJson: string }>(sameTask(TaskID))
    return row ? readRow(row) : undefined
  }

  const storeLines = ({ TaskID, Products }: Pick<Task, 'TaskID' | 'Products'>) =>
    sql`UPDATE ${tasks} SET ProductsJson = ${JSON.stringify(Products)} WHERE TaskID = ${TaskID}`

  /** Counts the codes of a task again, and stores the counts. */
  async function storeCounts(TaskID: string) {
    const task = await read(TaskID)
    if (task) await SqlHelper.ExecuteSql(storeLines(task))
  }

  return {
    hasCodes,
    read,
    storeCounts,

    withStatus: (async (status, some) =>
      Promise.all(
        (await rowsWith<{ ProductsJson: string }>(name, status, some)).map(readRow),
      )) as StatusReader<Task>,

    /** Stores a task together with the table for its codes, or neither. */
    store: (task: Task) => SqlHelper.ExecuteSql(storing(task)),

    /** Like `store`, but replaces a submitted task with the same id. Keeps an unfinished one, and throws. */
    replaceSubmitted: (task: Task) =>
      SqlHelper.ExecuteSql([
        sql`DELETE FROM ${tasks}
          WHERE TaskID = ${task.TaskID} AND Status = ${TaskStatus.submitted}`,
        ...taskDataDeletion(task.TaskID),
        ...storing(task),
      ]),

    /** Also deletes the codes of lines that were removed. */
    async edit(task: Task) {
      // A mixed scan keeps its only line.
      const stored = isMixed(task) ? [] : ((await read(task.TaskID))?.Products ?? [])
      const codes = table(outCodeTable(task.TaskID))
      return SqlHelper.ExecuteSql([
        // Not one that was submitted meanwhile, as it would be unfinished again.
        update(name, ['TaskID', 'Status'], toRow(task)),
        ...linesNotIn(task, stored).map(
          ({ ProductNum, ProductPackageID }) => sql`DELETE FROM ${codes}
            WHERE ProductNum = ${ProductNum} AND ProductPackageID = ${ProductPackageID}`,
        ),
      ])
    },

    /** Returns the lines for which codes were scanned, even if the task has changed to batches since. */
    async scannedLines(TaskID: string) {
      const lines = (await read(TaskID))?.Products ?? []
      await countLines(lines, outCodeTable(TaskID))
      return lines.filter(({ CollectCount }) => CollectCount > 0)
    },

    findCode: (TaskID: string, Code: string) =>
      SqlHelper.QuerySqlFirst<OutCodeRow>(
        sql`SELECT * FROM ${table(outCodeTable(TaskID))} WHERE Code = ${Code}`,
      ),

    async dropCode(TaskID: string, Code: string) {
      await SqlHelper.ExecuteSql(
        sql`DELETE FROM ${table(outCodeTable(TaskID))} WHERE Code = ${Code}`,
      )
      return storeCounts(TaskID)
    },

    remove: (removed: Pick<Task, 'TaskID'>[]) =>
      SqlHelper.ExecuteSql(removed.flatMap(({ TaskID }) => taskDeletion(name, TaskID))),

    /** Resolves to undefined if this user has no such task. */
    async statusOf(TaskID: string): Promise<Task['Status'] | undefined> {
      return (await SqlHelper.QuerySqlFirst<Pick<Task, 'Status'>>(sameTask(TaskID)))?.Status
    },

    /** Returns the databases of other users here who collect for the task. Servers only know the device. */
    async usersWith(TaskID: string) {
      const users = await SqlHelper.UsersWith(
        sql`SELECT 1 FROM ${tasks} WHERE TaskID = ${TaskID} AND Status = ${TaskStatus.unfinished}`,
      )
      return users.filter((user) => user !== SqlHelper.dbName)
    },

    /** Deletes what another user has collected for a task. */
    removeFrom: (user: string, TaskID: string) =>
      SqlHelper.ExecuteFor(user, taskDeletion(name, TaskID)),
  }
}
