const labelOf = (field: Element) =>
  field.querySelector('.van-field__label')?.textContent?.trim() ?? ''

const fieldsOf = (form?: Element) => [...(form?.querySelectorAll<HTMLElement>('.van-field') ?? [])]

/** Shows the user a field of a form, by its label: a chooser opens, and what can be typed in takes the keyboard. */
export function leadTo(label: string, form?: Element) {
  const field = fieldsOf(form).find((field) => labelOf(field) === label)
  field?.scrollIntoView({ block: 'center' })
  const typed = field?.querySelector<HTMLElement>('input:enabled, textarea:enabled')
  if (typed?.matches(':read-write')) typed.focus({ preventScroll: true })
  else field?.click()
}

/** Brings the field into sight that a sentence names: "请选择留样库房" that of 留样库房, not of 库房. */
export function showNamed(sentence: string, form?: Element) {
  const named = fieldsOf(form).filter(
    (field) => labelOf(field) && sentence.includes(labelOf(field)),
  )
  const [field] = named.sort((one, other) => labelOf(other).length - labelOf(one).length)
  field?.scrollIntoView({ block: 'center' })
}
