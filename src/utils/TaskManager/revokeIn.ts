import type { RevokeInResult } from '@/records/saleOut'
import { events } from '@/screen'
import { Post } from '../request'
import { sql } from '../SqlHelper'
import { type ReturnTask, TaskStatus, TaskType } from '../taskTables'
import { fromDevice, notedBooking } from './booking'
import { checkCodes, type LineToCheck } from './codeChecks'

interface RevokeInTask
  extends Pick<
    ReturnTask,
    'TaskID' | 'CreateTime' | 'Type' | 'Customer' | 'CustomerID' | 'WarehouseName' | 'WarehouseID'
  > {
  Products: LineToCheck[]
}

/** Asks the servers into which batches they would take returned goods back. */
export async function CheckProductRevokeInTask(
  task: RevokeInTask,
): Promise<RevokeInResult | undefined> {
  const result = await checkCodes(task, (request) =>
    Post('/api/Collect/CheckProductStorageRevokeCollectTaskInfo', request, {
      custom: { hideToast: true },
    }),
  )
  return result && { ...result, Type: task.Type }
}

const takingBack = notedBooking<RevokeInResult>({
  post: (result) =>
    Post(
      '/api/Collect/SubmitProductStorageRevokeCollectTask',
      { ...result, IsFromCode: 1, ...fromDevice() },
      { custom: { hideToast: true } },
    ),
  record({ TaskID, Type, Products }) {
    const lines = Type === TaskType.mixedScan ? JSON.stringify(Products) : null
    return [
      sql`UPDATE ProductRevokeInCollectTask SET Status = ${TaskStatus.submitted},
        ProductsJson = coalesce(${lines}, ProductsJson) WHERE TaskID = ${TaskID}`,
    ]
  },
  reload: () => events.emit('ReLoadUnProductRevokePlans'),
  spoken: '退货入库采集任务提交成功',
})

/** Has the checked return booked. */
export const SubmitProductRevokeInTask = takingBack.submit
export const recordReturn = takingBack.recordAttempt
