import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { Share } from '@capacitor/share'
import { Media } from '@capacitor-community/media'
import { base64 } from './base64'

/** Exports a picture, given by its web or data URL. */
interface Pictures {
  /** Saves the picture to the phone's album. */
  save(address: string): Promise<void>
  /** Shares the picture with an app or person chosen through the system. */
  share(address: string): Promise<void>
  /** Does both at once, for a picture created by the app. Browsers only download it. */
  saveAndShare(address: string): Promise<void>
}

async function load(address: string): Promise<File> {
  const response = await fetch(address)
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const picture = await response.blob()
  const [kind, format] = picture.type.split(/[/;+]/)
  if (kind !== 'image') throw new Error(`No picture but ${picture.type}`)
  return new File([picture], `picture.${format}`, { type: picture.type })
}

const phone: Pictures = {
  async save(address) {
    const picture = await load(address)
    const path = `data:${picture.type};base64,${await base64(picture)}`
    await Media.savePhoto({ path, albumIdentifier: await album() })
  },
  async share(address) {
    const picture = await load(address)
    const { uri } = await Filesystem.writeFile({
      path: picture.name,
      data: await base64(picture),
      directory: Directory.Cache,
    })
    await Share.share({ files: [uri], dialogTitle: '分享给好友' }).catch(ignoreCancellation)
  },
  saveAndShare(address) {
    phone.share(address).catch(console.warn)
    return phone.save(address)
  },
}

const browser: Pictures = {
  async save(address) {
    download(await load(address))
  },
  async share(address) {
    const picture = await load(address)
    const files = [picture]
    if (navigator.canShare?.({ files })) await navigator.share({ files }).catch(ignoreCancellation)
    else download(picture)
  },
  saveAndShare: (address) => browser.save(address),
}

export const pictures = Capacitor.isNativePlatform() ? phone : browser

export function download(picture: File) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(picture)
  link.download = picture.name
  link.click()
  setTimeout(URL.revokeObjectURL, 60_000, link.href)
}

/** Returns the app's own album, which Android requires. iOS has a common one. */
async function album() {
  if (Capacitor.getPlatform() === 'ios') return undefined
  const name = 'Corvane'
  const { path } = await Media.getAlbumsPath()
  await Media.createAlbum({ name }).catch(() => {}) // Rejects if it already exists.
  return `${path}/${name}`
}

/** Ignores cancellation by the user, and throws all other errors. */
export function ignoreCancellation(error: Error) {
  if (error.name !== 'AbortError' && !/cancel/i.test(error.message)) throw error
}
