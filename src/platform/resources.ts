import { Capacitor } from '@capacitor/core'
import { CapacitorUpdater } from '@capgo/capacitor-updater'
import { storage } from './storage'

/** The last announced version that was refused, or that waits for the next start. */
export const TRIED_VERSION = 'TriedWgtVersion'

/** The app's screens and logic, which a package replaces without a new installation of the app. */
interface Resources {
  /** Takes a package in. The next start of the app runs it. */
  add(address: string, archive: Uint8Array<ArrayBuffer>): Promise<void>
  /** Starts anew in the package that waits for it. Comes back when there is none, or when it fails. */
  restart(): Promise<void>
  /** To be told at every start: a package that does not say so gives way to the one before. */
  started(): void
}

/** By its name in the plugin. */
const WAITING = 'WaitingPackage'
/** A phone that has not gone to the new package by then, in ms, never will. */
const TIME_TO_GO = 10_000

const phone: Resources = {
  async add(url, archive) {
    const hash = new Uint8Array(await crypto.subtle.digest('SHA-256', archive))
    const checksum = Array.from(hash, (byte) => byte.toString(16).padStart(2, '0')).join('')
    // The plugin fetches the package itself, and takes none but the one that was given here.
    const { id } = await CapacitorUpdater.download({ url, version: checksum, checksum })
    const replaced = storage.get<string>(WAITING)
    storage.set(WAITING, id)
    if (replaced) await CapacitorUpdater.delete({ id: replaced }).catch(console.warn)
  },
  async restart() {
    const id = storage.get<string>(WAITING)
    if (!id) return
    storage.remove(WAITING)
    const stay = new Promise<void>((resolve) => setTimeout(resolve, TIME_TO_GO))
    try {
      await Promise.race([stay, CapacitorUpdater.set({ id }).then(() => stay)])
    } catch (error) {
      console.warn(error)
      // A new whole app has swept it away, and may want it again.
      storage.remove(TRIED_VERSION)
    }
  },
  started: () => void CapacitorUpdater.notifyAppReady(),
}

/** The files that a browser takes only with their type. */
const types: Record<string, string> = {
  html: 'text/html',
  js: 'text/javascript',
  css: 'text/css',
  svg: 'image/svg+xml',
  wasm: 'application/wasm',
}

let isWaiting = false
let hasStarted = false

// A worker in front of the server gives out the newest package; see public/packageWorker.js.
const browser: Resources = {
  async add(_, archive) {
    const { unzipSync } = await import('fflate')
    const { 'index.html': page, ...others } = unzipSync(archive)
    const cache = await caches.open(new Date().toISOString())
    const put = (path: string, content: Uint8Array) => {
      const type = types[path.slice(path.lastIndexOf('.') + 1)]
      return cache.put(`/${path}`, new Response(new Blob([content as BlobPart], { type })))
    }
    await Promise.all(Object.entries(others).map(([path, content]) => put(path, content)))
    await navigator.serviceWorker.register('/packageWorker.js')
    await navigator.serviceWorker.ready
    // The worker takes a package without it for unfinished.
    await put('index.html', page)
    isWaiting = true
  },
  restart: () => (isWaiting ? new Promise(() => location.reload()) : Promise.resolve()),
  started() {
    // Of a package that has come since, it would not be true.
    if (!hasStarted) navigator.serviceWorker?.controller?.postMessage('started')
    hasStarted = true
  },
}

export const resources = Capacitor.isNativePlatform() ? phone : browser
