import type { Browser } from '@playwright/test'
import { site } from '../site'

const ROWS = 1000
const LINES = 5
const SLOWDOWN = 6

export const name =
  'Frames over 50 ms in 100, while 1,000 bills of five lines scroll 1,000 px a second'
export const bound = 5

export async function measure(browser: Browser) {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.route('**/api/Bill/QueryProductStorageCheckBillsIncludeItems', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    const [bill] = reply.ResData.ArrayData
    const Items = Array.from({ length: LINES }, () => bill.Items[0])
    reply.ResData.ArrayData = Array.from({ length: ROWS }, () => ({ ...bill, Items }))
    await route.fulfill({ response, json: reply })
  })
  await page.goto(`${await site('tests/gallery/index.html')}#pages/Product/ProductStorageCheck`)
  await page
    .locator('.card')
    .nth(ROWS - 1)
    .waitFor()
  const processor = await page.context().newCDPSession(page)
  await processor.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  const frames = await page.locator('[data-front] .screen-content').evaluate(scroll)
  await page.close()
  return (100 * frames.filter((time) => time > 50).length) / frames.length
}

/** Scrolls for eight seconds and returns the duration of each frame in milliseconds. */
function scroll(list: Element) {
  return new Promise<number[]>((done) => {
    const frames: number[] = []
    const start = performance.now()
    let last = start
    requestAnimationFrame(function next(now) {
      frames.push(now - last)
      last = now
      list.scrollTop = now - start
      if (now - start < 8000) requestAnimationFrame(next)
      else done(frames)
    })
  })
}
