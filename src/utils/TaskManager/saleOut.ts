import type { Statement } from '@/platform/database'
import type { BatchSaleOut, SaleOutResult } from '@/records/saleOut'
import { events } from '@/screen'
import { FileLogger } from '../FileLogger'
import { Post } from '../request'
import { insert, sql } from '../SqlHelper'
import { type OutTask, TaskStatus, TaskType } from '../taskTables'
import { fromDevice, notedBooking } from './booking'
import { checkCodes, type LineToCheck } from './codeChecks'

export interface SaleOutTask
  extends Pick<OutTask, 'TaskID' | 'CreateTime' | 'Saler' | 'SalerID' | 'Type'> {
  Products: LineToCheck[]
}

/** Asks the servers what they would ship for a task; nothing is booked yet. */
export async function CheckSaleOutTask(task: SaleOutTask): Promise<SaleOutResult | undefined> {
  const result = await checkCodes(task, (request) =>
    Post('/api/Collect/CheckProductSaleOutCollectTaskInfo', request, {
      custom: { hideToast: true },
    }),
  )
  return result && { ...result, Type: task.Type }
}

const shipment = notedBooking<SaleOutResult>({
  post: (result) =>
    Post(
      '/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver',
      { ...result, IsFromCode: 1, ...fromDevice() },
      { custom: { hideToast: true } },
    ),
  record: (result, reply) => [
    ...recordGoods(result),
    ...(result.DelaySaleCodes?.length ? [holdCodes(result, heldTask(result, reply))] : []),
  ],
  reload: tellLists,
  spoken: '销售出库采集任务提交成功',
})

/** Has the checked shipment booked. */
export const SubmitSaleOutTask = shipment.submit
export const { recordAttempt } = shipment

const heldTask = ({ TaskID }: SaleOutResult, reply: unknown) => `${TaskID.split('_')[0]}_${reply}`

function tellLists(result: SaleOutResult, reply: unknown) {
  if (result.DelaySaleCodes?.length) FileLogger.info('记录异常码信息', heldTask(result, reply))
  events.emit(isSentAgain(result.TaskID) ? 'ReLoadDelaySaleCodeTask' : 'ReLoadUnfinishedPlans')
}

/** Codes that were held back go by the id of their first task and "_" when they are sent again. */
const isSentAgain = (TaskID: string) => TaskID.indexOf('_') > 1

function recordGoods(result: SaleOutResult): Statement[] {
  const { TaskID, BillTime, Saler, SalerID, Type } = result
  if (Type !== TaskType.mixedScan) return [finish(TaskID)]
  const ProductsJson = summary(result)
  if (!isSentAgain(TaskID)) return [finish(TaskID, ProductsJson)]
  const Status = TaskStatus.submitted
  const record = { CreateTime: BillTime, Saler, SalerID, Status, Type, ProductsJson }
  return [
    insert('OutCollectTask', { TaskID: `${TaskID}6`, ...record }),
    sql`UPDATE DelaySaleCode SET Status = ${1} WHERE TaskID = ${TaskID}`,
  ]
}

/** Lines that were changed by the submission take the place of those stored. */
const finish = (TaskID: string, ProductsJson: string | null = null) =>
  sql`UPDATE OutCollectTask SET Status = ${TaskStatus.submitted},
    ProductsJson = coalesce(${ProductsJson}, ProductsJson) WHERE TaskID = ${TaskID}`

/** What a mixed scan turned out to hold. */
const summary = ({ Items }: SaleOutResult) =>
  JSON.stringify(
    Items.map(({ Brand, Name, ProductPackageName, PackageUnit, SaleCount }) => ({
      ProductBrand: Brand,
      ProductName: Name,
      ProductPackage: ProductPackageName,
      PackageUnit,
      CollectCount: SaleCount,
    })),
  )

const holdCodes = (
  { BillTime, Saler, SalerID, DelaySaleCodes }: SaleOutResult,
  TaskID: string,
): Statement =>
  insert('DelaySaleCode', {
    TaskID,
    CreateTime: BillTime,
    Saler,
    SalerID,
    Status: 0,
    DelaySaleCodes: JSON.stringify(DelaySaleCodes),
  })

const batchShipment = notedBooking<BatchSaleOut>({
  post: (task) =>
    Post(
      '/api/Collect/SubmitProductOutFuzzyCollectTaskInfo',
      { ...task, ...fromDevice() },
      { custom: { hideToast: true } },
    ),
  record: ({ TaskID, Products }) => [finish(TaskID, JSON.stringify(Products))],
  reload: () => events.emit('ReLoadUnfinishedPlans'),
  spoken: '销售出库采集任务提交成功',
})

/** Submits a task whose goods were chosen by stock batch. */
export const SubmitSaleOutFuzzyCollectTask = batchShipment.submit
export const recordBatchAttempt = batchShipment.recordAttempt
