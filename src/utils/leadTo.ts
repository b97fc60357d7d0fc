const labelOf = (field: Element) =>
  field
    .querySelector('.van-field__label')
    ?.textContent?.replace(/[(：].*/, '')
    .trim() ?? ''

/** The field whose label stands at one end of a text: "请选择供应商", "库房名称不可为空". */
function fieldOf(text: string, part: Element) {
  const fields = [...part.querySelectorAll<HTMLElement>('.van-field')].filter((field) => {
    const label = labelOf(field)
    return label && (text.startsWith(label) || text.endsWith(label))
  })
  return fields.sort((a, b) => labelOf(b).length - labelOf(a).length)[0]
}

/** The card of a line that a text calls by its name: "请填写【山楂汁】的数量". */
function lineOf(text: string, form: Element) {
  const name = /[【[](.+?)[\]】]/.exec(text)?.[1]
  const lines = name ? [...form.querySelectorAll('.record-card')] : []
  return lines.find((line) => line.querySelector('h3')?.textContent?.includes(name as string))
}

/** Brings a field into use: a chooser opens, and a field for typing gets the keyboard. */
export function showField(field: HTMLElement) {
  field.scrollIntoView({ block: 'center' })
  const typed = field.querySelector<HTMLElement>('input:enabled, textarea:enabled')
  if (typed?.matches(':read-write')) typed.focus({ preventScroll: true })
  else field.click()
}

/** Shows what a text says of a form. The label is needed only where the text calls the field otherwise. */
export function leadTo(text: string, form?: Element, label = text) {
  if (!form) return
  const line = lineOf(text, form)
  const field = fieldOf(label, line ?? form)
  if (field) showField(field)
  else line?.scrollIntoView({ block: 'center' })
}
