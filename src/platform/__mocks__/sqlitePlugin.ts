import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { NativeSqlite } from '../nativeSqlite'

let made = 0

/** Simulates the native side of the SQLite plugin, as in its sources for Android and iOS. */
export function sqlitePlugin({ capi, oo1 }: Sqlite3Static, isIos: boolean): NativeSqlite {
  const files = new Map<string, string>()
  const connections = new Map<string, { database?: Database }>()

  function connected(name = '') {
    const connection = connections.get(name)
    if (!connection) throw new Error(`No available connection for database ${name}`)
    return connection
  }

  function opened(name = '') {
    const { database } = connected(name)
    if (!database) throw new Error(`database ${name} not opened`)
    return database
  }

  function bind(statement: PreparedStatement, values: unknown[]) {
    for (const [i, sent] of values.entries()) {
      const value = (typeof sent === 'boolean' ? Number(sent) : sent) as string | number | null
      if (isIos && typeof value === 'number') capi.sqlite3_bind_double(statement, i + 1, value)
      else statement.bind(i + 1, value)
    }
  }

  function execute<Result>(
    database: Database,
    sql: string,
    values: unknown[],
    read: (statement: PreparedStatement) => Result,
  ) {
    const statement = database.prepare(sql)
    try {
      bind(statement, values)
      return read(statement)
    } finally {
      statement.finalize()
    }
  }

  function readRows(statement: PreparedStatement) {
    const rows: Record<string, unknown>[] = []
    while (statement.step()) {
      const columns = statement.getColumnNames()
      const cells = columns.map((column, i) => [column, statement.get(i)])
      if (isIos && rows.length === 0) rows.push({ ios_columns: columns })
      // On iOS, a row is a dictionary without an order.
      rows.push(Object.fromEntries(isIos ? cells.reverse() : cells))
    }
    return rows
  }

  return {
    async createConnection({ database: name = '' }) {
      if (connections.has(name)) throw new Error(`Connection ${name} already exists`)
      connections.set(name, {})
    },
    async isDBOpen({ database: name }) {
      return { result: !!connected(name).database }
    },
    async open({ database: name = '' }) {
      const connection = connected(name)
      const file = files.get(name) ?? `/native${made++}.db`
      files.set(name, file)
      connection.database = new oo1.DB(file)
      connection.database.exec('PRAGMA foreign_keys=on')
      if (!isIos)
        connection.database.exec('CREATE TABLE IF NOT EXISTS android_metadata (locale TEXT)')
    },
    async close({ database: name }) {
      const connection = connected(name)
      if (!connection.database && !isIos) throw new Error(`database ${name} not opened`)
      connection.database?.close()
      connection.database = undefined
    },
    async query(options) {
      const { database: name, statement = '', values = [] } = asSent(options)
      return { values: execute(opened(name), statement, values, readRows) }
    },
    async executeSet(options) {
      const { database: name, set = [], transaction = true } = asSent(options)
      if (set.length === 0) throw new Error('Must provide a non-empty set of SQL statements')
      const database = opened(name)
      if (transaction) database.exec('BEGIN')
      try {
        for (const { statement = '', values = [] } of set)
          execute(database, statement, values, (statement) => {
            if (statement.step()) throw new Error('A statement of a set gives no rows')
          })
        if (transaction) database.exec('COMMIT')
      } catch (error) {
        if (transaction) database.exec('ROLLBACK')
        throw error
      }
      return { changes: { changes: database.changes(), values: [] } }
    },
    async deleteDatabase({ database: name = '' }) {
      const connection = connected(name)
      connection.database?.close()
      connection.database = undefined
      files.delete(name)
    },
    async getDatabaseList() {
      if (files.size === 0 && !isIos) throw new Error('No databases available')
      return { values: [...files.keys()].map((name) => `${name}SQLite.db`) }
    },
    async getUrl({ database: name = '' }) {
      connected(name)
      return { url: `file://${files.get(name)}` }
    },
  }
}

/** Calls reach the native side as JSON. */
const asSent = <Options>(options: Options): Options => JSON.parse(JSON.stringify(options))
