import { type InjectionKey, inject, provide, type Ref } from 'vue'
import { usePage } from '@/screen'
import { copy } from './copy'

export const without = <Fields extends object>(fields: Fields, others: object) =>
  Object.fromEntries(
    Object.entries(fields).filter(([name]) => !(name in others)),
  ) as Partial<Fields>

/** A record that begins with preset dates. */
export interface DatedRecord<Fields> {
  fields: Fields
  /** The record without this user's changes. */
  original: Fields
  /** Initial values that no loaded or preset ones have replaced. */
  defaults: Partial<Fields>
  /** Dates that the user has chosen, including those that were shown already. */
  chosenDates: string[]
}

/** Updates initial values that depend on the time, such as dates. `now` are the current ones. */
export function renewDefaults<Fields extends object>(
  { fields, original, defaults }: DatedRecord<Fields>,
  now: Partial<Fields>,
  names = Object.keys(defaults),
) {
  for (const name of names as (keyof Fields)[])
    if (JSON.stringify(now[name]) !== JSON.stringify(defaults[name]))
      for (const all of [fields, original, defaults])
        Object.assign(all, { [name]: copy(now[name]) })
}

/**
 * Sets the `BillTime` of a record that is about to be sent to the present, unless the user has chosen it: a
 * sale that was begun yesterday belongs to today.
 */
export function renewBillTime<Fields extends object>(
  record: DatedRecord<Fields>,
  now: Partial<Fields>,
) {
  const [shown, preset] = [record.fields, record.defaults].map(
    (all: { BillTime?: string }) => all.BillTime,
  )
  if (shown && shown === preset && !record.chosenDates.includes(shown))
    renewDefaults(record, now, ['BillTime'])
}

const dateChoices: InjectionKey<(date: string) => void> = Symbol('chosen dates')

/** Calls `note` with each date that is chosen below this component. */
export const gatherDates = (note: (date: string) => void) => provide(dateChoices, note)

/** For date pickers: returns a function that reports the chosen date, even if it is the one already shown. */
export const useDateReport = () => inject(dateChoices, () => {})

/**
 * For pages without a form: keeps initial dates up to date until the user changes a field or chooses a date.
 * `isBegun` returns whether there is other work, such as scans. Returns a function that begins again with the
 * present initial values.
 */
export function useDefaults<Fields extends object>(
  fields: Ref<Fields>,
  initial: () => Partial<Fields>,
  isBegun: () => boolean,
) {
  const begin = () => ({
    original: copy(fields.value),
    defaults: initial(),
    chosenDates: [] as string[],
  })
  let record = begin()
  gatherDates((date) => record.chosenDates.push(date))
  usePage().onTimePassed(() => {
    const isChanged = JSON.stringify(fields.value) !== JSON.stringify(record.original)
    if (isChanged || record.chosenDates.length > 0 || isBegun()) return
    renewDefaults({ fields: fields.value, ...record }, initial())
  })
  return () => {
    Object.assign(fields.value, initial())
    record = begin()
  }
}
