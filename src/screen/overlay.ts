import { type InjectionKey, inject, onScopeDispose, provide, type Ref, watch } from 'vue'
import { endOldToast, feedback } from './feedback'
import { thisPage } from './page'
import type { Overlay } from './pageStack'

const thisOverlay: InjectionKey<Overlay> = Symbol('overlay')

/** Where the popups of a page lie: over its content and within its edges, wherever they are written. */
export const popupLayer: InjectionKey<HTMLElement> = Symbol('popup layer')

/** Provided to popups that leave the page behind them undimmed. */
export const pageInSight: InjectionKey<boolean> = Symbol('page in sight')

/** Lets Back close what lies open over a page, the topmost first, before the page itself. */
export function useOverlay(open: Ref<boolean>, close: () => void) {
  const overlay: Overlay = { close }
  provide(thisOverlay, overlay)
  const page = inject(thisPage, undefined)
  if (!page) return
  let focused: HTMLElement | null = null
  const leave = () => {
    const position = page.overlays.indexOf(overlay)
    if (position < 0) return
    if (position === page.overlays.length - 1) giveFocusBack(focused)
    page.overlays.splice(position, 1)
  }
  const enter = () => {
    endOldToast()
    focused = document.activeElement as HTMLElement | null
    overlay.above = [...feedback.masks]
    page.overlays.push(overlay)
  }
  watch(open, (now) => (now ? enter() : leave()), { immediate: true, flush: 'sync' })
  onScopeDispose(leave)
}

/** Takes the scans while the overlay around this component is the topmost; otherwise they are refused. */
export function useOverlayScans(scan: (text: string) => unknown) {
  const overlay = inject(thisOverlay)
  if (!overlay) return
  overlay.scan = (text) => void scan(text)
  onScopeDispose(() => {
    overlay.scan = undefined
  })
}

/** Moves the focus into what lies over a page, unless a field there has it: it is read aloud, and takes the keys. */
export function takeFocus(overlay?: HTMLElement | null) {
  if (!overlay?.contains(document.activeElement)) overlay?.focus({ preventScroll: true })
}

/** Keys go on where they were. A field would bring up the keyboard over what the user has just uncovered. */
function giveFocusBack(element: HTMLElement | null) {
  if (!element?.matches('input, textarea')) element?.focus({ preventScroll: true })
}
