/// <reference types="vite/client" />

interface ImportMetaEnv {
  readonly VITE_AUTH_HOST?: string
  readonly VITE_AUTH_HOST_TEST?: string
  readonly VITE_AUTH_HOST_DEV?: string
  readonly VITE_FILE_HOST?: string
  readonly VITE_AGREEMENT_PAGE?: string
  readonly VITE_PRIVACY_PAGE?: string
  readonly VITE_FEEDBACK_PAGE?: string
  readonly VITE_CHAT_PAGE?: string
  readonly VITE_REGISTRATION_PAGE?: string
  readonly VITE_GEOCODER?: string
  readonly VITE_GEOCODER_KEY?: string
  readonly VITE_HOTLINE?: string
  readonly VITE_PUSH?: 'on'
  readonly VITE_WGT_VERSION?: string
  readonly VITE_UPDATE_KEY?: string
}

declare module 'virtual:record-shapes' {
  import type { RecordShapes } from '../scripts/recordShapes'

  export const shapes: RecordShapes['shapes']
  export const requests: RecordShapes['requests']
  export const replies: RecordShapes['replies']
}
