import { events } from '@/screen'
import { UrlToCode } from './codes'

/** Reads one code with the phone's camera. Nobody is answered when the user gives it up. */
export const ScanCode = (done: (code: string) => void) =>
  events.emit('StartScan', (text) => done(UrlToCode(text)))

/** A list joined by "," with a scanned text at its end, unless the list holds it already. */
export const appendScan = (list: string | null | undefined, text: string) =>
  [...new Set([...(list ?? '').split(',').filter(Boolean), text])].join(',')

/** Adds the text of one camera scan to a list. */
export const ScanCodeAppend = (list: string | null | undefined, done: (list: string) => void) =>
  events.emit('StartScan', (text) => done(appendScan(list, text)))
