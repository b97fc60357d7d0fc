import { frontMask, frontPage, leavePage } from './pageStack'

/**
 * One press of Back: closes the topmost thing that is open, else the page. False when there is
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

/** How many presses of Back the history takes before one leaves the app: its guard entries. */
const guards = (): number => history.state?.guards ?? 0
const ENOUGH = 10

/**
 * The browser's Back goes the same road as the phone's key. Each press takes a guard entry of the
 * history. There are several of them, for a second press may come before the first has been heard.
 */
export function guardHistory() {
  let left = guards()
  function renew() {
    while (guards() < ENOUGH) history.pushState({ guards: guards() + 1 }, '')
    left = guards()
  }
  // Browsers skip entries that were made without a touch of the user, so touches make the guards.
  addEventListener('click', renew, true)
  addEventListener('popstate', () => {
    const isBack = guards() < left
    left = guards()
    if (!isBack) return
    // The way out of the app leads past the remaining guards, and through this listener once more.
    if (!pressBack()) history.go(-left || -1)
    else if (left === 0) renew()
  })
}
