import { computed, type Ref, watchPostEffect } from 'vue'
import type { Check } from './checks'
import { fieldOf, lineFinder } from './showField'

/** Whether a field only shows its value. Read-only fields that open a chooser can be changed. */
const isFixed = (field: Element) =>
  !!field.querySelector('[readonly], [disabled]') &&
  !field.matches('.van-cell--clickable, .chooser-field *')

/** Marks the fields that must be filled in: those whose own value is the condition of a check. */
export function markRequiredFields(
  frame: Ref<{ $el: Element; getValidationStatus?(): object } | undefined>,
  checks: () => Check[],
) {
  // As text, so that typing a value doesn't cause a search for all fields.
  const messages = computed(() =>
    JSON.stringify(
      checks()
        .filter(([holds]) => typeof holds !== 'boolean')
        .map(([, text, lead]) => [text, typeof lead === 'string' ? lead : text]),
    ),
  )
  watchPostEffect(() => {
    const form = frame.value
    if (!form) return
    // Reads the list of fields, so that this runs again when some appear late or are replaced.
    form.getValidationStatus?.()
    const lineOf = lineFinder(form.$el)
    const required = (JSON.parse(messages.value) as [string, string][]).map(([text, label]) =>
      fieldOf(label, lineOf(text) ?? form.$el),
    )
    for (const field of form.$el.querySelectorAll<HTMLElement>('.van-field'))
      field.toggleAttribute('data-required', required.includes(field) && !isFixed(field))
  })
}
