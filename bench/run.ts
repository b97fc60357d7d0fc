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

/** Prints a line for each figure, or for those whose file names hold a text; tells whether all are good. */
export async function run(part = '') {
  const browser = await chromium.launch({ executablePath: findChromium() })
  let isGood = true
  for (const [file, { name, bound, measure }] of Object.entries(figures)) {
    if (!file.includes(part)) continue
    const value = await measure(browser)
    console.log(`${value <= bound ? '✓' : '✗'} ${name}: ${value.toFixed(2)} (at most ${bound})`)
    isGood &&= value <= bound
  }
  await browser.close()
  return isGood
}
