import { computed, onScopeDispose, type Ref, watchPostEffect } from 'vue'
import type { Check } from './checks'
import { fieldOf, lineFinder } from './showField'

/** Whether a field only shows its value. Read-only fields that open a chooser can be changed. */
const isFixed = (field: Element) =>
  !!field.querySelector('[readonly], [disabled]') &&
  !field.matches('.van-cell--clickable, .chooser-field *')

const hasField = (node: Node) =>
  node instanceof Element && (node.matches('.van-field') || !!node.querySelector('.van-field'))

/** Marks the fields that must be filled in: those whose own value is the condition of a check. */
export function markRequiredFields(
  frame: Ref<{ $el: Element } | undefined>,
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

  function mark() {
    const form = frame.value?.$el
    if (!form) return
    const lineOf = lineFinder(form)
    const required = (JSON.parse(messages.value) as [string, string][]).map(([text, label]) =>
      fieldOf(label, lineOf(text) ?? form),
    )
    for (const field of form.querySelectorAll<HTMLElement>('.van-field'))
      field.toggleAttribute('data-required', required.includes(field) && !isFixed(field))
  }

  // Some fields appear late, or are replaced once a setting is known.
  const observer = new MutationObserver((changes) => {
    if (changes.some(({ addedNodes }) => [...addedNodes].some(hasField))) mark()
  })
  onScopeDispose(() => observer.disconnect())
  watchPostEffect(() => {
    if (frame.value) observer.observe(frame.value.$el, { childList: true, subtree: true })
    mark()
  })
}
