import { Capacitor } from '@capacitor/core'
import { CapacitorUpdater } from '@capgo/capacitor-updater'

/** The app's screens and logic, which a package replaces without a new installation of the app. */
interface Resources {
  /** Takes a package in, and gives what restarts the app in it, never to come back. */
  add(address: string, archive: Uint8Array<ArrayBuffer>): Promise<() => Promise<unknown>>
  /** To be told at every start: a package that does not say so gives way to the one before. */
  started(): void
}

const phone: Resources = {
  async add(url, archive) {
    const hash = new Uint8Array(await crypto.subtle.digest('SHA-256', archive))
    const checksum = Array.from(hash, (byte) => byte.toString(16).padStart(2, '0')).join('')
    // The plugin fetches the package itself, and takes none but the one that was given here.
    const { id } = await CapacitorUpdater.download({ url, version: checksum, checksum })
    return () => CapacitorUpdater.set({ id })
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
    return () => new Promise(() => location.reload())
  },
  started: () => navigator.serviceWorker?.controller?.postMessage('started'),
}

export const resources = Capacitor.isNativePlatform() ? phone : browser
