import { feedback } from './feedback'
import { frontPage, leavePage } from './pageStack'

/**
 * One press of Back: closes the topmost thing that is open, else the page. False when there is
 * nothing left to close, so that the press leaves the app.
 */
export function pressBack(): boolean {
  const page = frontPage.value
  if (feedback.masks.length > 0) {
    feedback.masks[feedback.masks.length - 1].leave?.()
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

const isGuard = () => history.state?.guard === true

/**
 * The browser's Back goes the same road as the phone's key. One guard entry in the history takes
 * the press; it is renewed for as long as something is left to close.
 */
export function guardHistory() {
  const renew = () => isGuard() || history.pushState({ guard: true }, '')
  // Browsers skip entries made without a touch of the user, so the first touch makes ours.
  addEventListener('click', renew, true)
  addEventListener('popstate', () => {
    if (isGuard()) return
    if (pressBack()) renew()
    else history.back()
  })
}
