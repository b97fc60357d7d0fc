import type { HeldCode } from '@/records/saleOut'
import { events } from '@/screen'
import { FileLogger } from '@/utils/device/FileLogger'
import { SqlHelper, sql } from '@/utils/device/SqlHelper'
import { TaskStatus, TaskType } from '@/utils/device/taskTables'
import { requestNoteDeletion } from '@/utils/TaskManager/requestNotes'
import {
  CheckSaleOutTask,
  createHeldCodes,
  type DelaySaleCodeRow,
  shipment,
} from '@/utils/TaskManager/saleOut'
import { submitGoods } from '@/utils/TaskManager/submitGoods'
import { confirmShipment } from './shipping'

/** Codes that were held back from one shipment, until they are sent again or given up. */
export interface HeldCodes extends DelaySaleCodeRow {
  CodeItems: HeldCode[]
}

export async function waitingHeldCodes(): Promise<HeldCodes[]> {
  await SqlHelper.ExecuteSql(createHeldCodes)
  const rows = await SqlHelper.QuerySql<DelaySaleCodeRow>(
    sql`SELECT * FROM DelaySaleCode WHERE Status = 0`,
  )
  return rows.map((row) => ({ ...row, CodeItems: JSON.parse(row.DelaySaleCodes) }))
}

export async function giveUpHeldCodes({ TaskID }: HeldCodes) {
  FileLogger.info('删除出库的异常码采集任务', TaskID)
  await SqlHelper.ExecuteSql([
    sql`UPDATE DelaySaleCode SET Status = 1 WHERE TaskID = ${TaskID}`,
    ...requestNoteDeletion(TaskID),
  ])
  events.emit('ReLoadDelaySaleCodeTask')
}

/** Checks the codes again, as a mixed scan for the same customer. Resolves to true once they are shipped. */
export function sendAgain(held: HeldCodes): Promise<boolean> {
  const { TaskID, CreateTime, Saler, SalerID, CodeItems } = held
  FileLogger.info('核验异常出库任务', TaskID)
  const line = { ProductID: 'Chaos', CollectCount: CodeItems.length, Codes: CodeItems }
  const task = {
    TaskID,
    CreateTime,
    Saler,
    SalerID,
    Status: TaskStatus.unfinished,
    Type: TaskType.mixedScan,
    Products: [line],
  }
  return submitGoods(shipment, TaskID, async (book) => {
    const result = await CheckSaleOutTask(task)
    if (result) await confirmShipment(result, () => book(result))
  })
}
