import type { Browser } from '@playwright/test'
import { site } from '../site'

const LINES = 5
const SLOWDOWN = 6
/** In ms. */
const SCROLLING = 8000

export const name =
  'Processor time of a page while 1,000 bills of five lines scroll, against 100 bills'
export const bound = 2

export async function measure(browser: Browser) {
  const [few, many] = [await scrolling(browser, 100), await scrolling(browser, 1000)]
  return many / few
}

/** Returns the seconds for which the page keeps the processor busy while its list scrolls 1,000 px a second. */
async function scrolling(browser: Browser, rows: number) {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.route('**/api/Bill/QueryProductStorageCheckBillsIncludeItems', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    const [bill] = reply.ResData.ArrayData
    const Items = Array.from({ length: LINES }, () => bill.Items[0])
    reply.ResData.ArrayData = Array.from({ length: rows }, () => ({ ...bill, Items }))
    await route.fulfill({ response, json: reply })
  })
  await page.goto(`${await site('tests/gallery/index.html')}#pages/Product/ProductStorageCheck`)
  await page
    .locator('.card')
    .nth(rows - 1)
    .waitFor()
  const processor = await page.context().newCDPSession(page)
  await processor.send('Performance.enable')
  await processor.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  const busyTime = async () => {
    const { metrics } = await processor.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN
  }
  const before = await busyTime()
  await page.locator('[data-front] .screen-content').evaluate(scroll, SCROLLING)
  const taken = (await busyTime()) - before
  await page.close()
  return taken
}

function scroll(list: Element, duration: number) {
  return new Promise<void>((done) => {
    const start = performance.now()
    requestAnimationFrame(function next(now) {
      list.scrollTop = now - start
      if (now - start < duration) requestAnimationFrame(next)
      else done()
    })
  })
}
