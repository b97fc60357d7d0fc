import type { Operation } from './operations'

/** Version of the screens and logic in this source tree. Update packages are built with their own. */
export const WGT_VERSION = 'res.20251102.12'

/** The whole app for Android (`APK`) or iOS (`IPA`), or only its resources: the screens and logic. */
export type UpdatePlatform = 'APK' | 'IPA' | 'WGT'

export interface Update {
  Version: string
  Desc: string
  Url: string
}

export interface UpdateOperations {
  '/api/Update/LastVersion': Operation<
    { StoreID?: number; Platform: UpdatePlatform; Source: string; Edition?: string },
    Update
  >
}
