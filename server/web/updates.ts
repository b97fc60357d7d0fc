import { version } from '../../package.json'
import { type Update, type UpdatePlatform, WGT_VERSION } from '../../src/records/update'
import type { CallContext, Handlers } from '../handlers'
import { worldState } from '../world'

const sameAsInstalled = (Version: string): Update => ({ Version, Desc: '', Url: '' })

/** The versions that are reported as the latest; by default, the installed ones. */
export const latestVersions = worldState<Record<UpdatePlatform, Update>>('latestVersions', () => ({
  APK: sameAsInstalled(version),
  IPA: sameAsInstalled(version),
  WGT: sameAsInstalled(WGT_VERSION),
}))

export const updates: Handlers<CallContext> = {
  '/api/Update/LastVersion': ({ Platform }, { world }) => latestVersions(world)[Platform],
}
