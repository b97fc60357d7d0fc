import type { Browser } from '@playwright/test'
import { BOX, openScanning } from '../collecting/screen'
import { median } from '../median'

const ROUNDS = 20

export const name = 'Time of a scan, against a bare committed insert of its row'
export const bound = 3

export async function measure(browser: Browser) {
  const page = await openScanning(browser, 1000)
  const scans: number[] = []
  const inserts: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    scans.push(...(await page.evaluate((count) => window.timeScans(count), BOX)))
    inserts.push(...(await page.evaluate((count) => window.timeBareInserts(count), BOX)))
  }
  await page.context().close()
  return median(scans) / median(inserts)
}
