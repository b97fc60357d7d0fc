import type { MixedCode } from '@/features/mixedScan/codes'
import { applicationOfTask, type CodesCheckResult, type ScanTransfer } from '@/records/stockScans'
import { events, masked, showView } from '@/screen'
import { ShowToast } from '@/utils/QLib/feedback'
import { Post, quiet } from '@/utils/request'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import type { Booking } from '@/utils/TaskManager/booking'
import { unnoticed } from '@/utils/TaskManager/evidence'
import { submit } from '@/utils/TaskManager/submission'
import ConfirmTransfer from './ConfirmTransfer.vue'
import type { WantedGoods } from './comparison'
import { scannedStock } from './goods'
import {
  endOfTransfer,
  placeOf,
  type TransferTask,
  transferCodeTable,
  transferTasks,
} from './transferTasks'

interface Transfer {
  TaskID: string
  transfer: ScanTransfer
}

/** Goods that go to another warehouse. */
export const moving: Booking<Transfer> = {
  post: ({ transfer }) => Post('/api/Collect/SubmitProductStorageScanTransfer', transfer, quiet),
  trace(request) {
    const BillNo = applicationOfTask(request.TaskID)
    return BillNo ? traceApplication(BillNo) : traceGoods(request)
  },
  record: ({ TaskID }) => endOfTransfer(TaskID),
  reload() {
    events.emit('LoadProductStorageScanTransferTask')
    events.emit('CreateProductStorageTransferBill')
    events.emit('CreateProductStorageTransferApplyBill')
  },
  spoken: '调拨完成',
}

const FINISHED = 2

async function traceApplication(BillNo: string) {
  const application = await Post(
    '/api/Bill/QueryProductStorageTransferApplyBillsIncludeItemsFromBillNo',
    { BillNo },
    unnoticed,
  )
  return Number(application.BillStatus) === FINISHED && `调拨申请单${BillNo}已完结`
}

/** Goods that were moved are in stock like any others: only where they lie now tells it. */
async function traceGoods({ TaskID, transfer }: Transfer) {
  const task = await transferTasks.read(TaskID)
  const { Products } = await scannedStock.check(await codesOf(TaskID), unnoticed)
  const linesOf = (result: CodesCheckResult) =>
    result.Products.flatMap(({ PlanProducts }) => PlanProducts.map(({ StorageID }) => StorageID))
  const before = new Set(linesOf(transfer.CodesCheckResult))
  const hasMoved =
    Products.length > 0 &&
    Products.every(({ WarehouseName }) => WarehouseName === task?.InWarehouseName) &&
    linesOf({ CheckID: 0, Products }).every((line) => !before.has(line))
  return hasMoved && `货物已调入${task?.InWarehouseName}`
}

const codesOf = (TaskID: string) =>
  SqlHelper.QuerySql<MixedCode>(sql`SELECT * FROM ${table(transferCodeTable(TaskID))}`)

/** What is sent of a task besides its goods; an application has its own head. */
function headOf(task: TransferTask): Omit<ScanTransfer, 'CodesCheckResult'> {
  const { TaskID, Remark, DocUrl, ThirdPartyBillNo, InWarehouseID: WarehouseID } = task
  return applicationOfTask(TaskID)
    ? { TaskID, WarehouseID }
    : { Remark, DocUrl, ThirdPartyBillNo, WarehouseID }
}

/** Has a transfer checked, confirmed and booked. True once that is done. */
export function submitTransfer(task: TransferTask, wanted?: WantedGoods[]): Promise<boolean> {
  const { TaskID } = task
  const head = headOf(task)
  const codes = table(transferCodeTable(TaskID))
  return submit(
    moving,
    TaskID,
    async (book) => {
      const result = await masked('核对中...', async () =>
        scannedStock.check(await codesOf(TaskID)),
      )
      await showView(ConfirmTransfer, {
        result,
        to: placeOf(task),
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
