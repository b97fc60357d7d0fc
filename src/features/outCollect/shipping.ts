import { releaseBill, WAITING_BILLS_QUERY } from '@/features/customerTasks/bills'
import type { TaskKind } from '@/features/customerTasks/taskKind'
import { isMixed, taskStore } from '@/features/customerTasks/taskStore'
import { pendingReleases } from '@/features/scanning/pendingReleases'
import type { SaleOutResult } from '@/records/saleOut'
import { showView } from '@/screen'
import { store } from '@/store'
import { CollectModel, type OutTask } from '@/utils/device/taskTables'
import { readAllRows } from '@/utils/servers/pages'
import { noFeedback, Post } from '@/utils/servers/request'
import { CheckSaleOutTask, shipment } from '@/utils/TaskManager/saleOut'
import type { Book } from '@/utils/TaskManager/submitGoods'
import ConfirmShipment from './ConfirmShipment.vue'
import { type MergedLine, MergeTaskItems } from './mergedLines'

/** Tasks that ship goods from stock to a customer. */
export const shipping: TaskKind<OutTask, SaleOutResult> = {
  tasks: taskStore<OutTask>('OutCollectTask', (task) => task.CollectModel === CollectModel.precise),
  customer: ({ Saler }) => Saler,
  headRefusal: ({ Saler }) => (Saler ? undefined : '请选择客户信息'),
  wantedField: 'SaleCount',
  purpose: '发货',
  isStrict: () => store.SysConfig.SaleOutCheckTaskCount,
  partialPackageAdvice: '请同步为批次采集任务',
  changedEvent: 'ReLoadUnfinishedPlans',
  scanEndedEvent: 'OutCollectOver',
  listPage: '/pages/Collect/OutCollect',
  formPage: '/pages/Collect/CreateOutCollectTask',
  readBill: (BillNo) => Post('/api/bill/ProductSaleBillInfo', { BillNo }, noFeedback),
  waitingBills: () =>
    readAllRows('/api/Bill/ProductStorageSaleBillsIncludeItems', WAITING_BILLS_QUERY, noFeedback),
  pendingReleases: pendingReleases('sales', (BillNo) => releaseBill(shipping, BillNo)),
  reservePath: '/api/collect/ProductSaleTaskMarkSync',
  releasePath: '/api/collect/ProductSaleTaskCancleMarkSync',
  check: (task) =>
    CheckSaleOutTask(
      isMixed(task) ? { ...task, ProductsJson: JSON.stringify(task.Products) } : task,
    ),
  confirm: (result, book, task) =>
    confirmShipment(result, book, isMixed(task) ? [] : MergeTaskItems([task])),
  booking: shipment,
}

/** Shows the user what the servers would ship, and lets them have it booked. */
export const confirmShipment = (result: SaleOutResult, book: Book, ordered: MergedLine[] = []) =>
  showView(ConfirmShipment, { result, ordered, book })
