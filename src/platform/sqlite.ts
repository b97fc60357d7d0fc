import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'

export type SqlValue = string | number | boolean | null | undefined

export interface Statement {
  sql: string
  /** Values for the placeholders `?`, in order. */
  values?: SqlValue[]
}

/** SQLite databases by name. Calls run strictly in order, even if they aren't awaited. */
export interface Databases {
  /** Also creates `tables` if the database has none yet, and returns whether it did. */
  open(name: string, tables?: Statement[]): Promise<boolean>
  close(name: string): Promise<void>
  select<Row>(name: string, statement: Statement): Promise<Row[]>
  /** Runs all statements in one transaction. */
  run(name: string, statements: Statement[]): Promise<void>
  /** Also removes the journal. */
  remove(name: string): Promise<void>
  names(): Promise<string[]>
  /** Returns the whole database as a file. */
  read(name: string): Promise<Uint8Array<ArrayBuffer>>
}

/** Creates the tables if there are none: the app may have been killed right after creating the file. */
export async function makeFirstTables(databases: Databases, name: string, tables: Statement[]) {
  if (tables.length === 0) return false
  // Android adds a table of its own to every database.
  const sql = `SELECT count(*) AS Count FROM sqlite_master WHERE name <> 'android_metadata'`
  const [{ Count }] = await databases.select<{ Count: number }>(name, { sql })
  if (Count === 0) await databases.run(name, tables)
  return Count === 0
}

/** Where the files are stored. */
interface Shelf {
  open(name: string): Database | Promise<Database>
  names(): string[]
  /** Also removes the journal. */
  remove(name: string): void
}

/** Tasks have their own tables, so keeping all statements would take more memory with each task. */
const MOST_PREPARED = 100

function connect(database: Database) {
  // Keep the latest statements, as preparing takes longer than running most of them.
  const prepared = new Map<string, PreparedStatement>()

  function execute({ sql, values = [] }: Statement) {
    const statement = prepared.get(sql) ?? database.prepare(sql)
    prepared.delete(sql)
    prepared.set(sql, statement)
    if (prepared.size > MOST_PREPARED) {
      const [[text, longestUnused]] = prepared
      prepared.delete(text)
      longestUnused.finalize()
    }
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

/** Databases that run on SQLite compiled to WebAssembly. */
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
        try {
          // Exclusive, as there is no shared memory for the write-ahead log.
          database.exec(
            'PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal; PRAGMA synchronous=full',
          )
        } catch (error) {
          // Otherwise, its lock would keep the next attempt out.
          database.close()
          throw error
        }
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
