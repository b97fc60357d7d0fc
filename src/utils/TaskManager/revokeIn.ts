import type { RevokeInResult } from '@/records/saleOut'
import { events } from '@/screen'
import { SqlHelper, sql } from '../device/SqlHelper'
import {
  type OutTask,
  outCodeTable,
  type TaskLine,
  TaskStatus,
  TaskType,
} from '../device/taskTables'
import { findListed } from '../servers/findListed'
import { noFeedback, noToast, Post, unlessRefused } from '../servers/request'
import { type Booking, fromDevice } from './booking'
import { checkCodes, codesIn, type LineToCheck } from './codeChecks'
import { isFulfilled, traceReturn } from './evidence'
import type { TaskBills } from './fulfilment'
import { taskDeletion } from './requestNotes'

/** A task that takes goods back from a customer. Its lines are stored as JSON, in `ProductsJson`. */
export interface ReturnTask
  extends Pick<OutTask, 'TaskID' | 'CreateTime' | 'Status' | 'Type'>,
    Partial<Pick<OutTask, 'CollectModel' | 'Contact' | 'ContactTel' | 'ContactAddress'>> {
  Customer: string
  CustomerID: number
  /** The receiving warehouse. */
  WarehouseName: string
  WarehouseID: number | null
  Products: (TaskLine & { RevokeCount: number })[]
}

/** Creates the table for these tasks, which new user databases lack. */
export const prepareReturns = () =>
  SqlHelper.ExecuteSql(sql`CREATE TABLE IF NOT EXISTS "ProductRevokeInCollectTask" (
    "TaskID" text NOT NULL PRIMARY KEY,
    "CreateTime" INTEGER,
    "Customer" TEXT,
    "CustomerID" INTEGER,
    "Status" INTEGER,
    "Type" INTEGER,
    "CollectModel" integer,
    "Contact" TEXT,
    "ContactTel" TEXT,
    "ContactAddress" TEXT,
    "WarehouseName" TEXT,
    "WarehouseID" INTEGER,
    "ProductsJson" TEXT
  )`)

interface RevokeInTask
  extends Pick<
    ReturnTask,
    'TaskID' | 'CreateTime' | 'Type' | 'Customer' | 'CustomerID' | 'WarehouseName' | 'WarehouseID'
  > {
  Products: LineToCheck[]
}

/** Asks the servers into which batches the returned goods would go. */
export async function CheckProductRevokeInTask(
  task: RevokeInTask,
): Promise<RevokeInResult | undefined> {
  const result = await checkCodes(task, (request) =>
    Post('/api/Collect/CheckProductStorageRevokeCollectTaskInfo', request, noToast),
  )
  return result && { ...result, Type: task.Type }
}

const SubmitProductRevokeInTask = (result: RevokeInResult) =>
  Post(
    '/api/Collect/SubmitProductStorageRevokeCollectTask',
    { ...result, IsFromCode: 1, ...fromDevice() },
    noToast,
  )

/** Returns a return bill with its state, device and sale, which only the list of all returns contains. */
export const listedReturn = (BillNo: string) =>
  findListed(
    (query) =>
      Post(
        '/api/Bill/QueryProductStorageRevokeBillsIncludeItems',
        { ...query, Status: '' },
        noFeedback,
      ),
    {
      BillNo,
      since: async () =>
        (await unlessRefused(() => Post('/api/bill/QuerySaleRevokeBill', { BillNo }, noFeedback)))
          .value?.BillTime,
    },
    (bill) => bill.BillNo === BillNo,
  )

const returnBills: TaskBills = {
  async fulfilment(BillNo) {
    const listed = await listedReturn(BillNo)
    if (!listed || !isFulfilled(listed.BillStatus)) return undefined
    const bill = await Post('/api/bill/QuerySaleRevokeBill', { BillNo }, noFeedback)
    return { bill: `退货入库单${BillNo}`, staff: bill.StorageIner, DeviceID: listed.SyncDeviceID }
  },
  async giveUp(TaskID) {
    await SqlHelper.ExecuteSql(taskDeletion('ProductRevokeInCollectTask', TaskID))
    events.emit('ReLoadUnProductRevokePlans')
  },
}

/** The booking of returned goods that the servers have checked. */
export const goodsReturn: Booking<RevokeInResult> = {
  post: SubmitProductRevokeInTask,
  async trace({ TaskID, Type, CreateTime }) {
    const warehouse = await SqlHelper.QuerySqlScalar<string>(
      sql`SELECT WarehouseName FROM ProductRevokeInCollectTask WHERE TaskID = ${TaskID}`,
    )
    return traceReturn(warehouse ?? '', await codesIn(outCodeTable(TaskID)), {
      BillNo: Type === TaskType.fromServer ? TaskID : undefined,
      since: CreateTime,
    })
  },
  listPage: '/pages/Sale/RevokeInBills',
  bills: returnBills,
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
