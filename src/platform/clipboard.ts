/**
 * Android's web views deny the newer `navigator.clipboard`; this way is open to all of them, after a
 * tap.
 */
export function copyText(text: string) {
  const field = document.createElement('textarea')
  field.value = text
  document.body.append(field)
  field.select()
  document.execCommand('copy')
  field.remove()
}
