import { refusedCode, submitChecked } from '@/features/scanning/checkedSubmission'
import { tellFailure } from '@/features/scanning/refusals'
import type { CodesCheckResult, ScanTransfer } from '@/records/stockScans'
import { events, masked, showView } from '@/screen'
import { ShowToast } from '@/utils/QLib/feedback'
import { Post, ServerFailure } from '@/utils/request'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { notedBooking } from '@/utils/TaskManager/booking'
import { type TransferCodeRow, type TransferTask, transferCodeTable } from '@/utils/taskTables'
import ConfirmTransfer from './ConfirmTransfer.vue'
import type { WantedGoods } from './comparison'
import { scannedStock } from './goods'
import { endOfTransfer, placeOf } from './transferTasks'

const booking = notedBooking<{ TaskID: string; transfer: ScanTransfer }>({
  post: ({ transfer }) =>
    Post('/api/Collect/SubmitProductStorageScanTransfer', transfer, {
      custom: { hideToast: true },
    }),
  record: ({ TaskID }) => endOfTransfer(TaskID),
  reload() {
    events.emit('LoadProductStorageScanTransferTask')
    events.emit('CreateProductStorageTransferBill')
    events.emit('CreateProductStorageTransferApplyBill')
  },
  spoken: '调拨完成',
})

/** Has a transfer checked, confirmed and booked. True once that is done. */
export function submitTransfer(
  task: TransferTask,
  /** What is sent of the task. */
  head: Omit<ScanTransfer, 'CodesCheckResult'>,
  wanted?: WantedGoods[],
): Promise<boolean> {
  const { TaskID, InWarehouseID } = task
  const codes = table(transferCodeTable(TaskID))
  let found: CodesCheckResult | undefined

  /** A refusal that is about no code leaves the result open, to be submitted again. */
  async function book(CodesCheckResult: CodesCheckResult) {
    try {
      return await booking.submit({ TaskID, transfer: { CodesCheckResult, ...head } })
    } catch (failure) {
      if (failure instanceof ServerFailure && refusedCode(failure)) return failure
      await tellFailure(failure)
    }
  }

  return submitChecked({
    TaskID,
    anyCode: async () =>
      (await SqlHelper.QuerySqlScalar<string>(sql`SELECT Code FROM ${codes} LIMIT 1`)) ?? undefined,
    check: () =>
      masked('核对中...', async () => {
        const rows = await SqlHelper.QuerySql<TransferCodeRow>(sql`SELECT * FROM ${codes}`)
        found = await scannedStock.check(rows)
        return found
      }),
    // Goods that were moved are in stock like any others: only where they lie tells it.
    isBooked: async () =>
      !!found?.Products.every(({ WarehouseID }) => WarehouseID === InWarehouseID),
    async confirm(result) {
      const props = { result, to: placeOf(task), wanted, book: () => book(result) }
      const outcome = await showView<boolean | ServerFailure>(ConfirmTransfer, props)
      if (outcome instanceof ServerFailure) throw outcome
      return outcome
    },
    removal: {
      find: (Code) =>
        SqlHelper.QuerySqlFirst<TransferCodeRow>(sql`SELECT * FROM ${codes} WHERE Code = ${Code}`),
      async remove(Code) {
        await SqlHelper.ExecuteSql(sql`DELETE FROM ${codes} WHERE Code = ${Code}`)
        ShowToast('删除成功,请重新提交', 'tts')
        events.emit('LoadProductStorageScanTransferTask')
      },
    },
    close: () => booking.recordAttempt(TaskID),
  })
}
