import { onScopeDispose, type Ref, watchPostEffect } from 'vue'
import type { Check } from './checks'
import { namedField } from './showField'

/** Whether a field only shows its value. Read-only fields that open a chooser can be changed. */
const isFixed = (field: Element) =>
  !!field.querySelector('[readonly], [disabled]') &&
  !field.matches('.van-cell--clickable, .chooser-field *')

/** Marks the fields that must be filled in: those whose own value is the condition of a check. */
export function markRequiredFields(
  frame: Ref<{ $el: Element } | undefined>,
  checks: () => Check[],
) {
  function mark() {
    const form = frame.value?.$el
    if (!form) return
    const required = checks()
      .filter(([holds]) => typeof holds !== 'boolean')
      .map(([, text, lead]) => namedField(text, form, typeof lead === 'string' ? lead : text))
    for (const field of form.querySelectorAll<HTMLElement>('.van-field'))
      field.toggleAttribute('data-required', required.includes(field) && !isFixed(field))
  }

  // Some fields appear late, or are replaced once a setting is known.
  const observer = new MutationObserver(mark)
  onScopeDispose(() => observer.disconnect())
  watchPostEffect(() => {
    if (frame.value) observer.observe(frame.value.$el, { childList: true, subtree: true })
    mark()
  })
}
