// A scanning screen of the app. The address says after "#" which, and how many codes its task holds.
import type { AccountInfo } from '@/records/account'
import { address, deliverScan, handOver } from '@/screen'
import { start } from '@/start'
import { SetAccountInfo } from '@/store'
import { SqlHelper, sql, table } from '@/utils/SqlHelper'
import { UNPACKED } from '@/utils/taskTables'
import { kinds, params } from './tasks'

declare global {
  interface Window {
    /** Milliseconds that each of so many codes takes, until it is stored and told. */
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
    // No person scans before the last code is drawn.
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
