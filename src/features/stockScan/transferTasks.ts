import { orgsEnabled } from '@/utils/pageFunctions'
import { createTable, insert, SqlHelper, sql, table, update } from '@/utils/SqlHelper'
import { forgetNote } from '@/utils/TaskManager/notes'
import { type TransferTask, transferCodeTable } from '@/utils/taskTables'

const NAME = 'ProductStorageScanTransferTask'

/** The stored count is a copy, and the app may have been ended before it was written. */
async function counted(task: TransferTask): Promise<TransferTask> {
  const codes = transferCodeTable(task.TaskID)
  await SqlHelper.ExecuteSql(createTable('TransferCodeTable', codes))
  return { ...task, CodeCount: await SqlHelper.QueryTableCount(codes) }
}

/** Where its goods go. Two organisations may have warehouses of one name. */
export const placeOf = ({ InStoreName, InWarehouseName }: TransferTask) =>
  (orgsEnabled() && InStoreName ? `[${InStoreName}]` : '') + InWarehouseName

/** Deletes a task with its codes. */
export const endOfTransfer = (TaskID: string) => [
  sql`DELETE FROM ${table(NAME)} WHERE TaskID = ${TaskID}`,
  sql`DROP TABLE IF EXISTS ${table(transferCodeTable(TaskID))}`,
  ...forgetNote(TaskID),
]

const remove = ({ TaskID }: Pick<TransferTask, 'TaskID'>) =>
  SqlHelper.ExecuteSql(endOfTransfer(TaskID))

/** Transfers that are being scanned on this device. */
export const transferTasks = {
  /** The newest first. */
  async all(): Promise<TransferTask[]> {
    await SqlHelper.ExecuteSql(createTable(NAME))
    const rows = await SqlHelper.QuerySql<TransferTask>(
      sql`SELECT * FROM ${table(NAME)} ORDER BY rowid DESC`,
    )
    return Promise.all(rows.map(counted))
  },

  /** Undefined when there is none. */
  async read(TaskID: string): Promise<TransferTask | undefined> {
    await SqlHelper.ExecuteSql(createTable(NAME))
    const row = await SqlHelper.QuerySqlFirst<TransferTask>(
      sql`SELECT * FROM ${table(NAME)} WHERE TaskID = ${TaskID}`,
    )
    return row ? counted(row) : undefined
  },

  store: (task: TransferTask) =>
    SqlHelper.ExecuteSql([
      ...createTable(NAME),
      insert(NAME, { ...task }),
      ...createTable('TransferCodeTable', transferCodeTable(task.TaskID)),
    ]),

  edit: (task: TransferTask) => SqlHelper.ExecuteSql(update(NAME, 'TaskID', { ...task })),

  remove,

  /** Removes a task for which nothing is collected, whatever its screen has read of it so far. */
  async removeEmpty(task: TransferTask) {
    const stored = await transferTasks.read(task.TaskID)
    if (stored?.CodeCount === 0) await remove(task)
  },
}
