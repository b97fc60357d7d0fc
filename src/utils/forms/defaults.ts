import type { Ref } from 'vue'
import { usePage } from '@/screen'
import { copy } from './copy'

export const without = <Fields extends object>(fields: Fields, others: object) =>
  Object.fromEntries(
    Object.entries(fields).filter(([name]) => !(name in others)),
  ) as Partial<Fields>

/**
 * Updates initial values that depend on the time, such as dates, unless the user has changed them. Changes
 * `defaults` and all the records.
 */
export function renewDefaults<Fields extends object>(
  defaults: Partial<Fields>,
  now: Fields,
  [typed, ...others]: Partial<Fields>[],
) {
  for (const name of Object.keys(defaults) as (keyof Fields)[]) {
    const [value, before, after] = [typed, defaults, now].map((all) => JSON.stringify(all[name]))
    if (value === before && after !== before)
      for (const all of [typed, ...others, defaults]) all[name] = copy(now[name])
  }
}

/** For pages without a form: updates initial dates while `isOpen`, unless the user has changed them. */
export function useDefaults<Fields extends object>(
  fields: Ref<Fields>,
  initial: () => Partial<Fields>,
  isOpen: () => boolean,
) {
  const defaults = initial()
  usePage().onTimePassed(() => {
    if (isOpen()) renewDefaults(defaults, initial(), [fields.value])
  })
}
