import { type Browser, chromium } from '@playwright/test'
import { findChromium } from '../scripts/chromium.mjs'

/** A file in `figures` exports these. */
interface Figure {
  name: string
  /** The highest value that is still good. */
  bound: number
  measure(browser: Browser): Promise<number>
}

const figures = import.meta.glob<Figure>('./figures/*.ts', { eager: true })

/** Prints a line for each figure; tells whether all keep within their bounds. */
export async function run() {
  const browser = await chromium.launch({ executablePath: findChromium() })
  let isGood = true
  for (const { name, bound, measure } of Object.values(figures)) {
    const value = await measure(browser)
    console.log(`${value <= bound ? '✓' : '✗'} ${name}: ${value.toFixed(2)} (at most ${bound})`)
    isGood &&= value <= bound
  }
  await browser.close()
  return isGood
}
