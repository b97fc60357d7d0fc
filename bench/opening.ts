import type { Page } from '@playwright/test'

/**
 * Returns a function that opens an address, and returns the ms until an element is painted and the page is idle enough
 * to take a tap.
 */
export async function openingTimer(page: Page, selector: string) {
  await page.addInitScript((selector) => {
    // With a debugger attached, as here, a message makes the browser parse the whole script again.
    console.info = () => {}
    new MutationObserver((_, observer) => {
      if (!document.querySelector(selector)) return
      observer.disconnect()
      // The next frame may begin before the element is painted, the one after it can't.
      requestAnimationFrame(() =>
        requestAnimationFrame(() => setTimeout(() => console.log('usable', performance.now()))),
      )
    }).observe(document, { childList: true, subtree: true })
  }, selector)
  return async (address: string) => {
    // Waiting for an element would run a large script of Playwright in the page, and delay it.
    const usable = page.waitForEvent('console', (message) => message.text().startsWith('usable'))
    await page.goto(address, { waitUntil: 'commit' })
    const [, time] = (await usable).text().split(' ')
    return Number(time)
  }
}

/** Other programs only ever make a round slower, so the median would depend on them. */
export const undisturbed = (times: number[]) => [...times].sort((a, b) => a - b)[times.length >> 2]
