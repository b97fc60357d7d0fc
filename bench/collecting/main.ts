// A scanning screen of the app. The address contains its kind and the number of codes in its task after "#".
import type { AccountInfo } from '@/records/account'
import { address, deliverScan, handOver } from '@/screen'
import { start } from '@/start'
import { SetAccountInfo } from '@/store'
import { SqlHelper, sql, table } from '../../src/utils/device/SqlHelper'
import { UNPACKED } from '../../src/utils/device/taskTables'
import { kinds, params } from './tasks'

declare global {
  interface Window {
    /** Returns the milliseconds that each of `count` codes takes to be stored and announced. */
    timeScans(count: number): Promise<number[]>
    timeBareInserts(count: number): Promise<number[]>
  }
}

const BARE_TABLE = 'Bare'

async function open() {
  const [kind, codes] = location.hash.slice(1).split('/')
  const { store, path, view } = kinds[kind as keyof typeof kinds]
  SetAccountInfo({ StoreStaffID: 1 } as AccountInfo)
  SqlHelper.Init('bench')
  handOver('task', await store(Number(codes)))
  await SqlHelper.CreateTableByTpl('CodeTable', BARE_TABLE)
  const pages = { [path]: {} }
  await start({ pages, tabs: [], defaultTitle: '', views: () => view }, address(path, params))
}

let serial = 0

async function time(count: number, take: (code: string) => Promise<unknown>) {
  const times: number[] = []
  while (times.length < count) {
    const code = `N${String(++serial).padStart(15, '0')}`
    const begin = performance.now()
    await take(code)
    times.push(performance.now() - begin)
    // Wait until the code is rendered, as a person would.
    await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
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
