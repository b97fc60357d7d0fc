import { events } from '@/screen'
import { UrlToCode } from './codes'

/** Scans one code with the phone's camera. `done` isn't called if the user cancels. */
export const ScanCode = (done: (code: string) => void) =>
  events.emit('StartScan', (text) => done(UrlToCode(text)))

/** Scans a text with the phone's camera, and appends it to a list joined by "," unless it is there already. */
export const ScanCodeAppend = (list: string | null | undefined, done: (list: string) => void) =>
  events.emit('StartScan', (text) =>
    done([...new Set([...(list ?? '').split(',').filter(Boolean), text])].join(',')),
  )
