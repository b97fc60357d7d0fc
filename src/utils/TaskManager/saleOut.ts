import type { Statement } from '@/platform/database'
import type { BatchSaleOut, HeldCode, SaleOutResult, StockBatch } from '@/records/saleOut'
import { events } from '@/screen'
import { FileLogger } from '../device/FileLogger'
import { insert, SqlHelper, sql } from '../device/SqlHelper'
import { type OutTask, outCodeTable, TaskStatus, TaskType } from '../device/taskTables'
import { randomId } from '../QLib/randomId'
import { fromJson } from '../QLib/text'
import { noFeedback, noToast, Post } from '../servers/request'
import { type Booking, fromDevice } from './booking'
import { checkCodes, codesIn, type LineToCheck } from './codeChecks'
import { foundAtBuyer, hasBillShipped, shippedBill, type Trace, traceSale } from './evidence'
import { isOwn, joinNames, type TaskBills } from './fulfilment'
import { chosenBatchesDeletion, taskDeletion } from './requestNotes'

export interface SaleOutTask
  extends Pick<OutTask, 'TaskID' | 'CreateTime' | 'Saler' | 'SalerID' | 'Status' | 'Type'> {
  Products: LineToCheck[]
  /** The line of a mixed scan as stored on the device. */
  ProductsJson?: string
}

/** Asks the servers what they would ship for a task. Nothing is booked yet. */
export async function CheckSaleOutTask(task: SaleOutTask): Promise<SaleOutResult | undefined> {
  const result = await checkCodes(task, (request) =>
    Post('/api/Collect/CheckProductSaleOutCollectTaskInfo', request, noToast),
  )
  if (!result) return undefined
  const Items = result.Items.map((item) => ({
    ...item,
    OutItems: fromJson<StockBatch[]>(item.OutItemJson, []),
  }))
  return { ...result, Type: task.Type, Items }
}

const SubmitSaleOutTask = (result: SaleOutResult) =>
  Post(
    '/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver',
    { ...result, IsFromCode: 1, ...fromDevice() },
    noToast,
  )

const SALES_PAGE = '/pages/Sale/SaleBills'

const saleBills: TaskBills = {
  async fulfilment(BillNo) {
    if (!(await shippedBill(BillNo))) return undefined
    const [{ SyncDeviceID }, outs] = await Promise.all([
      Post('/api/bill/ProductSaleBillInfo', { BillNo }, noFeedback),
      Post('/api/bill/SaleBillStorageOutItems', { BillNo }, noFeedback),
    ])
    const staff = joinNames(outs.map(({ Creater }) => Creater))
    return { bill: `销售单${BillNo}`, staff, DeviceID: SyncDeviceID }
  },
  async giveUp(TaskID) {
    await SqlHelper.ExecuteSql(taskDeletion('OutCollectTask', TaskID))
    events.emit('ReLoadUnfinishedPlans')
  },
}

/** Traces the codes, not just the bill: the office may have given the bill to another device. */
async function traceBill(bill: { Saler: string; BillNo: string }, codes: string[]): Promise<Trace> {
  const fulfilment = await saleBills.fulfilment(bill.BillNo)
  if (!fulfilment) return 'notFound'
  if (isOwn(fulfilment))
    return (await hasBillShipped(bill.BillNo, codes)) ? foundAtBuyer(bill) : 'untraceable'
  // Others may have shipped nearly the same goods, so check every code instead of a sample.
  return (await hasBillShipped(bill.BillNo, codes, codes)) ? foundAtBuyer(bill) : 'notFound'
}

/** The booking of goods that are shipped by their codes, which the servers have checked. */
export const shipment: Booking<SaleOutResult> = {
  post: SubmitSaleOutTask,
  async trace({ TaskID, Type, Saler, BillTime, DelaySaleCodes }) {
    const codes = await (isSentAgain(TaskID) ? heldCodes(TaskID) : codesIn(outCodeTable(TaskID)))
    // Codes that were held back were never shipped.
    const held = new Set(DelaySaleCodes?.map(({ Code }) => Code))
    const left = codes.filter((code) => !held.has(code))
    if (left.length === 0) return 'untraceable'
    return Type === TaskType.fromServer
      ? traceBill({ Saler, BillNo: TaskID }, left)
      : traceSale(Saler, left, BillTime)
  },
  listPage: SALES_PAGE,
  bills: saleBills,
  record: (result, reply) => [
    ...recordGoods(result),
    ...(result.DelaySaleCodes?.length ? [createHeldCodes, ...holdCodes(result, reply)] : []),
  ],
  reload: reloadTaskLists,
  spoken: '销售出库采集任务提交成功',
}

