import { nextTick } from 'vue'

const labelOf = (field: Element) =>
  field
    .querySelector('.van-field__label')
    ?.textContent?.replace(/[(：].*/, '')
    .trim() ?? ''

/** Finds the field whose label starts or ends the text: "请选择供应商", "库房名称不可为空". */
export function fieldOf(text: string, part: Element) {
  const fields = [...part.querySelectorAll<HTMLElement>('.van-field')].filter((field) => {
    const label = labelOf(field)
    return label && (text.startsWith(label) || text.endsWith(label))
  })
  return fields.sort((a, b) => labelOf(b).length - labelOf(a).length)[0]
}

/** Returns a function that finds the card of the line that a text names: "请填写【山楂汁】的数量". */
export function lineFinder(form: Element) {
  const lines = [...form.querySelectorAll('.record-card')].map((card) => ({
    card,
    title: card.querySelector('h3')?.textContent ?? '',
  }))
  return (text: string) => {
    const name = /[【[](.+?)[\]】]/.exec(text)?.[1]
    return name ? lines.find(({ title }) => title.includes(name))?.card : undefined
  }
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

/** Takes the user to what a message is about. `label` names the field if the message doesn't. */
export async function showNamedField(text: string, form?: Element, label = text) {
  if (!form) return
  const line = lineFinder(form)(text)
  const field = fieldOf(label, line ?? form)
  if (field) await showField(field)
  else line?.scrollIntoView({ block: 'center' })
}
