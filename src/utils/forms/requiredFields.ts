import { effect, onScopeDispose, type Ref, watchPostEffect } from 'vue'
import type { Check } from './checks'
import { fieldOf, lineFinder } from './showField'

/** Whether a field only shows its value. Read-only fields that open a chooser can be changed. */
const isFixed = (field: Element) =>
  !!field.querySelector('[readonly], [disabled]') &&
  !field.matches('.van-cell--clickable, .chooser-field *')

const hasField = (node: Node) =>
  node instanceof Element && (node.matches('.van-field') || !!node.querySelector('.van-field'))

/** In ms. Users who type pause for longer when they have finished a value. */
const TYPING_PAUSE = 400

/** Marks the fields that must be filled in: those whose own value is the condition of a check. */
export function markRequiredFields(
  frame: Ref<{ $el: Element } | undefined>,
  checks: () => Check[],
) {
  let timer: ReturnType<typeof setTimeout> | undefined
  // Not on each key, as large forms have hundreds of checks.
  const mark = effect(
    () => {
      const form = frame.value?.$el
      if (!form) return
      const lineOf = lineFinder(form)
      const required = checks().flatMap(([holds, text, lead]) =>
        typeof holds === 'boolean' || typeof lead === 'function'
          ? []
          : fieldOf(lead ?? text, lineOf(text) ?? form),
      )
      for (const field of form.querySelectorAll<HTMLElement>('.van-field'))
        field.toggleAttribute('data-required', required.includes(field) && !isFixed(field))
    },
    {
      scheduler() {
        clearTimeout(timer)
        timer = setTimeout(mark, TYPING_PAUSE)
      },
    },
  )

  // Some fields appear late, or are replaced once a setting is known.
  const observer = new MutationObserver((changes) => {
    if (changes.some(({ addedNodes }) => [...addedNodes].some(hasField))) mark()
  })
  onScopeDispose(() => {
    observer.disconnect()
    clearTimeout(timer)
  })
  watchPostEffect(() => {
    if (frame.value) observer.observe(frame.value.$el, { childList: true, subtree: true })
    mark()
  })
}