const firstTask = ({ TaskID }: SaleOutResult) => TaskID.split('_')[0]

function reloadTaskLists(result: SaleOutResult) {
  if (result.DelaySaleCodes?.length) FileLogger.info('记录异常码信息', firstTask(result))
  events.emit(isSentAgain(result.TaskID) ? 'ReLoadDelaySaleCodeTask' : 'ReLoadUnfinishedPlans')
}

/** Codes that the servers held back from a shipment. */
export interface DelaySaleCodeRow {
  TaskID: string
  CreateTime: string
  Saler: string
  SalerID: number
  /** 1 once they were sent again or given up. */
  Status: 0 | 1
  /** JSON of the codes, each with its reason. */
  DelaySaleCodes: string
}

/** New user databases lack this table. */
export const createHeldCodes = sql`CREATE TABLE IF NOT EXISTS "DelaySaleCode" (
  "TaskID" text NOT NULL PRIMARY KEY,
  "CreateTime" INTEGER,
  "Saler" TEXT,
  "SalerID" INTEGER,
  "Status" INTEGER,
  "DelaySaleCodes" TEXT
)`

/** Codes that were held back are sent again under the id of their first task, plus "_" and a random id. */
const isSentAgain = (TaskID: string) => TaskID.indexOf('_') > 1

async function heldCodes(TaskID: string): Promise<string[]> {
  const codes = await SqlHelper.QuerySqlScalar<string>(
    sql`SELECT DelaySaleCodes FROM DelaySaleCode WHERE TaskID = ${TaskID}`,
  )
  return (JSON.parse(codes ?? '[]') as HeldCode[]).map(({ Code }) => Code)
}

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

/** `ProductsJson` replaces the stored lines if the submission has changed them. */
const finish = (TaskID: string, ProductsJson: string | null = null) =>
  sql`UPDATE OutCollectTask SET Status = ${TaskStatus.submitted},
    ProductsJson = coalesce(${ProductsJson}, ProductsJson) WHERE TaskID = ${TaskID}`

/** Lists the goods that a mixed scan turned out to contain. */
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

/**
 * Stores held-back codes in a row of their own, which is named after the first task and the servers' reply. If
 * that was lost or came before, the row keeps a random name: codes may be held back again when sent again.
 */
function holdCodes(result: SaleOutResult, reply: unknown): Statement[] {
  const { BillTime: CreateTime, Saler, SalerID } = result
  const TaskID = `${firstTask(result)}_${randomId()}`
  const DelaySaleCodes = JSON.stringify(result.DelaySaleCodes)
  const name = `${firstTask(result)}_${reply}`
  return [
    insert('DelaySaleCode', { TaskID, CreateTime, Saler, SalerID, Status: 0, DelaySaleCodes }),
    ...(reply
      ? [sql`UPDATE OR IGNORE DelaySaleCode SET TaskID = ${name} WHERE TaskID = ${TaskID}`]
      : []),
  ]
}

const SubmitSaleOutFuzzyCollectTask = (task: BatchSaleOut) =>
  Post('/api/Collect/SubmitProductOutFuzzyCollectTaskInfo', { ...task, ...fromDevice() }, noToast)

/** The booking of goods that are shipped by stock batch, without a code for each package. */
export const batchShipment: Booking<BatchSaleOut> = {
  post: SubmitSaleOutFuzzyCollectTask,
  /** Without codes to trace, goods count as shipped if this user fulfilled their bill on this device. */
  async trace({ TaskID, Saler, IsCloudTask }) {
    if (IsCloudTask !== TaskType.fromServer) return 'untraceable'
    const fulfilment = await saleBills.fulfilment(TaskID)
    if (!fulfilment) return 'notFound'
    if (!fulfilment.DeviceID) return 'untraceable'
    return isOwn(fulfilment) ? foundAtBuyer({ Saler, BillNo: TaskID }) : 'notFound'
  },
  listPage: SALES_PAGE,
  bills: saleBills,
  record: ({ TaskID, Products }) => [
    finish(TaskID, JSON.stringify(Products)),
    ...chosenBatchesDeletion(TaskID),
  ],
  reload: () => events.emit('ReLoadUnfinishedPlans'),
  spoken: '销售出库采集任务提交成功',
}
