import { pressBack } from './backKey'
import { frontMask, frontPage } from './pageStack'

/** In pixels. Touchpads turn in many small steps. */
const WHEEL_STEP = 40

const CHOSEN = '.van-picker-column__item--selected'

/** Turns pickers by the mouse wheel, as Vant only listens to touches. */
export function turnPickersByWheel() {
  let turned = 0
  addEventListener('wheel', ({ target, deltaY }) => {
    const chosen = (target as Element).closest('.van-picker-column')?.querySelector(CHOSEN)
    if (!chosen) return
    turned += deltaY
    if (Math.abs(turned) < WHEEL_STEP) return
    const next = turned > 0 ? chosen.nextElementSibling : chosen.previousElementSibling
    turned = 0
    if (next instanceof HTMLElement) next.click()
  })
}

/** Turns pickers by the arrow keys. Tab goes from one column to the next, as most items are out of sight. */
export function turnPickersByKeys() {
  addEventListener('keydown', (event) => {
    if (event.key === 'Tab')
      for (const item of document.querySelectorAll<HTMLElement>('.van-picker-column__item'))
        item.tabIndex = item.matches(CHOSEN) && !item.closest('[aria-hidden="true"]') ? 0 : -1
    const item = event.target as Element
    if (!/^Arrow(Up|Down)$/.test(event.key) || !item.matches?.(CHOSEN)) return
    event.preventDefault()
    const next = event.key === 'ArrowDown' ? item.nextElementSibling : item.previousElementSibling
    if (!(next instanceof HTMLElement)) return
    next.click()
    next.tabIndex = 0
    next.focus({ preventScroll: true })
  })
}

/** Lets Escape close what is open over the page, but not the page itself. */
export function closeByEscape() {
  addEventListener('keydown', (event) => {
    if (event.key !== 'Escape' || event.isComposing || !frontPage.value?.overlays.length) return
    event.preventDefault()
    pressBack()
  })
}

/** Lets Enter and the space bar tap a focused card or control of Vant, which only listen to clicks. */
export function tapByKeys() {
  addEventListener('keydown', (event) => {
    const control = event.target as HTMLElement
    if (event.key !== 'Enter' && event.key !== ' ') return
    // A key that is held would also press the button that gets the focus next.
    if (event.repeat && control.matches?.('button')) event.preventDefault()
    if (!control.matches?.('[tabindex="0"]:not([role="dialog"]):not([role="tabpanel"])')) return
    // The space bar would also scroll.
    event.preventDefault()
    if (!event.repeat) control.click()
  })
}

/** Ignores keys that press buttons while a mask covers the screen, as masks only stop taps. */
export function ignoreKeysBehindMasks() {
  // Below the document, which has to recognise the codes that scanners type.
  document.body.addEventListener(
    'keydown',
    (event) => {
      const target = event.target as Element
      const isPress =
        event.key === 'Enter' || (event.key === ' ' && !target.matches('input, textarea'))
      if (!isPress || !frontMask.value || target.closest('.mask')) return
      event.preventDefault()
      event.stopPropagation()
    },
    true,
  )
}
