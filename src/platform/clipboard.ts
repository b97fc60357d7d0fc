import { selectText } from './selection'

/** Copies a text. Only works after a tap, but in all web views: Android's deny `navigator.clipboard`. */
export function copyText(text: string) {
  const field = document.createElement('textarea')
  field.value = text
  document.body.append(field)
  selectText(field)
  document.execCommand('copy')
  field.remove()
}
