import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'

export type SqlValue = string | number | boolean | null | undefined

export interface Statement {
  sql: string
  /** For the place-holders `?`, in their order. */
  values?: SqlValue[]
}

/** SQLite databases by name. Calls run strictly in their order, also when nobody waits in between. */
export interface Databases {
  /** Makes `tables` when the database has no table yet, and tells whether it did. */
  open(name: string, tables?: Statement[]): Promise<boolean>
  close(name: string): Promise<void>
  select<Row>(name: string, statement: Statement): Promise<Row[]>
  /** In one transaction. */
  run(name: string, statements: Statement[]): Promise<void>
  /** With its journal. */
  remove(name: string): Promise<void>
  names(): Promise<string[]>
  /** The whole database as a file holds it. */
  read(name: string): Promise<Uint8Array<ArrayBuffer>>
}

/** An app that was killed right after creating the file left a database without tables. */
export async function makeFirstTables(databases: Databases, name: string, tables: Statement[]) {
  if (tables.length === 0) return false
  // Android puts a table of its own into every database.
  const sql = `SELECT count(*) AS Count FROM sqlite_master WHERE name <> 'android_metadata'`
  const [{ Count }] = await databases.select<{ Count: number }>(name, { sql })
  if (Count === 0) await databases.run(name, tables)
  return Count === 0
}

/** Where the files lie. */
interface Shelf {
  open(name: string): Database | Promise<Database>
  names(): string[]
  /** With its journal. */
  remove(name: string): void
}

function connect(database: Database) {
  // Preparing a statement takes longer than running most of them.
  const prepared = new Map<string, PreparedStatement>()

  function execute({ sql, values = [] }: Statement) {
    const statement = prepared.get(sql) ?? database.prepare(sql)
    prepared.set(sql, statement)
    try {
      if (values.length > 0) statement.bind(values)
      const rows: Record<string, unknown>[] = []
      let columns: string[] | undefined
      while (statement.step()) {
        columns ??= statement.getColumnNames()
        const row: Record<string, unknown> = {}
        for (const [i, value] of statement.get([]).entries()) row[columns[i]] = value
        rows.push(row)
      }
      return rows
    } finally {
      statement.reset(true)
    }
  }
  return { database, execute }
}

/** Databases run by SQLite compiled to WebAssembly. */
export function sqliteDatabases({ capi }: Sqlite3Static, shelf: Shelf): Databases {
  const connections = new Map<string, ReturnType<typeof connect>>()

  function connection(name: string) {
    const connection = connections.get(name)
    if (!connection) throw new Error(`database ${name} not opened`)
    return connection
  }

  const databases: Databases = {
    async open(name, tables = []) {
      if (!connections.has(name)) {
        const database = await shelf.open(name)
        // Exclusive, since the write-ahead log has no shared memory here.
        database.exec(
          'PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal; PRAGMA synchronous=full',
        )
        connections.set(name, connect(database))
      }
      return makeFirstTables(databases, name, tables)
    },
    async close(name) {
      connections.get(name)?.database.close()
      connections.delete(name)
    },
    async select<Row>(name: string, statement: Statement) {
      return connection(name).execute(statement) as Row[]
    },
    async run(name, statements) {
      const { database, execute } = connection(name)
      if (statements.length === 1) execute(statements[0])
      else database.transaction('IMMEDIATE', () => statements.forEach(execute))
    },
    async remove(name) {
      await databases.close(name)
      shelf.remove(name)
    },
    names: async () => shelf.names(),
    async read(name) {
      await databases.open(name)
      return capi.sqlite3_js_db_export(connection(name).database)
    },
  }
  return databases
}
