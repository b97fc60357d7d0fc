import { type InjectionKey, inject, onScopeDispose, provide, type Ref, watch } from 'vue'
import { endOldToast, feedback } from './feedback'
import { thisPage } from './page'
import type { Overlay } from './pageStack'
import { blockImpatientTaps } from './strayTaps'

const thisOverlay: InjectionKey<Overlay> = Symbol('overlay')

/** Holds the popups of a page, above its content and within its edges, wherever they are declared. */
export const popupLayer: InjectionKey<HTMLElement> = Symbol('popup layer')

/** Provide true to keep popups from dimming the page behind them. */
export const noDimming: InjectionKey<boolean> = Symbol('no dimming')

/** Makes Back close an open overlay before its page, the topmost first. */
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
    // Taps that were meant for a button of this overlay would hit what was below it.
    blockImpatientTaps()
  }
  const enter = () => {
    endOldToast()
    focused = document.activeElement as HTMLElement | null
    overlay.coveredMasks = [...feedback.masks]
    page.overlays.push(overlay)
    blockImpatientTaps()
  }
  watch(open, (now) => (now ? enter() : leave()), { immediate: true, flush: 'sync' })
  onScopeDispose(leave)
}

/** Receives scans while the overlay around this component is the topmost. Other overlays refuse them. */
export function useOverlayScans(scan: (text: string) => unknown) {
  const overlay = inject(thisOverlay)
  if (!overlay) return
  overlay.scan = (text) => void scan(text)
  onScopeDispose(() => {
    overlay.scan = undefined
  })
}

/** Moves the focus into an overlay, unless it is there already, so that it is read aloud and gets keys. */
export function takeFocus(overlay?: HTMLElement | null) {
  if (!overlay?.contains(document.activeElement)) overlay?.focus({ preventScroll: true })
}

/** Returns the focus to where it was, but not to fields: the keyboard would cover what was uncovered. */
export function giveFocusBack(element: HTMLElement | null) {
  if (!element?.matches('input, textarea')) element?.focus({ preventScroll: true })
}
