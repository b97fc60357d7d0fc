import type { Browser } from '@playwright/test'
import { site } from '../site'

/** A box with its ten bags. */
export const BOX = 11

/** The scanning screen with a task of so many codes, in a browser profile of its own. */
export async function openScanning(browser: Browser, codes: number) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 } })
  const page = await context.newPage()
  await page.goto(`${await site('bench/collecting/index.html')}#${codes}`)
  await page.getByText(`${codes}/`).waitFor()
  await page.evaluate((count) => window.timeScans(count), BOX)
  return page
}
