import type { Browser } from '@playwright/test'
import { site } from '../site'

const ROUNDS = 32
const SLOWDOWN = 6

export const name = 'Time from opening to a usable login form, against a bare form that looks alike'
export const bound = 1.3

export async function measure(browser: Browser) {
  const pages = [await site('index.html'), await site('bench/empty/index.html')]
  const times: number[][] = [[], []]
  for (let round = 0; round < ROUNDS; round++)
    for (const [index, address] of pages.entries())
      times[index].push(await opening(browser, address))
  // Other programs only ever make a round slower, so the median would depend on them.
  const [app, bare] = times.map((all) => all.sort((a, b) => a - b)[ROUNDS / 4])
  return app / bare
}

/** Returns the ms until the form is painted and the page is idle enough to take a tap. Nothing is cached. */
async function opening(browser: Browser, address: string) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 } })
  const page = await context.newPage()
  const processor = await context.newCDPSession(page)
  await processor.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  await page.addInitScript(() => {
    // With a debugger attached, as here, a message makes the browser parse the whole script again.
    console.info = () => {}
    const usable = new Promise((resolve) => {
      new MutationObserver((_, observer) => {
        if (!document.querySelector('form button[type=submit]')) return
        observer.disconnect()
        // The next frame may begin before the form is painted, the one after it can't.
        requestAnimationFrame(() =>
          requestAnimationFrame(() => setTimeout(() => resolve(performance.now()))),
        )
      }).observe(document, { childList: true, subtree: true })
    })
    Object.assign(window, { usable })
  })
  await page.goto(address, { waitUntil: 'commit' })
  // Playwright's own ways to wait run a large script in the page, which would delay the form.
  const { result } = await processor.send('Runtime.evaluate', {
    expression: 'usable',
    awaitPromise: true,
    returnByValue: true,
  })
  await context.close()
  return result.value
}
