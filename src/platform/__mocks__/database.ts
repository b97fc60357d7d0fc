import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { inOrder } from '../inOrder'
import { nativeDatabases } from '../nativeSqlite'
import { sqliteDatabases } from '../sqlite'
import { sqlitePlugin } from './sqlitePlugin'

const sqlite3 = await sqlite3InitModule()

/** Real databases in memory, for tests. They survive closing, like files. */
function browser() {
  const files = new Map<string, string>()
  let made = 0
  return sqliteDatabases(sqlite3, {
    open(name) {
      const file = files.get(name) ?? `/${made++}.db`
      files.set(name, file)
      return new sqlite3.oo1.DB(file)
    },
    names: () => [...files.keys()],
    remove: (name) => files.delete(name),
  })
}

function phone(isIos: boolean) {
  return nativeDatabases(sqlitePlugin(sqlite3, isIos), isIos)
}

/** Tests run as in a browser, on Android or on iOS. */
const { PLATFORM } = process.env
export const databases = inOrder(PLATFORM ? phone(PLATFORM === 'ios') : browser())
