const labelOf = (field: Element) => field.querySelector('.van-field__label')?.textContent?.trim()

/** Shows the user a field of a form, by its label: a chooser opens, and what can be typed in takes the keyboard. */
export function leadTo(label: string, form?: Element) {
  const field = [...(form?.querySelectorAll<HTMLElement>('.van-field') ?? [])].find(
    (field) => labelOf(field) === label,
  )
  field?.scrollIntoView({ block: 'center' })
  const typed = field?.querySelector<HTMLElement>('input:enabled, textarea:enabled')
  if (typed?.matches(':read-write')) typed.focus({ preventScroll: true })
  else field?.click()
}
