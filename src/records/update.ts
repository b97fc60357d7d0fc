import type { Operation } from './operations'

/** Of the screens and logic in this source tree; an update package is built with its own. */
export const WGT_VERSION = 'res.20251102.12'

/** The whole app for Android or iOS, or only the resources in it: its screens and logic. */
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
