import { releaseBill, WAITING } from '@/features/customerTasks/bills'
import type { TaskKind } from '@/features/customerTasks/taskKind'
import { taskStore } from '@/features/customerTasks/taskStore'
import { givenUp } from '@/features/scanning/givenUp'
import type { RevokeInResult } from '@/records/saleOut'
import { showView } from '@/screen'
import { Post } from '@/utils/servers/request'
import { unnoticed } from '@/utils/TaskManager/evidence'
import {
  CheckProductRevokeInTask,
  listedReturn,
  type ReturnTask,
  takingBack,
} from '@/utils/TaskManager/revokeIn'
import ConfirmReturn from './ConfirmReturn.vue'

/** Tasks that take goods back from a customer into a warehouse. */
export const returning: TaskKind<ReturnTask, RevokeInResult> = {
  tasks: taskStore<ReturnTask>('ProductRevokeInCollectTask'),
  customer: ({ Customer }) => Customer,
  refuseHead({ Customer, WarehouseName }) {
    if (!Customer) return '请选择客户信息'
    return WarehouseName ? undefined : '请选择入库库房'
  },
  wanted: 'RevokeCount',
  purpose: '退货',
  isStrict: () => true,
  wayForParts: '请与开单人核对',
  changed: 'ReLoadUnProductRevokePlans',
  left: 'ProductRevokeCollectOver',
  listPage: '/pages/Collect/ProductRevokeInCollect',
  formPage: '/pages/Collect/CreateProductRevokeInCollectTask',
  async readBill(BillNo) {
    const listed = await listedReturn(BillNo)
    if (listed) return listed
    // The list may not find bills by number, and the bill alone doesn't say which device has it.
    const bill = await Post('/api/bill/QuerySaleRevokeBill', { BillNo }, unnoticed)
    return bill && { SyncDeviceID: '' }
  },
  waitingBills: async () =>
    (await Post('/api/Bill/QueryProductStorageRevokeBillsIncludeItems', WAITING, unnoticed))
      .ArrayData,
  givenUp: givenUp('returns', (BillNo) => releaseBill(returning, BillNo)),
  mark: '/api/collect/ProductStorageRevokeTaskMarkSync',
  release: '/api/collect/ProductStorageRevokeTaskCancleMarkSync',
  check: CheckProductRevokeInTask,
  confirm: (result, book) => showView(ConfirmReturn, { result, book }),
  booking: takingBack,
}
