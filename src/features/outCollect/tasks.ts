import { countLines } from '@/features/scanning/lineCounts'
import { createTable, insert, SqlHelper, sql, table } from '@/utils/SqlHelper'
import { forgetAttempt } from '@/utils/TaskManager/booking'
import {
  CollectModel,
  type OutCodeRow,
  type OutCollectTask,
  type OutTask,
  outCodeTable,
  type SaleLine,
  TaskStatus,
  TaskType,
} from '@/utils/taskTables'

export const isMixed = ({ Type }: Pick<OutTask, 'Type'>) => Type === TaskType.mixedScan

/** All that is collected for a task: packages, or codes of a mixed scan. */
export const collectedCount = ({ Products }: OutTask) =>
  Products.reduce((sum, { CollectCount }) => sum + Number(CollectCount), 0)

/** A task is stored together with the table of its codes, or not at all. */
export function storeTask({ Products, ...task }: OutTask) {
  return SqlHelper.ExecuteSql([
    insert('OutCollectTask', { ...task, ProductsJson: JSON.stringify(Products) }),
    ...createTable('CodeTable', outCodeTable(task.TaskID)),
  ])
}

const sameTask = (TaskID: string) => sql`SELECT TaskID FROM OutCollectTask WHERE TaskID = ${TaskID}`

export const isOnDevice = async (TaskID: string) =>
  (await SqlHelper.QuerySqlFirst(sameTask(TaskID))) !== null

/** The servers know only the device: its users could ship the same goods twice. */
export const isWithAnyUser = async (TaskID: string) =>
  (await SqlHelper.QueryAllUsers(sameTask(TaskID))).length > 0

/** The newest first. */
export async function tasksWith(Status: OutTask['Status']): Promise<OutTask[]> {
  const rows = await SqlHelper.QuerySql<OutCollectTask>(
    sql`SELECT * FROM OutCollectTask WHERE Status = ${Status} ORDER BY rowid DESC`,
  )
  return Promise.all(rows.map(readRow))
}

/** Undefined when the task is gone. */
export async function readTask(TaskID: string): Promise<OutTask | undefined> {
  const row = await SqlHelper.QuerySqlFirst<OutCollectTask>(
    sql`SELECT * FROM OutCollectTask WHERE TaskID = ${TaskID}`,
  )
  return row ? readRow(row) : undefined
}

async function readRow({ ProductsJson, ...row }: OutCollectTask): Promise<OutTask> {
  const task: OutTask = { ...row, Products: JSON.parse(ProductsJson) }
  await countCodes(task)
  return task
}

/**
 * The stored counts are a copy, and the app may have been ended before it was written. Those of a
 * shipped task are final: settings by which they were counted may change.
 */
async function countCodes(task: OutTask) {
  const { TaskID, Status, CollectModel: model, Products } = task
  if (model !== CollectModel.precise || Status !== TaskStatus.unfinished) return
  const codes = outCodeTable(TaskID)
  if (!isMixed(task)) await countLines(Products, codes)
  else if (!Products[0].Codes?.length)
    Products[0].CollectCount = await SqlHelper.QueryTableCount(codes)
}

/** Counts the codes of a task afresh and keeps the counts with it as it is stored. */
export async function storeCounts(TaskID: string) {
  const task = await readTask(TaskID)
  if (task) await storeLines(task)
}

const storeLines = ({ TaskID, Products }: OutTask) =>
  SqlHelper.ExecuteSql(
    sql`UPDATE OutCollectTask SET ProductsJson = ${JSON.stringify(Products)} WHERE TaskID = ${TaskID}`,
  )

export const findCode = async ({ TaskID, Products: [line] }: OutTask, Code: string) =>
  line.Codes?.length
    ? line.Codes.find((code) => code.Code === Code)
    : SqlHelper.QuerySqlFirst<OutCodeRow>(
        sql`SELECT * FROM ${table(outCodeTable(TaskID))} WHERE Code = ${Code}`,
      )

/** Takes a code out, be it in the task's table or, for a mixed scan, in its line. */
export async function dropCode(task: OutTask, Code: string) {
  const [line] = task.Products
  if (line.Codes?.length) {
    line.Codes = line.Codes.filter((code) => code.Code !== Code)
    line.CollectCount = line.Codes.length
    await storeLines(task)
  } else {
    await SqlHelper.ExecuteSql(
      sql`DELETE FROM ${table(outCodeTable(task.TaskID))} WHERE Code = ${Code}`,
    )
    await storeCounts(task.TaskID)
  }
}

/** Deletes tasks with all their codes. */
export const deleteTasks = (tasks: Pick<OutTask, 'TaskID'>[]) =>
  SqlHelper.ExecuteSql(
    tasks.flatMap(({ TaskID }) => [
      sql`DELETE FROM OutCollectTask WHERE TaskID = ${TaskID}`,
      sql`DROP TABLE IF EXISTS ${table(outCodeTable(TaskID))}`,
      ...forgetAttempt(TaskID),
    ]),
  )

/** Stores an edited task. The codes of lines that were taken out go with them. */
export function editTask(task: OutTask, removed: SaleLine[]) {
  const codes = table(outCodeTable(task.TaskID))
  return SqlHelper.ExecuteSql([
    sql`UPDATE OutCollectTask SET CreateTime = ${task.CreateTime},
      Saler = ${task.Saler}, SalerID = ${task.SalerID}, CollectModel = ${task.CollectModel},
      Contact = ${task.Contact}, ContactTel = ${task.ContactTel},
      ContactAddress = ${task.ContactAddress}, ProductsJson = ${JSON.stringify(task.Products)}
      WHERE TaskID = ${task.TaskID}`,
    ...removed.map(
      ({ ProductNum, ProductPackageID }) => sql`DELETE FROM ${codes}
        WHERE ProductNum = ${ProductNum} AND ProductPackageID = ${ProductPackageID}`,
    ),
  ])
}
