import { resources } from '@/platform/resources'
import { storage } from '@/platform/storage'
import { within } from '@/utils/servers/http'
import { latestVersion, type VersionQuery, versionQuery } from './latestVersion'

/** Identifies a package file, as several may be announced as the same version. */
export interface PackageFile {
  /** The server's ETag or date of the file, known before it is downloaded. Some servers send none. */
  mark?: string
  checksum?: string
}

interface WaitingPackage {
  id: string
  /** The version that the servers announced. Packages from a scanned address have none. */
  version?: string
  /** The query to which the servers answered with this version. */
  query: VersionQuery
  /** When a check found that the servers still name it, in ms. */
  confirmed?: number
}

const WAITING = 'WaitingPackage'
const TRIED = 'TriedPackage'
/** How long a weak connection may delay the start of the app, in ms. */
const PATIENCE = 3000
const DAY = 24 * 3600 * 1000

const waiting = () => storage.get<WaitingPackage>(WAITING)

export const isPackageWaiting = (version: string) => waiting()?.version === version

/** The last file that was refused or accepted. It is only tried again if the user asks for it. */
export const triedFile = () => storage.get<PackageFile>(TRIED)
export const rememberTried = (file: PackageFile) => storage.set(TRIED, file)
export const forgetTried = () => storage.remove(TRIED)

/** Keeps an accepted package for the next start, in place of the previous one. */
export async function storeWaitingPackage(id: string, version?: string) {
  const replaced = waiting()
  storage.set(WAITING, { id, version, query: versionQuery('WGT') } satisfies WaitingPackage)
  if (replaced) await resources.remove(replaced.id).catch(console.warn)
}

/** Restarts the app in the waiting package. Returns if there is none, or if that fails. */
export async function startWaitingPackage() {
  const next = waiting()
  if (!next) return
  storage.remove(WAITING)
  try {
    await resources.start(next.id)
  } catch (error) {
    console.warn(error)
    // A new version of the whole app has deleted the package, and may need it again.
    forgetTried()
  }
}

/** Deletes the waiting package unless it is the version that the servers name, if they name any. */
export async function checkWaitingPackage(named?: string) {
  const next = waiting()
  if (!next?.version) return
  if (next.version === named) return storage.set(WAITING, { ...next, confirmed: Date.now() })
  storage.remove(WAITING)
  forgetTried()
  await resources.remove(next.id).catch(console.warn)
}

/**
 * At the start of the app, switches to the waiting package unless the servers name another one by now. If
 * they don't answer in time, it only starts if it was confirmed during the last day.
 */
export async function startWaitingPackageIfNamed() {
  const next = waiting()
  if (next?.version) {
    const latest = await within(PATIENCE, latestVersion(next.query)).catch(() => undefined)
    if (latest !== undefined) await checkWaitingPackage(latest?.Version)
    // `abs`, as the clock may have been set back.
    else if (Math.abs(Date.now() - (next.confirmed ?? 0)) > DAY) return
  }
  await startWaitingPackage()
}
