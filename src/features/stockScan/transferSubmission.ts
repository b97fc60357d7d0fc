import type { MixedCode } from '@/features/mixedScan/codes'
import { isSameId } from '@/records/ids'
import type { ProductStorageTransferApplyBill } from '@/records/productStock'
import { applicationOfTask, type CodesCheckResult, type ScanTransfer } from '@/records/stockScans'
import { events, showView } from '@/screen'
import { SqlHelper, sql, table } from '@/utils/device/SqlHelper'
import { billsSince } from '@/utils/QLib/dates'
import { ShowToast } from '@/utils/QLib/feedback'
import { ShowDate } from '@/utils/QLib/text'
import { readAllRows } from '@/utils/servers/pages'
import { noFeedback, noToast, Post, ServerFailure, waitForAnswer } from '@/utils/servers/request'
import type { Booking } from '@/utils/TaskManager/booking'
import { type Trace, wereTransferredTo } from '@/utils/TaskManager/evidence'
import { joinNames } from '@/utils/TaskManager/fulfilment'
import { refusedCode } from '@/utils/TaskManager/refusedGoods'
import { submitGoods } from '@/utils/TaskManager/submitGoods'
import ConfirmTransfer from './ConfirmTransfer.vue'
import type { WantedGoods } from './comparison'
import { scannedStock } from './goods'
import {
  receivingWarehouse,
  type TransferTask,
  transferCodeTable,
  transferDeletion,
  transferTasks,
} from './transferTasks'

interface Transfer {
  TaskID: string
  transfer: ScanTransfer
}

/** Books goods that go to another warehouse. */
export const transferBooking: Booking<Transfer> = {
  post: ({ transfer }) => Post('/api/Collect/SubmitProductStorageScanTransfer', transfer, noToast),
  /** A finished application isn't enough, as it may have got its goods from others. */
  async trace(request) {
    const BillNo = applicationOfTask(request.TaskID)
    const isWaiting = BillNo && !(await finishedApplication(BillNo))
    return isWaiting ? 'notFound' : traceGoods(request)
  },
  bills: {
    async fulfilment(TaskID) {
      const BillNo = applicationOfTask(TaskID)
      const application = BillNo && (await finishedApplication(BillNo))
      if (!application) return undefined
      return { bill: `调拨申请单${BillNo}`, staff: await moverFor(application), DeviceID: '' }
    },
    async giveUp(TaskID) {
      await transferTasks.remove({ TaskID })
      events.emit('LoadProductStorageScanTransferTask')
    },
  },
  record: ({ TaskID }) => transferDeletion(TaskID),
  reload() {
    events.emit('LoadProductStorageScanTransferTask')
    events.emit('CreateProductStorageTransferBill')
    events.emit('CreateProductStorageTransferApplyBill')
  },
  spoken: '调拨完成',
}

const FINISHED = 2

/** Returns an application if it has got its goods, otherwise undefined. */
async function finishedApplication(BillNo: string) {
  const path = '/api/Bill/QueryProductStorageTransferApplyBillsIncludeItemsFromBillNo'
  const application = await Post(path, { BillNo }, noFeedback)
  return Number(application.BillStatus) === FINISHED ? application : undefined
}

/** Returns who has moved goods on the same route since, as transfers don't name their application. */
async function moverFor(application: ProductStorageTransferApplyBill) {
  const { OutStoreID, InStoreID, InWarehouseName, BillTime } = application
  const days = billsSince(ShowDate(BillTime))
  const path = '/api/Bill/QueryProductStorageTransferBillsIncludeItems'
  const bills = await readAllRows(path, { Keyword: '', ...days }, noFeedback)
  const onItsWay = bills.filter(
    (bill) =>
      isSameId(bill.OutStoreID, OutStoreID) &&
      isSameId(bill.InStoreID, InStoreID) &&
      bill.InWarehouseName === InWarehouseName &&
      bill.BillTime >= BillTime,
  )
  return joinNames(onItsWay.map(({ Transfer }) => Transfer))
}

/** Finds out whether the goods were moved. Only their current warehouse shows it. */
async function traceGoods({ TaskID, transfer }: Transfer): Promise<Trace> {
  const task = await transferTasks.read(TaskID)
  if (!task || !(await haveMoved(task, await codesOf(TaskID), transfer))) return 'notFound'
  return { seen: `货物已调入${receivingWarehouse(task)}` }
}

async function haveMoved(
  task: TransferTask,
  codes: MixedCode[],
  { CodesCheckResult }: ScanTransfer,
) {
  try {
    const { Products } = await scannedStock.check(codes, noFeedback)
    const before = new Set(linesOf(CodesCheckResult))
    return (
      Products.length > 0 &&
      Products.every(({ WarehouseName }) => WarehouseName === task.InWarehouseName) &&
      linesOf({ Products }).every((line) => !before.has(line))
    )
  } catch (failure) {
    // Goods of another organisation can't be checked.
    if (!(failure instanceof ServerFailure) || !refusedCode(failure)) throw failure
    return wereTransferredTo(
      task,
      codes.map(({ Code }) => Code),
    )
  }
}

const linesOf = ({ Products }: Pick<CodesCheckResult, 'Products'>) =>
  Products.flatMap(({ PlanProducts }) => PlanProducts.map(({ StorageID }) => StorageID))

const codesOf = (TaskID: string) =>
  SqlHelper.QuerySql<MixedCode>(sql`SELECT * FROM ${table(transferCodeTable(TaskID))}`)

/** Returns what a task sends besides its goods. An application has its own remarks and pictures. */
function headOf(task: TransferTask): Omit<ScanTransfer, 'CodesCheckResult'> {
  const { TaskID, Remark, DocUrl, ThirdPartyBillNo, InWarehouseID: WarehouseID } = task
  return applicationOfTask(TaskID)
    ? { TaskID, WarehouseID }
    : { Remark, DocUrl, ThirdPartyBillNo, WarehouseID }
}

/** Has the servers check a transfer, the user confirm it, and the goods booked. True once that is done. */
export function submitTransfer(task: TransferTask, wanted?: WantedGoods[]): Promise<boolean> {
  const { TaskID } = task
  const head = headOf(task)
  const codes = table(transferCodeTable(TaskID))
  return submitGoods(
    transferBooking,
    TaskID,
    async (book) => {
      const result = await waitForAnswer('核对中...', async () =>
        scannedStock.check(await codesOf(TaskID)),
      )
      await showView(ConfirmTransfer, {
        result,
        to: receivingWarehouse(task),
        wanted,
        book: () => book({ TaskID, transfer: { CodesCheckResult: result, ...head } }),
      })
    },
    {
      find: (Code) =>
        SqlHelper.QuerySqlFirst<MixedCode>(sql`SELECT * FROM ${codes} WHERE Code = ${Code}`),
      async remove(Code) {
        await SqlHelper.ExecuteSql(sql`DELETE FROM ${codes} WHERE Code = ${Code}`)
        ShowToast.good('删除成功,请重新提交', 'tts')
        events.emit('LoadProductStorageScanTransferTask')
      },
    },
  )
}
