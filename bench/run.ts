import { type Browser, chromium } from '@playwright/test'
import { findChromium } from '../scripts/chromium.mjs'

/** The exports of each file in `figures`. */
interface Figure {
  name: string
  /** The highest acceptable value. */
  bound: number
  measure(browser: Browser): Promise<number>
}

const figures = import.meta.glob<Figure>('./figures/*.ts', { eager: true })

/** Prints a line for each figure whose file name contains `part`, and returns whether all are acceptable. */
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
