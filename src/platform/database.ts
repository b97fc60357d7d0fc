import { Capacitor } from '@capacitor/core'
import { CapacitorSQLite, SQLiteDBConnection } from '@capacitor-community/sqlite'
import { type Databases, inOrder, makeFirstTables, type SqlValue, type Statement } from './sqlite'

export type { SqlValue, Statement } from './sqlite'

/** SQLite runs in a worker, which answers the calls in their order. */
function browser(): Databases {
  const waiting: { resolve(result: unknown): void; reject(failure: Error): void }[] = []
  let worker: Worker | undefined

  function start() {
    const worker = new Worker(new URL('./database.worker.ts', import.meta.url), { type: 'module' })
    worker.onmessage = ({ data: [result, failure] }) => {
      const call = waiting.shift()
      if (failure === undefined) call?.resolve(result)
      else call?.reject(new Error(failure))
    }
    worker.onerror = ({ message }) => {
      for (const call of waiting.splice(0)) call.reject(new Error(message))
    }
    return worker
  }

  const call =
    (method: keyof Databases) =>
    <Result>(...args: unknown[]) =>
      new Promise<Result>((resolve, reject) => {
        worker ??= start()
        worker.postMessage([method, args])
        waiting.push({ resolve: resolve as (result: unknown) => void, reject })
      })

  return {
    open: call('open'),
    close: call('close'),
    select: call('select'),
    run: call('run'),
    remove: call('remove'),
    names: call('names'),
    read: call('read'),
  }
}

/** iOS stores every number as a fraction, which a text column would keep as "5.0". */
const bindable = (values: SqlValue[] = []) =>
  Capacitor.getPlatform() === 'ios'
    ? values.map((value) => (Number.isInteger(value) ? String(value) : value))
    : values

const connection = (name: string) => new SQLiteDBConnection(name, false, CapacitorSQLite)

const phone: Databases = {
  async open(name, tables = []) {
    const database = connection(name)
    // The connection outlives a reload of the app's screens, and a second one is refused.
    await CapacitorSQLite.createConnection({ database: name }).catch(() => {})
    if (!(await database.isDBOpen()).result) {
      await database.open()
      await database.query('PRAGMA journal_mode=wal')
      await database.query('PRAGMA synchronous=full')
    }
    return makeFirstTables(phone, name, tables)
  },
  close: (name) => connection(name).close(),
  async select<Row>(name: string, { sql, values }: Statement) {
    return ((await connection(name).query(sql, bindable(values))).values ?? []) as Row[]
  },
  async run(name, statements) {
    await connection(name).executeSet(
      statements.map(({ sql, values }) => ({ statement: sql, values: bindable(values) })),
    )
  },
  async remove(name) {
    await phone.open(name)
    await connection(name).delete()
  },
  async names() {
    // Having none counts as a failure there.
    const { values } = await CapacitorSQLite.getDatabaseList().catch(() => ({ values: [] }))
    return (values ?? []).map((file: string) => file.replace(/SQLite\.db$/, ''))
  },
  async read(name) {
    await phone.open(name)
    const database = connection(name)
    await database.query('PRAGMA wal_checkpoint(truncate)')
    const { url = '' } = await database.getUrl()
    const file = await fetch(Capacitor.convertFileSrc(url))
    return new Uint8Array(await file.arrayBuffer())
  },
}

export const databases = Capacitor.isNativePlatform() ? inOrder(phone) : browser()
