import type { ProductStorageTransferApplyBill } from '@/records/productStock'
import { insert, SqlHelper, sql, table, update } from '@/utils/device/SqlHelper'
import { orgsEnabled } from '@/utils/organisations'
import { taskNotesDeletion } from '@/utils/TaskManager/requestNotes'
import { orgNoteInsertion } from '@/utils/TaskManager/taskOrgs'

/** A task that scans goods for a transfer to another warehouse. */
export interface TransferTask {
  TaskID: string
  /** The organisation of the receiving warehouse. */
  InStoreID: number | string
  InStoreName: string
  InWarehouseID: number
  InWarehouseName: string
  CodeCount: number
  /** Addresses of pictures, joined by ",". */
  DocUrl: string
  Remark: string
  /** Numbers of other companies' bills, joined by ",". */
  ThirdPartyBillNo: string
  CreateTime: string
}

const NAME = 'ProductStorageScanTransferTask'

const createTasks = sql`CREATE TABLE IF NOT EXISTS ${table(NAME)} (
  "TaskID" text NOT NULL PRIMARY KEY,
  "InStoreID" text,
  "InStoreName" text,
  "InWarehouseID" integer,
  "InWarehouseName" text,
  "CodeCount" integer,
  "DocUrl" text,
  "Remark" text,
  "ThirdPartyBillNo" text,
  "CreateTime" text
)`

/** Keeps applications as last read, so that their goods can be scanned without a connection. */
const createApplications = sql`CREATE TABLE IF NOT EXISTS "TransferApplication" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "Application" text
)`

export const transferCodeTable = (TaskID: string) => `ProductStorageScanTransferTaskCodes_${TaskID}`

const createCodes = (TaskID: string) =>
  sql`CREATE TABLE IF NOT EXISTS ${table(transferCodeTable(TaskID))} (
    "Code" text NOT NULL PRIMARY KEY,
    "Stack" text,
    "CreateTime" text
  )`

/** Counts the codes again, as the app may have ended before the count was stored. */
async function counted(task: TransferTask): Promise<TransferTask> {
  const { TaskID } = task
  await SqlHelper.ExecuteSql(createCodes(TaskID))
  return { ...task, CodeCount: await SqlHelper.QueryTableCount(transferCodeTable(TaskID)) }
}

/** Returns the receiving warehouse. Adds the organisation, as two may have warehouses of the same name. */
export const receivingWarehouse = ({ InStoreName, InWarehouseName }: TransferTask) =>
  (orgsEnabled() && InStoreName ? `[${InStoreName}]` : '') + InWarehouseName

/** Deletes a task with its codes. */
export const transferDeletion = (TaskID: string) => [
  sql`DELETE FROM ${table(NAME)} WHERE TaskID = ${TaskID}`,
  sql`DROP TABLE IF EXISTS ${table(transferCodeTable(TaskID))}`,
  createApplications,
  sql`DELETE FROM TransferApplication WHERE TaskID = ${TaskID}`,
  ...taskNotesDeletion(TaskID),
]

const remove = ({ TaskID }: Pick<TransferTask, 'TaskID'>) =>
  SqlHelper.ExecuteSql(transferDeletion(TaskID))

/** Transfers that are being scanned on this device. */
export const transferTasks = {
  /** Newest first. */
  async all(): Promise<TransferTask[]> {
    await SqlHelper.ExecuteSql(createTasks)
    const rows = await SqlHelper.QuerySql<TransferTask>(
      sql`SELECT * FROM ${table(NAME)} ORDER BY rowid DESC`,
    )
    return Promise.all(rows.map(counted))
  },

  /** Resolves to undefined if there is none. */
  async read(TaskID: string): Promise<TransferTask | undefined> {
    await SqlHelper.ExecuteSql(createTasks)
    const row = await SqlHelper.QuerySqlFirst<TransferTask>(
      sql`SELECT * FROM ${table(NAME)} WHERE TaskID = ${TaskID}`,
    )
    return row ? counted(row) : undefined
  },

  store: (task: TransferTask) =>
    SqlHelper.ExecuteSql([
      createTasks,
      insert(NAME, { ...task }),
      createCodes(task.TaskID),
      ...orgNoteInsertion(task.TaskID),
    ]),

  keepApplication: (TaskID: string, application: ProductStorageTransferApplyBill) =>
    SqlHelper.ExecuteSql([
      createApplications,
      sql`INSERT OR REPLACE INTO TransferApplication (TaskID, Application)
        VALUES (${TaskID}, ${JSON.stringify(application)})`,
    ]),

  async keptApplication(TaskID: string): Promise<ProductStorageTransferApplyBill | undefined> {
    await SqlHelper.ExecuteSql(createApplications)
    const text = await SqlHelper.QuerySqlScalar<string>(
      sql`SELECT Application FROM TransferApplication WHERE TaskID = ${TaskID}`,
    )
    return text ? JSON.parse(text) : undefined
  },

  edit: (task: TransferTask) => SqlHelper.ExecuteSql(update(NAME, ['TaskID'], { ...task })),

  remove,

  /** Removes a task without codes. Counts them again, as its screen may not have loaded them yet. */
  async removeEmpty(task: TransferTask) {
    const stored = await transferTasks.read(task.TaskID)
    if (stored?.CodeCount === 0) await remove(task)
  },
}
