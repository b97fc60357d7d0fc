import type { TaskKind } from '@/features/customerTasks/taskKind'
import type { CustomerTask } from '@/features/customerTasks/taskStore'
import { CalcCodeCount } from '@/features/inCollect/levels'
import { storeTask } from '@/features/inCollect/tasks'
import { shipping } from '@/features/outCollect/shipping'
import { createPageCodes, pageCodeTable } from '@/features/scanning/pageScan'
import {
  type TransferTask,
  transferCodeTable,
  transferTasks,
} from '@/features/stockScan/transferTasks'
import { address } from '@/screen'
import { prepareReturns } from '@/utils/TaskManager/revokeIn'
import { returning } from '../../src/features/returnCollect/returning'
import { SqlHelper, sql, table } from '../../src/utils/device/SqlHelper'
import {
  type InCollectTask,
  inCodeTable,
  type OutTask,
  outCodeTable,
  type TaskLine,
} from '../../src/utils/device/taskTables'

const TaskID = 'bench'
/** Parameters of the page. */
export const params = { pk: 'task', TaskID }

/** Full cartons of ten boxes, with ten bags each. */
async function producing(codes: number) {
  const CodeType = '单标签码'
  const packages = { ProductPackageRatio: '1箱:10盒:10袋', CollectCount: 10_000, CodeType } as const
  const { levels, ...counts } = CalcCodeCount(packages)
  const task = { TaskID, CodeType, ...counts, LevelCounts: JSON.stringify(levels) } as InCollectTask
  await storeTask(task)
  await SqlHelper.ExecuteSql(sql`INSERT INTO ${table(inCodeTable(TaskID))} (Code, PCode, Level)
    WITH RECURSIVE serial(number) AS
      (SELECT 1 UNION ALL SELECT number + 1 FROM serial WHERE number < ${codes})
    SELECT printf('F%015d', number),
      CASE WHEN number % 111 THEN 'package' ELSE '----' END,
      CASE WHEN number % 111 = 0 THEN 3 WHEN number % 111 % 11 = 0 THEN 2 ELSE 1 END
    FROM serial`)
  return task
}

const LINES = 50

/** Codes of fifty products, in turn. */
const moving =
  <Task extends CustomerTask>(kind: TaskKind<Task>, id = TaskID) =>
  async (codes: number) => {
    const line = { ScanCodeLevel: 1, [kind.wantedField]: 1_000_000, CollectCount: 0 }
    const Products = Array.from(
      { length: LINES },
      (_, number) => ({ ...line, ProductNum: number, ProductPackageID: `G${number}` }) as TaskLine,
    )
    const task = { TaskID: id, CollectModel: 1, Products } as unknown as Task
    await prepareReturns()
    await kind.tasks.store(task)
    await storeCodes(codes, id)
    return task
  }

const storeCodes = (codes: number, id = TaskID) =>
  SqlHelper.ExecuteSql(sql`INSERT INTO ${table(outCodeTable(id))}
      (Code, ProductNum, ProductPackageID, Stack)
    WITH RECURSIVE serial(number) AS
      (SELECT 1 UNION ALL SELECT number + 1 FROM serial WHERE number < ${codes})
    SELECT printf('F%015d', number), number % ${LINES}, 'G' || (number % ${LINES}), '0'
    FROM serial`)

/** Codes of any goods, without lines. */
async function mixed(codes: number) {
  const Products = [{ ProductID: 'Chaos', CollectCount: 0 }]
  const task = { TaskID, Saler: '江夏商行', Status: 0, Type: -1, CollectModel: 1, Products }
  await shipping.tasks.store(task as unknown as OutTask)
  await storeCodes(codes)
  return task
}

/** Codes of any goods, for another warehouse. */
async function transferring(codes: number) {
  const task = { TaskID, InWarehouseID: 1 } as TransferTask
  await transferTasks.all()
  await transferTasks.store(task)
  await SqlHelper.ExecuteSql(sql`INSERT INTO ${table(transferCodeTable(TaskID))} (Code, Stack)
    WITH RECURSIVE serial(number) AS
      (SELECT 1 UNION ALL SELECT number + 1 FROM serial WHERE number < ${codes})
    SELECT printf('F%015d', number), '0' FROM serial`)
  return task
}

const COUNTING = '/pages/Product/CreateProductStorageScanCheckBill'

/** Codes of any goods, stored by the page itself. */
async function counting(codes: number) {
  const page = address(COUNTING, params)
  await SqlHelper.ExecuteSql([
    createPageCodes(page),
    sql`INSERT INTO ${table(pageCodeTable(page))} (Code, Row, CreateTime)
      WITH RECURSIVE serial(number) AS
        (SELECT 1 UNION ALL SELECT number + 1 FROM serial WHERE number < ${codes})
      SELECT printf('F%015d', number), printf('{"Code":"F%015d"}', number),
        '2026-03-02 08:00:00' FROM serial`,
  ])
  return {}
}

/** Codes spread over the tasks of ten customers. */
const several = (codes: number) =>
  Promise.all(Array.from({ length: 10 }, (_, i) => moving(shipping, `bench${i}`)(codes / 10)))

/** The kinds of tasks, each with the screen on which its codes are scanned. */
export const kinds = {
  producing: {
    store: producing,
    path: '/pages/Collect/DoNomalCodeTask',
    view: () => import('@/pages/Collect/DoNomalCodeTask.vue'),
  },
  shipping: {
    store: moving(shipping),
    path: '/pages/Collect/DoSigleOutCollectTask',
    view: () => import('@/pages/Collect/DoSigleOutCollectTask.vue'),
  },
  shippingSeveral: {
    store: several,
    path: '/pages/Collect/DoBatchOutCollectTask',
    view: () => import('@/pages/Collect/DoBatchOutCollectTask.vue'),
  },
  returning: {
    store: moving(returning),
    path: '/pages/Collect/DoProductRevokeInCollectTask',
    view: () => import('@/pages/Collect/DoProductRevokeInCollectTask.vue'),
  },
  mixed: {
    store: mixed,
    path: '/pages/Collect/DoChaosOutCollectTask',
    view: () => import('@/pages/Collect/DoChaosOutCollectTask.vue'),
  },
  counting: {
    store: counting,
    path: COUNTING,
    view: () => import('@/pages/Product/CreateProductStorageScanCheckBill.vue'),
  },
  transferring: {
    store: transferring,
    path: '/pages/Product/CreateProductStorageScanTransferBill',
    view: () => import('@/pages/Product/CreateProductStorageScanTransferBill.vue'),
  },
}
