import type { Browser, Page } from '@playwright/test'
import { median } from '../median'
import { site } from '../site'

type Kind =
  'producing' | 'shipping' | 'shippingSeveral' | 'returning' | 'mixed' | 'transferring' | 'counting'

const ROUNDS = 20
/** A box and its ten bags. */
const BOX = 11

/** Opens a scanning screen in a browser profile of its own, with a task of this many codes. */
async function openScanning(browser: Browser, kind: Kind, codes: number) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 } })
  const page = await context.newPage()
  await page.goto(`${await site('bench/collecting/index.html')}#${kind}/${codes}`)
  if (kind === 'producing') await page.getByText(`${codes}/`).waitFor()
  else if (['mixed', 'transferring', 'counting'].includes(kind))
    await page.getByRole('heading', { name: `${codes}` }).waitFor()
  else {
    // The codes are spread evenly over fifty lines. The first one takes the scans.
    await page
      .getByText(`${codes / 50}/`)
      .first()
      .click()
    await page.getByText('收起采集').waitFor()
  }
  await page.evaluate((count) => window.timeScans(count), BOX)
  return page
}

const scan = (page: Page) => page.evaluate((count) => window.timeScans(count), BOX)
const insertBare = (page: Page) => page.evaluate((count) => window.timeBareInserts(count), BOX)

/** Returns the median time of one function relative to the other, measured in turns. */
async function ratio(one: () => Promise<number[]>, other: () => Promise<number[]>) {
  const times: number[][] = [[], []]
  for (let round = 0; round < ROUNDS; round++) {
    times[0].push(...(await one()))
    times[1].push(...(await other()))
  }
  return median(times[0]) / median(times[1])
}

export const largeAgainstSmall =
  (kind: Kind, few = 100, many = 100_000) =>
  async (browser: Browser) => {
    const large = await openScanning(browser, kind, many)
    const small = await openScanning(browser, kind, few)
    const result = await ratio(
      () => scan(large),
      () => scan(small),
    )
    for (const page of [large, small]) await page.context().close()
    return result
  }

export const scanAgainstInsert = (kind: Kind) => async (browser: Browser) => {
  const page = await openScanning(browser, kind, 1000)
  const result = await ratio(
    () => scan(page),
    () => insertBare(page),
  )
  await page.context().close()
  return result
}
