import { unzipSync } from 'fflate'
import { watch } from 'vue'
import { resources } from '@/platform/resources'
import { frontPage, isMasked, isTab, toast, waitFor } from '@/screen'
import { settings } from '@/settings'
import { FileLogger } from '@/utils/device/FileLogger'
import { backUpPrivateDocuments } from '@/utils/files/diagnostics'
import { withinMinute } from '@/utils/servers/http'
import {
  isPackageWaiting,
  type PackageFile,
  rememberTried,
  startWaitingPackage,
  storeWaitingPackage,
  triedFile,
} from './waitingPackage'

/** The step that failed. The app stays as it is. */
type Failure = 'backup' | 'package'

/** Thrown for a file that would be refused again, however often it is downloaded. */
class Refusal extends Error {
  constructor(
    reason: string,
    readonly file: PackageFile,
  ) {
    super(reason)
  }
}

/** In bytes: ten times the size of the app's resources. */
const LARGEST = 20_000_000

let preparing: { address: string; end: Promise<Failure | undefined> } | undefined

/**
 * Downloads a package in the background, for the next start of the app. `version` is what the server has
 * announced. Unless the user asked, a file that was refused before isn't even downloaded.
 */
export function preparePackage(address: string, version?: string, isAsked = false) {
  if (version && isPackageWaiting(version)) return Promise.resolve(undefined)
  // Anyone asking for the same package meanwhile waits for the same result.
  if (preparing?.address === address) return preparing.end
  const end = prepare(address, version, isAsked).finally(() => {
    if (preparing?.end === end) preparing = undefined
  })
  preparing = { address, end }
  return end
}

async function prepare(
  address: string,
  version: string | undefined,
  isAsked: boolean,
): Promise<Failure | undefined> {
  let failure: Failure = 'package'
  try {
    const { archive, file } = await fetchPackage(address, version, isAsked)
    // A scan would have to wait for the backup. A user who waits for the package doesn't scan.
    await awaitTab(isMasked)
    failure = 'backup'
    await backUpPrivateDocuments()
    failure = 'package'
    await storeWaitingPackage(await resources.add(address, archive, file.checksum), version)
    rememberTried(file)
  } catch (error) {
    if (error instanceof Refusal) rememberTried(error.file)
    const message = failure === 'backup' ? '缓存数据备份失败' : '资源更新失败'
    FileLogger.error('【更新组件】', message, error)
    return failure
  }
}

/**
 * Restarts the app in the package at once. Returns what failed. If the user doesn't wait, the package is used
 * at the next start.
 */
export async function installPackage(
  address: string,
  version?: string,
): Promise<Failure | undefined> {
  const end = preparePackage(address, version, true)
  if (!(await waitFor(end, () => '资源更新中,请稍后...')))
    return void toast('新资源将在下次启动时生效')
  const failure = await end
  if (failure) return failure
  await startWaitingPackage()
  return 'package'
}

/** Waits until a tab is in front, where nobody scans or fills in a form, or until `isOver`. */
export function awaitTab(isOver = () => false) {
  const isAtRest = () => isOver() || (!!frontPage.value && isTab(frontPage.value))
  return new Promise<void>((resolve) => {
    if (isAtRest()) resolve()
    else watch(isAtRest, () => resolve(), { once: true })
  })
}

async function fetchPackage(address: string, version: string | undefined, isAsked: boolean) {
  if (!settings.updateKey)
    throw new Error('This app was built without VITE_UPDATE_KEY, and can install no package')
  const tried = triedFile()
  const { archive, mark } = await download(address, isAsked ? undefined : tried?.mark)
  const file = { mark, checksum: await checksumOf(archive) }
  // Without a version, the user has scanned the package's address, and wants it even if it failed before.
  if (version && file.checksum === tried?.checksum)
    throw new Refusal('Was refused before, or has not started', file)
  if (!(await isSigned(archive)))
    throw new Refusal(
      'Not signed with the key of the VITE_UPDATE_KEY that this app was built with',
      file,
    )
  if (!staysInside(archive)) throw new Refusal('With paths that lead out of the package', file)
  return { archive, file }
}

/** Downloads a file, however long it takes. Fails if data stops coming, or if its mark is `known`. */
async function download(address: string, known?: string) {
  const { status, headers, body } = await fetch(address, { cache: 'no-store' })
  if (status !== 200 || !body) throw new Error(`HTTP ${status}`)
  const mark = headers.get('ETag') ?? headers.get('Last-Modified') ?? undefined
  const reader = body.getReader()
  const parts: BlobPart[] = []
  try {
    if (mark && mark === known)
      throw new Error('The server still has the file that was tried before')
    for (let size = 0; ; ) {
      const { value } = await withinMinute(reader.read())
      if (!value) break
      size += value.length
      if (size > LARGEST) throw new Refusal(`Larger than ${LARGEST} bytes`, { mark })
      parts.push(value)
    }
  } finally {
    reader.cancel().catch(() => {})
  }
  const archive = new Uint8Array(await new Response(new Blob(parts)).arrayBuffer())
  return { archive, mark }
}

async function checksumOf(archive: Uint8Array<ArrayBuffer>) {
  const hash = new Uint8Array(await crypto.subtle.digest('SHA-256', archive))
  return Array.from(hash, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

const SIGNATURE_LENGTH = 64

/** Checks the signature that scripts/signing.mjs has put at the end of the file. */
async function isSigned(archive: Uint8Array<ArrayBuffer>) {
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

/** Whether all paths stay inside the package. Others could replace any file of the app. */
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
