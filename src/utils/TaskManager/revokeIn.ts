import type { RevokeInResult } from '@/records/saleOut'
import { events } from '@/screen'
import { Post, quiet } from '../request'
import { SqlHelper, sql } from '../SqlHelper'
import { outCodeTable, type ReturnTask, TaskStatus, TaskType } from '../taskTables'
import { type Booking, fromDevice } from './booking'
import { checkCodes, codesIn, type LineToCheck } from './codeChecks'
import { returnedTo } from './evidence'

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
    Post('/api/Collect/CheckProductStorageRevokeCollectTaskInfo', request, quiet),
  )
  return result && { ...result, Type: task.Type }
}

const SubmitProductRevokeInTask = (result: RevokeInResult) =>
  Post(
    '/api/Collect/SubmitProductStorageRevokeCollectTask',
    { ...result, IsFromCode: 1, ...fromDevice() },
    quiet,
  )

/** Goods that come back as the servers have checked it. */
export const takingBack: Booking<RevokeInResult> = {
  post: SubmitProductRevokeInTask,
  async trace({ TaskID }) {
    const warehouse = await SqlHelper.QuerySqlScalar<string>(
      sql`SELECT WarehouseName FROM ProductRevokeInCollectTask WHERE TaskID = ${TaskID}`,
    )
    return returnedTo(warehouse ?? '', await codesIn(outCodeTable(TaskID)))
  },
  record({ TaskID, Type, Products }) {
    const lines = Type === TaskType.mixedScan ? JSON.stringify(Products) : null
    return [
      sql`UPDATE ProductRevokeInCollectTask SET Status = ${TaskStatus.submitted},
        ProductsJson = coalesce(${lines}, ProductsJson) WHERE TaskID = ${TaskID}`,
    ]
  },
  reload: () => events.emit('ReLoadUnProductRevokePlans'),
  spoken: '退货入库采集任务提交成功',
}
