import { reactive } from 'vue'
import type { Statement } from '@/platform/database'
import { insert, SqlHelper, sql, table } from '../device/SqlHelper'
import { outCodeTable } from '../device/taskTables'
import { formatTime } from '../QLib/dates'
import { orgNoteDeletion } from './taskOrgs'

/** A request to book goods, identified by their task or by what takes the place of one. */
export interface SentGoods {
  TaskID: string
}

/** A request that was sent, but whose outcome this device doesn't know yet. */
export interface RequestNote<Request extends SentGoods> {
  request: Request
  CreateTime: string
}

/** The table of `RequestNote`s. `IsDenied` marks those whose task was reopened. */
const createAttempts = sql`CREATE TABLE IF NOT EXISTS "BookingAttempt" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "CreateTime" TEXT,
  "Request" TEXT,
  "IsDenied" INTEGER
)`

const tasks = reactive(new Set<string>())

/** Tasks whose last request may be booked, now or later. They must not be changed. */
export const unanswered: ReadonlySet<string> = tasks

/** Fills `unanswered`. Call it before use, as the app may have restarted, or the user changed. */
export async function readUnanswered() {
  await SqlHelper.ExecuteSql(createAttempts)
  const rows = await SqlHelper.QuerySql<SentGoods>(
    sql`SELECT TaskID FROM BookingAttempt WHERE IsDenied IS NULL`,
  )
  tasks.clear()
  for (const { TaskID } of rows) tasks.add(TaskID)
}

export async function readRequestNote<Request extends SentGoods>(
  TaskID: string,
): Promise<RequestNote<Request> | undefined> {
  await SqlHelper.ExecuteSql(createAttempts)
  const row = await SqlHelper.QuerySqlFirst<{ CreateTime: string; Request: string }>(
    sql`SELECT CreateTime, Request FROM BookingAttempt WHERE TaskID = ${TaskID}`,
  )
  return row ? { CreateTime: row.CreateTime, request: JSON.parse(row.Request) } : undefined
}

/** Notes a request, in place of the earlier one for the same task. */
export async function noteRequest<Request extends SentGoods>(
  request: Request,
  CreateTime = formatTime(new Date()),
) {
  const { TaskID } = request
  await SqlHelper.ExecuteSql([
    ...requestNoteDeletion(TaskID),
    insert('BookingAttempt', { TaskID, CreateTime, Request: JSON.stringify(request) }),
  ])
  tasks.add(TaskID)
}

/** Returns statements, so that the note is deleted in the transaction that ends its task. */
export const requestNoteDeletion = (TaskID: string): Statement[] => [
  createAttempts,
  sql`DELETE FROM BookingAttempt WHERE TaskID = ${TaskID}`,
]

/** Returns statements that delete what was noted for a task that is now booked or deleted. */
export const taskNotesDeletion = (TaskID: string): Statement[] => [
  ...requestNoteDeletion(TaskID),
  ...orgNoteDeletion(TaskID),
]

/** The stock batches chosen for a task without codes, until it is submitted. */
export const createBatches = sql`CREATE TABLE IF NOT EXISTS "ChosenBatches" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "Batches" TEXT
)`

export const chosenBatchesDeletion = (TaskID: string): Statement[] => [
  createBatches,
  sql`DELETE FROM ChosenBatches WHERE TaskID = ${TaskID}`,
]

/** Returns statements that delete all that belongs to a task except its own row, above all its codes. */
export const taskDataDeletion = (TaskID: string): Statement[] => [
  sql`DROP TABLE IF EXISTS ${table(outCodeTable(TaskID))}`,
  ...taskNotesDeletion(TaskID),
  ...chosenBatchesDeletion(TaskID),
]

/** Returns statements that delete a task that ships goods or takes them back, with all its codes. */
export const taskDeletion = (
  tasks: 'OutCollectTask' | 'ProductRevokeInCollectTask',
  TaskID: string,
): Statement[] => [
  sql`DELETE FROM ${table(tasks)} WHERE TaskID = ${TaskID}`,
  ...taskDataDeletion(TaskID),
]

/** Unlocks the task. Keeps the note, in case the servers turn out to have booked the request. */
export async function reopenTask(TaskID: string) {
  await SqlHelper.ExecuteSql(sql`UPDATE BookingAttempt SET IsDenied = 1 WHERE TaskID = ${TaskID}`)
  tasks.delete(TaskID)
}

/** Call this once the outcome of the request is known and stored. */
export const markAnswered = (TaskID: string) => void tasks.delete(TaskID)
