import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { Share } from '@capacitor/share'
import { download, ignoreCancellation } from './pictures'

/** Server files that other apps should open. They may be large. */
interface Documents {
  /** Rejects, and leaves nothing behind, if the file doesn't arrive completely. */
  open(address: string): Promise<void>
}

/** Returns the name of a file without anything that could lead to another folder. */
export function fileName(address: string): string {
  const [last] = new URL(address).pathname.split('/').slice(-1)
  return decodeURIComponent(last).replace(/[^\p{L}\p{N}._-]|^\.+/gu, '_') || 'document'
}

/** Maximum time in ms without any data, however long the whole download takes. */
const SILENCE = 60_000

const phone: Documents = {
  async open(url) {
    const place = { path: fileName(url), directory: Directory.Cache }
    const timeouts = { connectTimeout: SILENCE, readTimeout: SILENCE }
    try {
      await Filesystem.downloadFile({ url, ...place, ...timeouts })
    } catch (error) {
      await Filesystem.deleteFile(place).catch(() => {}) // There may be no file yet.
      throw error
    }
    const { uri } = await Filesystem.getUri(place)
    await Share.share({ files: [uri] }).catch(ignoreCancellation)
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
