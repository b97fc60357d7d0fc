import { toast } from '@/screen'
import { showNamedField } from './showField'

/**
 * A condition with its error message. The message leads to the field whose label it starts or ends with;
 * otherwise `lead` is that label, or a function that leads there. A condition that is a field's value, not a
 * boolean, marks the field as required, unless only a function knows which field that is.
 */
export type Check = [holds: unknown, otherwise: string, lead?: string | (() => unknown)]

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
  else await showNamedField(otherwise, form, lead)
  return false
}
