import { Capacitor } from '@capacitor/core'
import { CapacitorSQLite } from '@capacitor-community/sqlite'
import { inOrder } from './inOrder'
import { nativeDatabases } from './nativeSqlite'
import type { Databases } from './sqlite'

export type { SqlValue, Statement } from './sqlite'

/** Runs SQLite in a worker, which answers calls in order. */
function browser(): Databases {
  const waiting: { resolve(result: unknown): void; reject(failure: Error): void }[] = []
  let worker: Worker | undefined

  function start() {
    const started = new Worker(new URL('./database.worker.ts', import.meta.url), { type: 'module' })
    started.onmessage = ({ data: [result, failure] }) => {
      const call = waiting.shift()
      if (failure === undefined) call?.resolve(result)
      else call?.reject(new Error(failure))
    }
    started.onerror = ({ message }) => {
      // Its script may have failed to load. The next call tries again.
      started.terminate()
      worker = undefined
      for (const call of waiting.splice(0)) call.reject(new Error(message))
    }
    // Otherwise, a browser that is short of space may delete unsubmitted scans. Firefox would ask the user.
    if (!navigator.userAgent.includes('Firefox')) navigator.storage?.persist()
    return started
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

const phone = () => nativeDatabases(CapacitorSQLite, Capacitor.getPlatform() === 'ios')

export const databases = Capacitor.isNativePlatform() ? inOrder(phone()) : browser()
