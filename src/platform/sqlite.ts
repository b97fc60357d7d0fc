import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm'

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

/** Each call starts when the one before it has ended. */
export function inOrder(databases: Databases): Databases {
  let last: Promise<unknown> = Promise.resolve()
  const ordered = Object.entries(databases).map(([name, method]) => [
    name,
    (...args: unknown[]) => {
      const result = last.then(() => method(...args))
      last = result.catch(() => {})
      return result
    },
  ])
  return Object.fromEntries(ordered)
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
export interface Shelf {
  open(name: string): Database
  names(): string[]
  /** With its journal. */
  remove(name: string): void
}

/** Databases run by SQLite compiled to WebAssembly. */
export function sqliteDatabases({ capi }: Sqlite3Static, shelf: Shelf): Databases {
  const opened = new Map<string, Database>()

  function connection(name: string) {
    const database = opened.get(name)
    if (!database) throw new Error(`database ${name} not opened`)
    return database
  }

  const databases: Databases = {
    async open(name, tables = []) {
      if (!opened.has(name)) {
        const database = shelf.open(name)
        // The files can't be shared, and without sharing the log needs no memory of its own.
        database.exec(
          'PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal; PRAGMA synchronous=full',
        )
        opened.set(name, database)
      }
      return makeFirstTables(databases, name, tables)
    },
    async close(name) {
      opened.get(name)?.close()
      opened.delete(name)
    },
    async select<Row>(name: string, { sql, values }: Statement) {
      return connection(name).selectObjects(sql, values) as Row[]
    },
    async run(name, statements) {
      const database = connection(name)
      const run = () => {
        for (const { sql, values } of statements) database.exec(sql, { bind: values })
      }
      if (statements.length === 1) run()
      else database.transaction('IMMEDIATE', run)
    },
    async remove(name) {
      await databases.close(name)
      shelf.remove(name)
    },
    names: async () => shelf.names(),
    async read(name) {
      await databases.open(name)
      return capi.sqlite3_js_db_export(connection(name))
    },
  }
  return databases
}
