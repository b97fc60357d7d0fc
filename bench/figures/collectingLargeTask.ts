import type { Browser } from '@playwright/test'
import { BOX, openScanning } from '../collecting/screen'
import { median } from '../median'

const ROUNDS = 20

export const name = 'Time of a scan in a task with 100,000 codes, against one with 100 codes'
export const bound = 1.2

export async function measure(browser: Browser) {
  const pages = [await openScanning(browser, 100_000), await openScanning(browser, 100)]
  const times: number[][] = [[], []]
  for (let round = 0; round < ROUNDS; round++)
    for (const [index, page] of pages.entries())
      times[index].push(...(await page.evaluate((count) => window.timeScans(count), BOX)))
  for (const page of pages) await page.context().close()
  const [large, small] = times.map(median)
  return large / small
}
