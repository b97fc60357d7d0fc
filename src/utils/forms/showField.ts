import { nextTick } from 'vue'

const labelOf = (field: Element) =>
  field
    .querySelector('.van-field__label')
    ?.textContent?.replace(/[(：].*/, '')
    .trim() ?? ''

/** Finds the field whose label starts or ends the text: "请选择供应商", "库房名称不可为空". */
function fieldOf(text: string, part: Element) {
  const fields = [...part.querySelectorAll<HTMLElement>('.van-field')].filter((field) => {
    const label = labelOf(field)
    return label && (text.startsWith(label) || text.endsWith(label))
  })
  return fields.sort((a, b) => labelOf(b).length - labelOf(a).length)[0]
}

/** Finds the card of the line that the text names: "请填写【山楂汁】的数量". */
function lineOf(text: string, form: Element) {
  const name = /[【[](.+?)[\]】]/.exec(text)?.[1]
  const lines = name ? [...form.querySelectorAll('.record-card')] : []
  return lines.find((line) => line.querySelector('h3')?.textContent?.includes(name as string))
}

/** Scrolls to a field and activates it: text fields get the focus, others open their chooser. */
export async function showField(field: HTMLElement) {
  // Opens `FoldedFields`, as hidden fields can't get the focus.
  field.dispatchEvent(new Event('reveal', { bubbles: true }))
  await nextTick()
  field.scrollIntoView({ block: 'center' })
  const typed = field.querySelector<HTMLElement>('input:enabled, textarea:enabled')
  if (typed?.matches(':read-write')) typed.focus({ preventScroll: true })
  else field.click()
}

/** Returns the field that a message is about. `label` names the field if the message doesn't. */
export const namedField = (text: string, form: Element, label = text) =>
  fieldOf(label, lineOf(text, form) ?? form)

/** Takes the user to what a message is about. `label` names the field if the message doesn't. */
export async function showNamedField(text: string, form?: Element, label = text) {
  if (!form) return
  const field = namedField(text, form, label)
  if (field) await showField(field)
  else lineOf(text, form)?.scrollIntoView({ block: 'center' })
}
