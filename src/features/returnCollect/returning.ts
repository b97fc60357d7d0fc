import { releaseBill, WAITING_BILLS_QUERY } from '@/features/customerTasks/bills'
import type { TaskKind } from '@/features/customerTasks/taskKind'
import { taskStore } from '@/features/customerTasks/taskStore'
import { pendingReleases } from '@/features/scanning/pendingReleases'
import type { RevokeInResult } from '@/records/saleOut'
import { showView } from '@/screen'
import { readAllRows } from '@/utils/servers/pages'
import { noFeedback, Post } from '@/utils/servers/request'
import {
  CheckProductRevokeInTask,
  goodsReturn,
  listedReturn,
  type ReturnTask,
} from '@/utils/TaskManager/revokeIn'
import ConfirmReturn from './ConfirmReturn.vue'

/** Tasks that take goods back from a customer into a warehouse. */
export const returning: TaskKind<ReturnTask, RevokeInResult> = {
  tasks: taskStore<ReturnTask>('ProductRevokeInCollectTask'),
  customer: ({ Customer }) => Customer,
  headRefusal({ Customer, WarehouseName }) {
    if (!Customer) return '请选择客户信息'
    return WarehouseName ? undefined : '请选择入库库房'
  },
  wantedField: 'RevokeCount',
  purpose: '退货',
  isStrict: () => true,
  partialPackageAdvice: '请与开单人核对',
  changedEvent: 'ReLoadUnProductRevokePlans',
  scanEndedEvent: 'ProductRevokeCollectOver',
  listPage: '/pages/Collect/ProductRevokeInCollect',
  formPage: '/pages/Collect/CreateProductRevokeInCollectTask',
  async readBill(BillNo) {
    const listed = await listedReturn(BillNo)
    if (listed) return listed
    // The list may not find bills by number, and the bill alone doesn't say which device has it.
    const bill = await Post('/api/bill/QuerySaleRevokeBill', { BillNo }, noFeedback)
    return bill && { SyncDeviceID: '' }
  },
  waitingBills: () =>
    readAllRows(
      '/api/Bill/QueryProductStorageRevokeBillsIncludeItems',
      WAITING_BILLS_QUERY,
      noFeedback,
    ),
  pendingReleases: pendingReleases('returns', (BillNo) => releaseBill(returning, BillNo)),
  reservePath: '/api/collect/ProductStorageRevokeTaskMarkSync',
  releasePath: '/api/collect/ProductStorageRevokeTaskCancleMarkSync',
  check: CheckProductRevokeInTask,
  confirm: (result, book) => showView(ConfirmReturn, { result, book }),
  booking: goodsReturn,
}
