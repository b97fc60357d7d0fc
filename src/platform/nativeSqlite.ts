import { Capacitor } from '@capacitor/core'
import { Filesystem } from '@capacitor/filesystem'
import { type CapacitorSQLitePlugin, SQLiteDBConnection } from '@capacitor-community/sqlite'
import { type Databases, makeFirstTables, type SqlValue, type Statement } from './sqlite'

/** The parts of the plugin that are used. */
export type NativeSqlite = Pick<
  CapacitorSQLitePlugin,
  | 'createConnection'
  | 'isDBOpen'
  | 'open'
  | 'close'
  | 'query'
  | 'executeSet'
  | 'deleteDatabase'
  | 'getDatabaseList'
  | 'getUrl'
>

/**
 * iOS binds every number as floating-point, which a text column would store as "5.0". Integers are therefore
 * written into the statement.
 */
function bindFractionsOnly({ sql, values = [] }: Statement) {
  const left: SqlValue[] = []
  let next = 0
  const write = (part: string) => {
    if (part !== '?') return part
    const value = values[next++]
    if (typeof value === 'boolean' || Number.isInteger(value)) return `(${Number(value)})`
    left.push(value)
    return part
  }
  return { sql: sql.replace(/'[^']*'|"[^"]*"|\?/g, write), values: left }
}

/** Databases that run on the phone's own SQLite. */
export function nativeDatabases(plugin: NativeSqlite, isIos: boolean): Databases {
  const connection = (name: string) => new SQLiteDBConnection(name, false, plugin)
  const prepared = (statement: Statement) => (isIos ? bindFractionsOnly(statement) : statement)

  async function isOpen(name: string) {
    // This rejects if there is no connection.
    const { result } = await connection(name)
      .isDBOpen()
      .catch(() => ({ result: false }))
    return result
  }

  const databases: Databases = {
    async open(name, tables = []) {
      // The connection survives a restart of the app's screens.
      if (!(await isOpen(name))) {
        const database = connection(name)
        await plugin.createConnection({ database: name }).catch(() => {})
        await database.open()
        await database.query('PRAGMA journal_mode=wal')
        await database.query('PRAGMA synchronous=full')
      }
      return makeFirstTables(databases, name, tables)
    },
    async close(name) {
      if (await isOpen(name)) await connection(name).close()
    },
    async select<Row>(name: string, statement: Statement) {
      const { sql, values } = prepared(statement)
      return ((await connection(name).query(sql, values)).values ?? []) as Row[]
    },
    async run(name, statements) {
      if (statements.length === 0) return
      await connection(name).executeSet(
        statements.map(prepared).map(({ sql, values = [] }) => ({ statement: sql, values })),
      )
    },
    async remove(name) {
      const database = connection(name)
      try {
        await databases.open(name)
        await database.delete()
      } catch {
        // The plugin can't delete a damaged database, as it can't open it.
        const { url = '' } = await database.getUrl()
        await Filesystem.deleteFile({ path: url })
      }
    },
    async names() {
      // On Android, this rejects if there are no databases.
      const { values } = await plugin.getDatabaseList().catch(() => ({ values: [] }))
      return (values ?? []).map((file: string) => file.replace(/SQLite\.db$/, ''))
    },
    async read(name) {
      const database = connection(name)
      try {
        await databases.open(name)
        await database.query('PRAGMA wal_checkpoint(truncate)')
      } catch (error) {
        // Return a damaged database as it is: support needs it most of all.
        console.warn(error)
      }
      const { url = '' } = await database.getUrl()
      const file = await fetch(Capacitor.convertFileSrc(url))
      return new Uint8Array(await file.arrayBuffer())
    },
  }
  return databases
}
