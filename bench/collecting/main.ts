// The app's scanning screen, with a task that holds as many codes as the address says after "#".
import { CalcCodeCount } from '@/features/inCollect/levels'
import { storeTask } from '@/features/inCollect/tasks'
import type { AccountInfo } from '@/records/account'
import { address, deliverScan, handOver } from '@/screen'
import { start } from '@/start'
import { SetAccountInfo } from '@/store'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { type InCollectTask, inCodeTable, UNPACKED } from '@/utils/taskTables'

declare global {
  interface Window {
    /** Milliseconds that each of so many codes takes, one after the other. */
    timeScans(count: number): Promise<number[]>
    timeBareInserts(count: number): Promise<number[]>
  }
}

const TaskID = 'bench'
const BARE_TABLE = 'Bare'
const screen = '/pages/Collect/DoNomalCodeTask'

/** Full cartons, each with ten boxes of ten bags. */
const fill = (count: number) => sql`INSERT INTO ${table(inCodeTable(TaskID))} (Code, PCode, Level)
  WITH RECURSIVE serial(number) AS
    (SELECT 1 UNION ALL SELECT number + 1 FROM serial WHERE number < ${count})
  SELECT printf('F%015d', number),
    CASE WHEN number % 111 THEN 'package' ELSE '----' END,
    CASE WHEN number % 111 = 0 THEN 3 WHEN number % 111 % 11 = 0 THEN 2 ELSE 1 END
  FROM serial`

async function open() {
  SetAccountInfo({ StoreStaffID: 1 } as AccountInfo)
  SqlHelper.Init('bench')
  const CodeType = '单标签码'
  const packages = { ProductPackageRatio: '1箱:10盒:10袋', CollectCount: 10_000, CodeType } as const
  const { levels, ...counts } = CalcCodeCount(packages)
  const task = { TaskID, CodeType, ...counts, LevelCounts: JSON.stringify(levels) } as InCollectTask
  await storeTask(task)
  await SqlHelper.ExecuteSql(fill(Number(location.hash.slice(1))))
  await SqlHelper.CreateTableByTpl('CodeTable', BARE_TABLE)
  handOver('task', task)
  const load = () => () => import('@/pages/Collect/DoNomalCodeTask.vue')
  const pages = { [screen]: {} }
  await start({ pages, tabs: [], defaultTitle: '' }, load, address(screen, { pk: 'task' }))
}

let serial = 0

async function time(count: number, take: (code: string) => Promise<unknown>) {
  const times: number[] = []
  while (times.length < count) {
    const code = `N${String(++serial).padStart(15, '0')}`
    const begin = performance.now()
    await take(code)
    times.push(performance.now() - begin)
  }
  return times
}

window.timeScans = (count) => time(count, deliverScan)
window.timeBareInserts = (count) =>
  time(count, (Code) =>
    SqlHelper.ExecuteSql(sql`INSERT INTO ${table(BARE_TABLE)} (Code, PCode, Level, Stack, CreateTime)
      VALUES (${Code}, ${UNPACKED}, 1, ${'eNoyvDCsS'}, ${'2026-03-02 08:00:00'})`),
  )

open()
