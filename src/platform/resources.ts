import { Capacitor } from '@capacitor/core'
import { CapacitorUpdater } from '@capgo/capacitor-updater'

/** The app's screens and logic, which a package replaces without reinstalling the app. */
interface Resources {
  /** Adds a package and returns the id to start it by. */
  add(address: string, archive: Uint8Array<ArrayBuffer>, checksum: string): Promise<string>
  /** Restarts the app in a package. Resolves if that had no effect, and rejects if the package is gone. */
  start(id: string): Promise<void>
  remove(id: string): Promise<unknown>
  /** Must be called at every start, or the package is replaced by the previous one. */
  started(): void
}

/** In ms. A phone that hasn't switched to the new package by then never will. */
const TIME_TO_GO = 10_000

const phone: Resources = {
  async add(url, _, checksum) {
    // The plugin downloads the package itself, and only accepts the one that was passed here.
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

/** Types of the files that browsers don't accept without one. */
const types: Record<string, string> = {
  html: 'text/html',
  js: 'text/javascript',
  css: 'text/css',
  svg: 'image/svg+xml',
  wasm: 'application/wasm',
}

const PAGE = '/index.html'
/** Where the first page of a package is stored until it starts. */
const WAITING_PAGE = '/waiting.html'
let hasStarted = false

// A service worker serves the newest package that has its first page; see public/packageWorker.js.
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
    // Only once, as it wouldn't be true of a package added since.
    if (!hasStarted) navigator.serviceWorker?.controller?.postMessage('started')
    hasStarted = true
  },
}

export const resources = Capacitor.isNativePlatform() ? phone : browser
