import { resources } from '@/platform/resources'
import { storage } from '@/platform/storage'
import { within } from './http'
import { latestVersion, type VersionQuery, versionQuery } from './latestVersion'

/** What tells a file from another one that was announced as the same version. */
export interface PackageFile {
  /** The tag or date that its server gives a file: it is known by that without being fetched. Some give none. */
  mark?: string
  checksum?: string
}

interface WaitingPackage {
  id: string
  /** The version that the servers have announced. A package from a scanned address has none. */
  version?: string
  /** What the servers were asked when they named the version. */
  query: VersionQuery
}

const WAITING = 'WaitingPackage'
const TRIED = 'TriedPackage'
/** Nobody should stand before a weak connection for longer than this, in ms, when the app starts. */
const PATIENCE = 3000

const waiting = () => storage.get<WaitingPackage>(WAITING)

export const isWaiting = (version: string) => waiting()?.version === version

/** The last file that was refused, or taken in. It is not taken again unless a user asks for it. */
export const triedFile = () => storage.get<PackageFile>(TRIED)
export const rememberTried = (file: PackageFile) => storage.set(TRIED, file)
export const forgetTried = () => storage.remove(TRIED)

/** Has a package that was taken in wait for the next start, in place of the one before. */
export async function keepWaiting(id: string, version?: string) {
  const replaced = waiting()
  storage.set(WAITING, { id, version, query: versionQuery('WGT') } satisfies WaitingPackage)
  if (replaced) await resources.remove(replaced.id).catch(console.warn)
}

/** Starts anew in the package that waits. Comes back when there is none, or when it fails. */
export async function startWaiting() {
  const next = waiting()
  if (!next) return
  storage.remove(WAITING)
  try {
    await resources.start(next.id)
  } catch (error) {
    console.warn(error)
    // A new whole app has swept the package away, and may want it again.
    forgetTried()
  }
}

/**
 * At the start of the app: the package that waits takes over, unless the servers name another one by now.
 * Without their answer it goes on waiting.
 */
export async function startWaitingIfNamed() {
  const next = waiting()
  if (next?.version) {
    const latest = await within(PATIENCE, latestVersion(next.query)).catch(() => undefined)
    if (latest === undefined) return
    if (latest?.Version !== next.version) {
      storage.remove(WAITING)
      forgetTried()
      await resources.remove(next.id).catch(console.warn)
      return
    }
  }
  await startWaiting()
}
