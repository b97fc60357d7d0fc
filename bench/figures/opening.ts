import type { Browser } from '@playwright/test'
import { openingTimer, undisturbed } from '../opening'
import { site } from '../site'

const ROUNDS = 32
const SLOWDOWN = 6

export const name = 'Time from opening to a usable login form, against a bare form that looks alike'
export const bound = 1.3

export async function measure(browser: Browser) {
  const pages = [await site('index.html'), await site('bench/empty/index.html')]
  const times: number[][] = [[], []]
  for (let round = 0; round < ROUNDS; round++)
    for (const [index, address] of pages.entries())
      times[index].push(await opening(browser, address))
  const [app, bare] = times.map(undisturbed)
  return app / bare
}

/** Returns the ms until the form can be used. Nothing is cached. */
async function opening(browser: Browser, address: string) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 } })
  const page = await context.newPage()
  const processor = await context.newCDPSession(page)
  await processor.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  const open = await openingTimer(page, 'form button[type=submit]')
  const time = await open(address)
  await context.close()
  return time
}
