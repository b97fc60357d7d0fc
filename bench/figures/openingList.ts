import type { Browser, Page } from '@playwright/test'
import { median } from '../median'
import { site } from '../site'

const ROUNDS = 9
const SLOWDOWN = 6

export const name =
  'Time from a tap on a menu entry to the first row, against the list on an empty page'
export const bound = 1.5

export async function measure(browser: Browser) {
  const addresses = [await site('index.html'), await site('bench/list/index.html')]
  const times: number[][] = [[], []]
  for (let round = 0; round < ROUNDS; round++)
    for (const [index, address] of addresses.entries())
      times[index].push(await opening(browser, address, index === 0))
  const [app, bare] = times.map(median)
  return app / bare
}

async function toMenus(page: Page) {
  await page.getByPlaceholder('请输入您的登录账号').fill('demo')
  await page.getByPlaceholder('请输入您的登录密码').fill('demo')
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByRole('button', { name: '应用' }).click()
  await page.getByText('企业资料', { exact: true }).click()
}

async function opening(browser: Browser, address: string, isApp: boolean) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 } })
  const page = await context.newPage()
  await page.goto(address)
  if (isApp) await toMenus(page)
  const entry = page.locator('[data-front]').getByText('库房管理', { exact: true })
  await entry.waitFor()
  // Wait for Home's own requests.
  await page.waitForLoadState('networkidle')
  const processor = await context.newCDPSession(page)
  await processor.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  await page.evaluate(() => {
    addEventListener('click', () => performance.mark('tap'), { capture: true, once: true })
    new MutationObserver((_, observer) => {
      if (!document.querySelector('.record-card')) return
      observer.disconnect()
      requestAnimationFrame(() => setTimeout(() => performance.measure('opening', 'tap')))
    }).observe(document, { childList: true, subtree: true })
  })
  await entry.click()
  const measured = await page.waitForFunction(
    () => performance.getEntriesByName('opening')[0]?.duration,
  )
  const time = await measured.jsonValue()
  await context.close()
  return time
}
