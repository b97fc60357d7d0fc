import type { Browser } from '@playwright/test'
import { median } from '../median'
import { site } from '../site'

const KEYS = 41
const SLOWDOWN = 6

export const name = 'Time of a key in the count of a check with 300 lines, against one with 3'
export const bound = 1.5

export async function measure(browser: Browser) {
  const [few, many] = [await typing(browser, 3), await typing(browser, 300)]
  return many / few
}

/** Returns the milliseconds from a key press until the page has been repainted. */
async function typing(browser: Browser, lines: number) {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.goto(`${await site('bench/bill/index.html')}#${lines}`)
  const field = page.getByLabel('实际数量').first()
  await field.waitFor()
  const processor = await page.context().newCDPSession(page)
  await processor.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  const times = await field.evaluate(async (element, keys) => {
    const input = element as HTMLInputElement
    const taken: number[] = []
    input.focus()
    for (let key = 0; key < keys; key++) {
      const begin = performance.now()
      input.value = String(key)
      input.dispatchEvent(new Event('input', { bubbles: true }))
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
      taken.push(performance.now() - begin)
    }
    return taken
  }, KEYS)
  await page.close()
  return median(times)
}
