// The whole app. With "?finished=" in the address, it instead stores that many finished tasks for the user.
import { CalcCodeCount } from '@/features/inCollect/levels'
import { storeTask } from '@/features/inCollect/tasks'
import { launch } from '@/launch'
import type { AccountInfo } from '@/records/account'
import { deliverScan } from '@/screen'
import { store } from '@/store'
import { createTable, insert, SqlHelper, sql, table } from '../../src/utils/device/SqlHelper'
import { type InCollectTask, inCodeTable, outCodeTable } from '../../src/utils/device/taskTables'
import { openUserDatabase } from '../../src/utils/device/userDatabase'
import { median } from '../median'

declare global {
  interface Window {
    /** Returns the median time of a scan in milliseconds. */
    timeScan(): Promise<number>
  }
}

let serial = Date.now()

window.timeScan = async () => {
  const times: number[] = []
  while (times.length < 15) {
    const begin = performance.now()
    await deliverScan(`N${String(++serial).padStart(15, '0')}`)
    times.push(performance.now() - begin)
  }
  return median(times)
}

const CODES = 100
/** Number of open tasks. Each submission takes one. */
const OPEN = 12
const AT_ONCE = 100

const producing = (TaskID: string, CollectCount: number, Status: 0 | 1) => {
  const CodeType = '单标签码'
  const counts = CalcCodeCount({ ProductPackageRatio: '1袋', CollectCount, CodeType })
  return {
    TaskID,
    CodeType,
    BatchNo: TaskID,
    ProductName: '核桃桃酥',
    PackageUnit: '袋',
    CollectCount,
    ReallyCollectCount: CollectCount,
    LevelRatio: counts.LevelRatio,
    LevelCounts: JSON.stringify(counts.levels),
    TotalCount: counts.TotalCount,
    Status,
    Type: 0,
    IsUseStack: 0,
  } as InCollectTask
}

const line = { ProductName: '核桃桃酥', ProductPackage: '3级 1箱(10盒)', PackageUnit: '箱' }
const shipping = (TaskID: string) => ({
  TaskID,
  CreateTime: '2026-03-02',
  Saler: '江夏商行',
  Status: 1,
  Type: 0,
  CollectModel: 1,
  ProductsJson: JSON.stringify(Array(10).fill({ ...line, SaleCount: 10, CollectCount: 10 })),
})

/** Returns the SQL that stores a finished task, with the codes of the task "scan". */
function finished(number: number) {
  const TaskID = `F${number}`
  const isProducing = number % 2 === 0
  const codes = isProducing ? inCodeTable(TaskID) : outCodeTable(TaskID)
  return [
    isProducing
      ? insert('InCollectTask', producing(TaskID, CODES, 1))
      : insert('OutCollectTask', shipping(TaskID)),
    ...createTable('CodeTable', codes),
    sql`INSERT INTO ${table(codes)} SELECT * FROM ${table(inCodeTable('scan'))}`,
  ]
}

async function fill(count: number) {
  await launch()
  openUserDatabase(store.AccountInfo as AccountInfo)
  await storeTask(producing('scan', 100_000, 0))
  await SqlHelper.ExecuteSql(sql`INSERT INTO ${table(inCodeTable('scan'))} (Code, PCode, Level)
    WITH RECURSIVE serial(number) AS
      (SELECT 1 UNION ALL SELECT number + 1 FROM serial WHERE number < ${CODES})
    SELECT printf('F%015d', number), '----', 1 FROM serial`)
  for (let done = 0; done < count; done += AT_ONCE)
    await SqlHelper.ExecuteSql(Array.from({ length: AT_ONCE }, (_, i) => finished(done + i)).flat())
  for (let i = 0; i < OPEN; i++) {
    const task = producing(`open${i}`, 1, 0)
    await storeTask(task)
    await SqlHelper.InsertSingle(inCodeTable(task.TaskID), {
      Code: `O${i}`,
      PCode: '----',
      Level: 1,
    })
  }
  document.title = 'filled'
}

const wanted = new URLSearchParams(location.search).get('finished')
if (wanted) fill(Number(wanted))
else import('@/main')
