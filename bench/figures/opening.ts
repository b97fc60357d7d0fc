import type { Browser } from '@playwright/test'
import { median } from '../median'
import { site } from '../site'

const ROUNDS = 15
const SLOWDOWN = 6

export const name = 'Time from opening to a usable login form, against a bare form of Vue and Vant'
export const bound = 1.3

export async function measure(browser: Browser) {
  const pages = [await site('index.html'), await site('bench/empty/index.html')]
  const times: number[][] = [[], []]
  for (let round = 0; round < ROUNDS; round++)
    for (const [index, address] of pages.entries())
      times[index].push(await opening(browser, address))
  const [app, bare] = times.map(median)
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
        requestAnimationFrame(() => setTimeout(() => performance.mark('usable'))),
      )
    }).observe(document, { childList: true, subtree: true })
  })
  await page.goto(address)
  const mark = await page.waitForFunction(
    () => performance.getEntriesByName('usable')[0]?.startTime,
  )
  const time = await mark.jsonValue()
  await context.close()
  return time
}
