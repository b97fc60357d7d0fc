import { events } from '@/screen'
import { UrlToCode } from './codes'

/** Reads one code with the phone's camera. Nobody is answered when the user gives it up. */
export const ScanCode = (done: (code: string) => void) =>
  events.emit('StartScan', (text) => done(UrlToCode(text)))

/** Adds the text of one camera scan to a list joined by ",", unless the list holds it already. */
export const ScanCodeAppend = (list: string | null | undefined, done: (list: string) => void) =>
  events.emit('StartScan', (text) => {
    const pieces = (list ?? '').split(',').filter(Boolean)
    done([...new Set([...pieces, text])].join(','))
  })
