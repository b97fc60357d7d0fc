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
    new MutationObserver((_, observer) => {
      if (!document.querySelector('form button[type=submit]')) return
      observer.disconnect()
      // The next frame may begin before the form is painted, the one after it can't.
      requestAnimationFrame(() =>
        requestAnimationFrame(() => setTimeout(() => console.log('usable', performance.now()))),
      )
    }).observe(document, { childList: true, subtree: true })
  })
  // Waiting for an element would run a large script of Playwright in the page, and delay the form.
  const usable = page.waitForEvent('console', (message) => message.text().startsWith('usable'))
  await page.goto(address, { waitUntil: 'commit' })
  const [, time] = (await usable).text().split(' ')
  await context.close()
  return Number(time)
}
