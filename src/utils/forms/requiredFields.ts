import { effect, onScopeDispose, type Ref, watchPostEffect } from 'vue'
import { type Check, placeOf } from './checks'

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
      const required = checks().map(
        (check) => typeof check[0] !== 'boolean' && placeOf(check, form),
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
