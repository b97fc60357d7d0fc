import { unzipSync } from 'fflate'
import { files } from '@/platform/files'
import { resources } from '@/platform/resources'
import { storage } from '@/platform/storage'
import { settings } from '@/settings'
import { action } from './action'
import { backUpPrivateDocuments } from './diagnostics'
import { FileLogger } from './FileLogger'
import { withinMinute } from './http'

/** The last announced version that was refused, or that the app restarted in. */
export const TRIED_VERSION = 'TriedWgtVersion'

/**
 * Puts the package of an address in the place of the app's screens and logic, and restarts the app.
 * Gives what failed when the app stays as it is. `version` is the one that the server has announced.
 */
export const installPackage = action(
  '资源更新中,请稍后...',
  async (address: string, version?: string): Promise<'backup' | 'package' | undefined> => {
    let backup: File
    try {
      backup = await backUpPrivateDocuments()
    } catch (error) {
      FileLogger.error('【更新组件】', '缓存数据备份失败', error)
      return 'backup'
    }
    try {
      const archive = await withinMinute(download(address))
      const restart =
        (await isSigned(archive)) && staysInside(archive)
          ? await withinMinute(resources.add(address, archive))
          : refuse
      if (version) storage.set(TRIED_VERSION, version)
      await restart()
    } catch (error) {
      FileLogger.error('【更新组件】', '资源更新失败', error)
      // Else every check on a bad connection would leave one behind.
      await files.remove(`_downloads/${backup.name}`)
      return 'package'
    }
  },
)

async function download(address: string) {
  const response = await fetch(address)
  if (response.status !== 200) throw new Error(`HTTP ${response.status}`)
  return new Uint8Array(await response.arrayBuffer())
}

const SIGNATURE_LENGTH = 64

/** The signature of the update server ends the file; scripts/signing.mjs puts it there. */
async function isSigned(archive: Uint8Array<ArrayBuffer>) {
  if (!settings.updateKey) return false
  const key = await crypto.subtle.importKey(
    'spki',
    Uint8Array.from(atob(settings.updateKey), (character) => character.charCodeAt(0)),
    { name: 'ECDSA', namedCurve: 'P-256' },
    false,
    ['verify'],
  )
  return crypto.subtle.verify(
    { name: 'ECDSA', hash: 'SHA-256' },
    key,
    archive.subarray(-SIGNATURE_LENGTH),
    archive.subarray(0, -SIGNATURE_LENGTH),
  )
}

/** A path that leads out of the package could replace any other file of the app. */
function staysInside(archive: Uint8Array) {
  const paths: string[] = []
  unzipSync(archive, {
    filter({ name }) {
      paths.push(name)
      return false
    },
  })
  return !paths.some((path) => /^[\\/]|(^|[\\/])\.\.([\\/]|$)/.test(path))
}

const refuse = () => Promise.reject(new Error('Unsigned, or with paths that lead out of it'))
