import dayjs from 'dayjs'
import { reactive } from 'vue'
import type { Statement } from '@/platform/database'
import { formatTime } from '../QLib/dates'
import { insert, SqlHelper, sql, table } from '../SqlHelper'
import { outCodeTable } from '../taskTables'

/** A request to book goods names their task, or what takes the place of a task. */
export interface SentGoods {
  TaskID: string
}

/** A request that was sent, and whose end this device does not know yet. */
export interface GoodsNote<Request extends SentGoods> {
  request: Request
  CreateTime: string
}

/** Submissions that were sent and have no recorded end. */
const createAttempts = sql`CREATE TABLE IF NOT EXISTS "BookingAttempt" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "CreateTime" TEXT,
  "Request" TEXT,
  "IsDenied" INTEGER
)`

const tasks = reactive(new Set<string>())

/** The tasks whose last request may be booked, or may yet be: they must stay as they were sent. */
export const unanswered: ReadonlySet<string> = tasks

/** Must run before `unanswered` is used: a page may have opened after a restart, or for another user. */
export async function readUnanswered() {
  await SqlHelper.ExecuteSql(createAttempts)
  const rows = await SqlHelper.QuerySql<SentGoods>(
    sql`SELECT TaskID FROM BookingAttempt WHERE IsDenied IS NULL`,
  )
  tasks.clear()
  for (const { TaskID } of rows) tasks.add(TaskID)
}

export async function readGoodsNote<Request extends SentGoods>(
  TaskID: string,
): Promise<GoodsNote<Request> | undefined> {
  await SqlHelper.ExecuteSql(createAttempts)
  const row = await SqlHelper.QuerySqlFirst<{ CreateTime: string; Request: string }>(
    sql`SELECT CreateTime, Request FROM BookingAttempt WHERE TaskID = ${TaskID}`,
  )
  return row ? { CreateTime: row.CreateTime, request: JSON.parse(row.Request) } : undefined
}

/** Notes a request in place of the one that was noted for its task before. */
export async function noteGoods<Request extends SentGoods>(
  request: Request,
  CreateTime = formatTime(new Date()),
) {
  const { TaskID } = request
  await SqlHelper.ExecuteSql([
    ...forgetGoodsNote(TaskID),
    insert('BookingAttempt', { TaskID, CreateTime, Request: JSON.stringify(request) }),
  ])
  tasks.add(TaskID)
}

/** Statements, so that a note goes in one transaction with what ends its task. */
export const forgetGoodsNote = (TaskID: string): Statement[] => [
  createAttempts,
  sql`DELETE FROM BookingAttempt WHERE TaskID = ${TaskID}`,
]

/** The batches from which a task without codes takes its goods, until it is submitted. */
export const createBatches = sql`CREATE TABLE IF NOT EXISTS "ChosenBatches" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "Batches" TEXT
)`

export const forgetBatches = (TaskID: string): Statement[] => [
  createBatches,
  sql`DELETE FROM ChosenBatches WHERE TaskID = ${TaskID}`,
]

/** Deletes what there is of a task beside its own row, its codes above all. */
export const clearTask = (TaskID: string): Statement[] => [
  sql`DROP TABLE IF EXISTS ${table(outCodeTable(TaskID))}`,
  ...forgetGoodsNote(TaskID),
  ...forgetBatches(TaskID),
]

/** Deletes a task that collects goods on their way to a customer or back, with all its codes. */
export const endOfTask = (
  tasks: 'OutCollectTask' | 'ProductRevokeInCollectTask',
  TaskID: string,
): Statement[] => [sql`DELETE FROM ${table(tasks)} WHERE TaskID = ${TaskID}`, ...clearTask(TaskID)]

/** The task may be changed again. The note stays, should the servers show the request after all. */
export async function reopenTask(TaskID: string) {
  await SqlHelper.ExecuteSql(sql`UPDATE BookingAttempt SET IsDenied = 1 WHERE TaskID = ${TaskID}`)
  tasks.delete(TaskID)
}

/** The end of the request is known and kept. */
export const answered = (TaskID: string) => void tasks.delete(TaskID)

const SLOWEST_SERVER = 2 * 60_000

/** Whether no server can still be at work on the request. The clock may have been set since. */
export const wasSentLongAgo = ({ CreateTime }: GoodsNote<SentGoods>) =>
  Math.abs(dayjs().diff(CreateTime)) > SLOWEST_SERVER
