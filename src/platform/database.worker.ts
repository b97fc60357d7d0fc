import sqlite3InitModule from '@sqlite.org/sqlite-wasm'
import { inOrder } from './inOrder'
import { type Databases, sqliteDatabases } from './sqlite'

const POOL = {
  name: 'app',
  // After a reload, the old page may still hold the files. Without these, a failed start deletes them.
  preserveOnInitFailure: true,
  forceReinitIfPreviouslyFailed: true,
}

let ownTurn: Promise<void> | undefined

/**
 * Waits until no other tab uses the files, which serve only one at a time. Rejects after 5 s. Once it is this
 * tab's turn, it stays so, even if the files can't be opened at first.
 */
function turn() {
  ownTurn ??= new Promise<void>((resolve, reject) => {
    navigator.locks
      .request('app-db', { signal: AbortSignal.timeout(5000) }, () => {
        resolve()
        return new Promise(() => {})
      })
      .catch((error) => {
        ownTurn = undefined
        reject(error)
      })
  })
  return ownTurn
}

async function start() {
  await turn()
  const sqlite3 = await sqlite3InitModule()
  const pool = await openPool(sqlite3)
  return inOrder(
    sqliteDatabases(sqlite3, {
      async open(name) {
        // An open database has two journals in addition to its file.
        await pool.reserveMinimumCapacity(Number(pool.getFileCount()) + 3)
        return new pool.OpfsSAHPoolDb(`/${name}`)
      },
      names: () =>
        pool
          .getFileNames()
          .filter((file) => !/-(wal|journal)$/.test(file))
          .map((file) => file.slice(1)),
      remove: (name) => {
        for (const journal of ['', '-wal', '-journal']) pool.unlink(`/${name}${journal}`)
      },
    }),
  )
}

async function openPool(sqlite3: Awaited<ReturnType<typeof sqlite3InitModule>>) {
  for (let tries = 0; ; tries++) {
    try {
      return await sqlite3.installOpfsSAHPoolVfs(POOL)
    } catch (error) {
      if (tries > 80) throw error
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
  }
}

let databases: Promise<Databases> | undefined

/** Starts SQLite, or tries again after a failure. */
function started() {
  databases ??= start().catch((error) => {
    databases = undefined
    throw error
  })
  return databases
}

addEventListener(
  'message',
  ({ data: [method, args] }: MessageEvent<[keyof Databases, unknown[]]>) => {
    started()
      .then((databases) => (databases[method] as (...args: unknown[]) => Promise<unknown>)(...args))
      .then(
        (result) => postMessage([result]),
        (error) => postMessage([undefined, String(error?.message ?? error)]),
      )
  },
)
