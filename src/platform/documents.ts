import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { Share } from '@capacitor/share'
import { cancelled, download } from './pictures'

/** Files of a server that other apps are to open. They may be large. */
interface Documents {
  /** Fails, and leaves nothing behind, when the file doesn't come whole. */
  open(address: string): Promise<void>
}

/** The file's own name without anything that could lead elsewhere. */
export function fileName(address: string): string {
  const [last] = new URL(address).pathname.split('/').slice(-1)
  return decodeURIComponent(last).replace(/[^\p{L}\p{N}._-]|^\.+/gu, '_') || 'document'
}

/** Milliseconds without a single byte, however long all of it takes. */
const SILENCE = 60_000

const phone: Documents = {
  async open(url) {
    const place = { path: fileName(url), directory: Directory.Cache }
    const timeouts = { connectTimeout: SILENCE, readTimeout: SILENCE }
    try {
      await Filesystem.downloadFile({ url, ...place, ...timeouts })
    } catch (error) {
      await Filesystem.deleteFile(place).catch(() => {}) // Nothing had come yet.
      throw error
    }
    const { uri } = await Filesystem.getUri(place)
    await Share.share({ files: [uri] }).catch(cancelled)
  },
}

const browser: Documents = {
  async open(address) {
    const response = await fetch(address)
    if (!response.ok) throw new Error(`HTTP ${response.status}`)
    download(new File([await response.blob()], fileName(address)))
  },
}

export const documents = Capacitor.isNativePlatform() ? phone : browser
