import { submitChecked } from '@/features/scanning/checkedSubmission'
import type { SaleOutResult } from '@/records/saleOut'
import { events, showView } from '@/screen'
import { store } from '@/store'
import { ShowToast } from '@/utils/QLib/feedback'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { forgetAttempt } from '@/utils/TaskManager/booking'
import { CheckSaleOutTask } from '@/utils/TaskManager/saleOut'
import { type OutTask, outCodeTable, TaskStatus } from '@/utils/taskTables'
import ConfirmShipment from './ConfirmShipment.vue'
import { dropCode, isMixed } from './tasks'

/** Why a task can't be submitted yet: its first line that holds more or less than it asks for. */
export function refuseCounts(task: OutTask): string | undefined {
  if (isMixed(task) || !store.SysConfig.SaleOutCheckTaskCount) return undefined
  const line = task.Products.find(
    ({ CollectCount, SaleCount }) => Number(CollectCount) !== Number(SaleCount),
  )
  return line && `产品[${line.ProductName}]采集不满足任务需求数量，无法提交任务`
}

/** The shipment as the servers would book it; true once the user has had it booked. */
export const confirmShipment = (result: SaleOutResult) =>
  showView<boolean>(ConfirmShipment, { result })

/** Has a task checked, confirmed and shipped. True once that is done. */
export function submitTask(task: OutTask): Promise<boolean> {
  const { TaskID } = task
  return submitChecked({
    TaskID,
    anyCode: () =>
      SqlHelper.QuerySqlScalar<string>(sql`SELECT Code FROM ${table(outCodeTable(TaskID))}`),
    check: () => CheckSaleOutTask(task),
    confirm: confirmShipment,
    async removeCode(code) {
      await dropCode(task, code)
      ShowToast('删除成功,请重新提交', 'tts')
      events.emit('ReLoadUnfinishedPlans')
    },
    async close() {
      await SqlHelper.ExecuteSql([
        sql`UPDATE OutCollectTask SET Status = ${TaskStatus.submitted} WHERE TaskID = ${TaskID}`,
        forgetAttempt(TaskID),
      ])
      events.emit('ReLoadUnfinishedPlans')
    },
  })
}
