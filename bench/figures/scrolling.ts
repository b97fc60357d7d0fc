import type { Browser } from '@playwright/test'
import { site } from '../site'

const ROWS = 1000
const SLOWDOWN = 6

export const name = 'Frames over 50 ms in 100, while a list of 1,000 rows scrolls 1,000 px a second'
export const bound = 5

export async function measure(browser: Browser) {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 } })
  await page.route('**/api/Customer/QureyCustomers', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    const { ArrayData } = reply.ResData
    reply.ResData.ArrayData = Array.from({ length: ROWS }, (_, ID) => ({
      ...ArrayData[ID % ArrayData.length],
      ID,
    }))
    await route.fulfill({ response, json: reply })
  })
  await page.goto(`${await site('tests/gallery/index.html')}#PagedList`)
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

/** Scrolls for eight seconds and gives the milliseconds that each frame took. */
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
