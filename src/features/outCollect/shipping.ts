import type { TaskKind } from '@/features/customerTasks/taskKind'
import { isMixed, taskStore } from '@/features/customerTasks/taskStore'
import type { SaleOutResult } from '@/records/saleOut'
import { CodeState } from '@/records/trace'
import { showView } from '@/screen'
import { store } from '@/store'
import { Post } from '@/utils/request'
import { openAttempt } from '@/utils/TaskManager/booking'
import { CheckSaleOutTask, recordAttempt } from '@/utils/TaskManager/saleOut'
import { CollectModel, type OutTask, type SaleLine } from '@/utils/taskTables'
import ConfirmShipment from './ConfirmShipment.vue'

/** Goods that leave stock for a customer. */
export const shipping: TaskKind<OutTask, SaleOutResult> = {
  tasks: taskStore<OutTask>('OutCollectTask', (task) => task.CollectModel === CollectModel.precise),
  customer: ({ Saler }) => Saler,
  refuseHead: ({ Saler }) => (Saler ? undefined : '请选择客户信息'),
  wanted: 'SaleCount',
  purpose: '发货',
  isStrict: () => store.SysConfig.SaleOutCheckTaskCount,
  changed: 'ReLoadUnfinishedPlans',
  left: 'OutCollectOver',
  listPage: '/pages/Collect/OutCollect',
  formPage: '/pages/Collect/CreateOutCollectTask',
  mark: '/api/collect/ProductSaleTaskMarkSync',
  release: '/api/collect/ProductSaleTaskCancleMarkSync',
  check: CheckSaleOutTask,
  confirm: (result, task) => confirmShipment(result, isMixed(task) ? [] : task.Products),
  isBooked: ({ Saler }, code) => isSoldTo(Saler, code),
  heldBack,
  recordAttempt,
}

/** The shipment as the servers would book it; true once the user has had it booked. */
export const confirmShipment = (result: SaleOutResult, ordered: SaleLine[] = []) =>
  showView<boolean>(ConfirmShipment, { result, ordered })

export async function isSoldTo(Saler: string, Code: string): Promise<boolean> {
  const quiet = { custom: { hideToast: true } }
  const sold = (await Post('/api/TraceCode/QueryCodeInfo', { Code }, quiet))?.Code
  if (sold?.Status !== CodeState.sold) return false
  const bill = { BillNo: sold.RelatedBillNo }
  const { BillInfo } = await Post('/api/bill/ProductSaleBillAndItems', bill, quiet)
  return BillInfo.Saler === Saler
}

/** The codes that were held back from an earlier attempt: they never left with it. */
export async function heldBack(TaskID: string): Promise<Set<string>> {
  const attempt = await openAttempt<SaleOutResult>(TaskID)
  return new Set(attempt?.DelaySaleCodes?.map(({ Code }) => Code))
}
