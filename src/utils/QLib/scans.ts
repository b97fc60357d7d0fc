import { events } from '@/screen'
import { UrlToCode } from './codes'

/** Scans one code with the phone's camera. `done` isn't called if the user cancels. */
export const ScanCode = (done: (code: string) => void) =>
  events.emit('StartScan', (text) => done(UrlToCode(text)))

/** Appends a scanned text to a list joined by ",", unless the list contains it already. */
export const appendScan = (list: string | null | undefined, text: string) =>
  [...new Set([...(list ?? '').split(',').filter(Boolean), text])].join(',')

/** Scans one text with the phone's camera and appends it to a list joined by ",". */
export const ScanCodeAppend = (list: string | null | undefined, done: (list: string) => void) =>
  events.emit('StartScan', (text) => done(appendScan(list, text)))
