import { toast } from '@/screen'
import { fieldOf, showField } from './showField'

/**
 * A condition with its error message. The message leads to the field whose label it starts or ends with;
 * otherwise `lead` is that label, or a function that leads there. If it's about a line, `lead` is the position of
 * the line's card, and `label` names the field if the message doesn't.
 *
 * A condition that is a field's value, not a boolean, marks the field as required, unless only a function knows
 * which field that is.
 */
export type Check = [
  holds: unknown,
  otherwise: string,
  lead?: string | number | (() => unknown),
  label?: string,
]

/** Finds the field that a check is about. Without one, returns the card of its line. */
export function placeOf([, otherwise, lead = otherwise, label = otherwise]: Check, form: Element) {
  if (typeof lead === 'function') return
  if (typeof lead === 'string') return fieldOf(lead, form)
  const card = form.getElementsByClassName('record-card')[lead] as HTMLElement | undefined
  return card && (fieldOf(label, card) ?? card)
}

/** Whether all checks hold. If not, tells the user about the first that fails, and leads to its field. */
export async function allHold(
  checks: Check[] = [],
  form?: Element,
  tellUser: (otherwise: string) => unknown = toast.bad,
): Promise<boolean> {
  const failed = checks.find(([holds]) => !holds)
  if (!failed) return true
  const [, otherwise, lead] = failed
  tellUser(otherwise)
  if (typeof lead === 'function') await lead()
  else if (form) await showField(placeOf(failed, form))
  return false
}
