import { shipping } from '@/features/outCollect/shipping'
import { returning } from '@/features/returnCollect/returning'
import {
  receivingWarehouse,
  transferCodeTable,
  transferTasks,
} from '@/features/stockScan/transferTasks'
import { SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import { outCodeTable, TaskStatus } from '@/utils/device/taskTables'
import { prepareReturns } from '@/utils/TaskManager/revokeIn'

/** Returns the names of this device's unfinished tasks for which a code was scanned. */
export async function tasksWithCode(code: string): Promise<string[]> {
  await prepareReturns()
  const shipments = await shipping.tasks.withStatus(TaskStatus.unfinished)
  const returns = await returning.tasks.withStatus(TaskStatus.unfinished)
  const tasks = [
    ...shipments
      .filter(shipping.tasks.hasCodes)
      .map(({ TaskID, Saler }) => [`销售采集 ${Saler}`, outCodeTable(TaskID)]),
    ...returns.map(({ TaskID, Customer }) => [`退货采集 ${Customer}`, outCodeTable(TaskID)]),
    ...(await transferTasks.all()).map((task) => [
      `产品调拨 ${receivingWarehouse(task)}`,
      transferCodeTable(task.TaskID),
    ]),
  ]
  const holding: string[] = []
  for (const [name, codes] of tasks) {
    // Some phones read codes in lower case.
    const found = await SqlHelper.QuerySqlFirst(
      sql`SELECT Code FROM ${table(codes)} WHERE Code IN (${code}, ${code.toLowerCase()})`,
    )
    if (found) holding.push(name.trim())
  }
  return holding
}
