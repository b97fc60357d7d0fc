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

/**
 * Scrolls to a field and activates it: text fields get the focus, others open their chooser. Only scrolls to
 * the card of a line.
 */
export async function showField(field?: HTMLElement) {
  if (!field) return
  // Opens `FoldedFields`, as hidden fields can't get the focus.
  field.dispatchEvent(new Event('reveal', { bubbles: true }))
  await nextTick()
  field.scrollIntoView({ block: 'center' })
  if (field.matches('.record-card')) return
  const typed = field.querySelector<HTMLElement>('input:enabled, textarea:enabled')
  if (typed?.matches(':read-write')) typed.focus({ preventScroll: true })
  else field.click()
}
