import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { inOrder, sqliteDatabases } from '../sqlite'

const sqlite3 = await sqlite3InitModule()
const files = new Map<string, string>()
let made = 0

/** Real databases in memory, for tests. They stay when closed, as files do. */
export const databases = inOrder(
  sqliteDatabases(sqlite3, {
    open(name) {
      const file = files.get(name) ?? `/${made++}.db`
      files.set(name, file)
      return new sqlite3.oo1.DB(file)
    },
    names: () => [...files.keys()],
    remove: (name) => files.delete(name),
  }),
)
