import { frontMask, frontPage, leavePage } from './pageStack'

/**
 * Handles a press of Back: closes the topmost thing that is open, or else the page. Returns false if there is
 * nothing left to close, so that the press leaves the app.
 */
export function pressBack(): boolean {
  const page = frontPage.value
  if (frontMask.value) {
    frontMask.value.leave?.()
    return true
  }
  if (!page) return false
  const overlay = page.overlays[page.overlays.length - 1]
  if (overlay) {
    overlay.close()
    return true
  }
  return leavePage(page)
}

/** How many presses of Back the history absorbs before one leaves the app. */
const guards = (): number => history.state?.guards ?? 0
const ENOUGH = 10

/**
 * Makes the browser's Back work like the phone's key. Each press uses up a guard entry of the history; there
 * are several, as a second press may come before the first was handled.
 */
export function guardHistory() {
  let left = guards()
  function renew() {
    while (guards() < ENOUGH) history.pushState({ guards: guards() + 1 }, '')
    left = guards()
  }
  // Browsers skip history entries that were made without a user gesture, so clicks create the guards.
  addEventListener('click', renew, true)
  addEventListener('popstate', () => {
    const isBack = guards() < left
    left = guards()
    if (!isBack) return
    // Leaving the app means skipping the remaining guards, which triggers this listener once more.
    if (!pressBack()) history.go(-left || -1)
    else if (left === 0) renew()
  })
}
