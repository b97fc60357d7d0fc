import { submitChecked } from '@/features/scanning/checkedSubmission'
import type { SaleOutResult } from '@/records/saleOut'
import { CodeState } from '@/records/trace'
import { events, showView } from '@/screen'
import { store } from '@/store'
import { alarm, ShowToast } from '@/utils/QLib/feedback'
import { Post } from '@/utils/request'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { openAttempt } from '@/utils/TaskManager/booking'
import { CheckSaleOutTask, recordAttempt } from '@/utils/TaskManager/saleOut'
import { type OutTask, outCodeTable, type SaleLine } from '@/utils/taskTables'
import ConfirmShipment from './ConfirmShipment.vue'
import { dropCode, findCode, isMixed, storeCounts } from './tasks'

/** Why a task can't be submitted yet: its first line that holds more or less than it asks for. */
export function refuseCounts(task: OutTask): string | undefined {
  if (isMixed(task) || !store.SysConfig.SaleOutCheckTaskCount) return undefined
  const line = task.Products.find(
    ({ CollectCount, SaleCount }) => Number(CollectCount) !== Number(SaleCount),
  )
  return line && `产品[${line.ProductName}]采集不满足任务需求数量，无法提交任务`
}

/** The shipment as the servers would book it; true once the user has had it booked. */
export const confirmShipment = (result: SaleOutResult, ordered: SaleLine[] = []) =>
  showView<boolean>(ConfirmShipment, { result, ordered })

/** Whether a code was sold to a customer. */
export async function isSoldTo(Saler: string, Code: string): Promise<boolean> {
  const quiet = { custom: { hideToast: true } }
  const sold = (await Post('/api/TraceCode/QueryCodeInfo', { Code }, quiet))?.Code
  if (sold?.Status !== CodeState.sold) return false
  const bill = { BillNo: sold.RelatedBillNo }
  const { BillInfo } = await Post('/api/bill/ProductSaleBillAndItems', bill, quiet)
  return BillInfo.Saler === Saler
}

/** Has a task checked, confirmed and shipped. True once that is done. */
export function submitTask(task: OutTask, refusalTitle = '提交提示'): Promise<boolean> {
  const { TaskID } = task
  return submitChecked({
    TaskID,
    async anyCode() {
      const held = await heldBack(TaskID)
      const codes = await SqlHelper.QuerySql<{ Code: string }>(
        sql`SELECT Code FROM ${table(outCodeTable(TaskID))} LIMIT ${held.size + 1}`,
      )
      return codes.find(({ Code }) => !held.has(Code))?.Code
    },
    async check() {
      const refusal = refuseCounts(task)
      if (refusal) {
        await alarm(refusalTitle, refusal)
        return undefined
      }
      try {
        // The lines of a shipped task are no longer counted.
        await storeCounts(TaskID)
      } catch {
        ShowToast('本机存储异常，未提交任务', 'tts')
        return undefined
      }
      return CheckSaleOutTask(task)
    },
    isBooked: (code) => isSoldTo(task.Saler, code),
    confirm: (result) => confirmShipment(result, isMixed(task) ? [] : task.Products),
    removal: {
      find: (code) => findCode(task, code),
      async remove(code) {
        await dropCode(task, code)
        ShowToast('删除成功,请重新提交', 'tts')
        events.emit('ReLoadUnfinishedPlans')
      },
    },
    close: () => recordAttempt(TaskID),
  })
}

/** The codes that were held back from an earlier attempt: they never left with it. */
export async function heldBack(TaskID: string): Promise<Set<string>> {
  const attempt = await openAttempt<SaleOutResult>(TaskID)
  return new Set(attempt?.DelaySaleCodes?.map(({ Code }) => Code))
}
