import type { Request } from '@/records'
import type { UpdatePlatform } from '@/records/update'
import { store } from '@/store'
import { FileLogger } from '@/utils/device/FileLogger'
import { Post, type ServerFailure } from '@/utils/servers/request'

/** Names the company too, as companies may have versions of their own. */
export type VersionQuery = Request<'/api/Update/LastVersion'>

export function versionQuery(Platform: UpdatePlatform): VersionQuery {
  const { StoreID, TerminalServer } = store.StoreInfo ?? {}
  return { StoreID, Platform, Source: store.Source, Edition: TerminalServer }
}

/**
 * Returns the latest version that the authentication server names: null if there is none, undefined if the
 * server doesn't answer.
 */
export async function latestVersion(query: VersionQuery, hideToast = true) {
  const custom = { auth: true, hideToast, noVibration: hideToast }
  const latest = await Post('/api/Update/LastVersion', query, { custom }).catch(
    (failure: ServerFailure) => void failure.tellUser?.(),
  )
  const kind = query.Platform === 'WGT' ? 'WGT' : 'APP'
  if (latest) FileLogger.tag('【更新组件】', `检查${kind}更新`, latest)
  return latest === undefined ? undefined : latest?.Version ? latest : null
}
