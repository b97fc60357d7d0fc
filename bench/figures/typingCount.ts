import type { Browser } from '@playwright/test'
import { undisturbed } from '../opening'
import { site } from '../site'

const ROUNDS = 4
const KEYS = 20
const SLOWDOWN = 6

export const name = 'Time of a key in the count of a check with 300 lines, against one with 3'
export const bound = 1.5

export async function measure(browser: Browser) {
  const times: number[][] = [[], []]
  for (let round = 0; round < ROUNDS; round++)
    for (const [index, lines] of [3, 300].entries())
      times[index].push(...(await typing(browser, lines)))
  const [few, many] = times.map(undisturbed)
  return many / few
}

/** Returns the milliseconds from each key press until the page has been repainted. */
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
  return times
}
