import { Capacitor } from '@capacitor/core'
import { CapacitorUpdater } from '@capgo/capacitor-updater'

/** The app's screens and logic, which a package replaces without a new installation of the app. */
interface Resources {
  /** Takes a package in, and gives the name by which it starts. */
  add(address: string, archive: Uint8Array<ArrayBuffer>, checksum: string): Promise<string>
  /** Starts the app anew in a package. Comes back when that leads nowhere, fails when the package is gone. */
  start(id: string): Promise<void>
  remove(id: string): Promise<unknown>
  /** To be told at every start: a package that does not say so gives way to the one before. */
  started(): void
}

/** A phone that has not gone to the new package by then, in ms, never will. */
const TIME_TO_GO = 10_000

const phone: Resources = {
  async add(url, _, checksum) {
    // The plugin fetches the package itself, and takes none but the one that was given here.
    const { id } = await CapacitorUpdater.download({ url, version: checksum, checksum })
    return id
  },
  async start(id) {
    const stay = new Promise<void>((resolve) => setTimeout(resolve, TIME_TO_GO))
    await Promise.race([stay, CapacitorUpdater.set({ id }).then(() => stay)])
  },
  remove: (id) => CapacitorUpdater.delete({ id }),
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

const PAGE = '/index.html'
/** Where the first page of a package lies until it starts. */
const WAITING_PAGE = '/waiting.html'
let hasStarted = false

// A worker in front of the server gives out the newest package that has its first page; see
// public/packageWorker.js.
const browser: Resources = {
  async add(_, archive) {
    const { unzipSync } = await import('fflate')
    const id = new Date().toISOString()
    const cache = await caches.open(id)
    const put = ([path, content]: [string, Uint8Array]) => {
      const type = types[path.slice(path.lastIndexOf('.') + 1)]
      const place = `/${path}` === PAGE ? WAITING_PAGE : `/${path}`
      return cache.put(place, new Response(new Blob([content as BlobPart], { type })))
    }
    await Promise.all(Object.entries(unzipSync(archive)).map(put))
    await navigator.serviceWorker.register('/packageWorker.js')
    await navigator.serviceWorker.ready
    return id
  },
  async start(id) {
    const cache = await caches.open(id)
    const page = await cache.match(WAITING_PAGE)
    if (!page) throw new Error('The browser has cleared the package away')
    await cache.put(PAGE, page)
    await new Promise(() => location.reload())
  },
  remove: (id) => caches.delete(id),
  started() {
    // Of a package that has come since, it would not be true.
    if (!hasStarted) navigator.serviceWorker?.controller?.postMessage('started')
    hasStarted = true
  },
}

export const resources = Capacitor.isNativePlatform() ? phone : browser
