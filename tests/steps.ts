import type { Browser, Locator } from '@playwright/test'
import type { Path, Reply, Request } from '../src/records'
import { App, expect, middleOf } from './harness'
import type { WebView } from './phone/webView'

/** Opens the app on another phone, with the same servers. */
export async function openOnOtherPhone({ page }: App, browser: Browser) {
  const context = await browser.newContext()
  await context.addCookies(await page.context().cookies())
  return new App(await context.newPage())
}

/** Opens a menu entry, by the names of its menu and its own. The first menu is open already. */
export async function openEntry(app: App, ...names: string[]) {
  await app.page.getByRole('button', { name: '应用' }).click()
  for (const name of names) await button(app, name).click()
}

export const button = ({ front }: App, name: string) =>
  front.getByRole('button', { name, exact: true })

export const answer = ({ page }: App, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name }).click()

/** Shown in place of the submit buttons. */
export const unansweredNotice = ({ front }: App) =>
  front.getByRole('region', { name: '上次提交没有收到答复' }).last()

/** Lets the time pass in which slow servers may still carry out a request. */
export const outwaitServers = ({ page }: App) => page.clock.setSystemTime(Date.now() + 3 * 60_000)

/** Returns to the open page at another time, such as "2026-03-03T00:10". */
export async function returnAt({ page }: App, time: string) {
  await page.clock.setSystemTime(`${time}+08:00`)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
}

/** Taps where a button is now, whatever takes its place, like somebody who is tired of waiting. */
export async function tapSteadily({ page }: App, target: Locator, gap: number, taps: number) {
  const { x, y } = await middleOf(target)
  for (let tap = 0; tap < taps; tap++) {
    await page.touchscreen.tap(x, y)
    await page.waitForTimeout(gap)
  }
}

export const chooseInNotice = (app: App, name: string) =>
  unansweredNotice(app).getByRole('button', { name }).click()

/** Scans codes one after the other, as fast as a scanner types. */
export async function scan(app: App, ...codes: string[]) {
  for (const code of codes) await app.scan(code)
}

/** Scans codes at once, faster than one can be stored, however busy this machine is. */
export const scanAtOnce = (app: App, ...codes: string[]) => scanAndTap(app, codes)

/** Like `scanAtOnce`, with a tap or Back right after it, before any of the codes is stored. */
export async function scanAndTap(app: App, texts: string[], tap?: Locator | 'Back') {
  const { page } = app
  const target = tap === 'Back' ? tap : await tap?.elementHandle()
  const isDone = await page.evaluate(
    ([texts, target]) => {
      if (target instanceof Element && !target.isConnected) return false
      const timeStamp = { value: performance.now() }
      const { tellListeners } = window as unknown as Partial<WebView>
      for (const text of texts) tellListeners?.('listen', { text })
      for (const key of texts.flatMap((text) => [...text, 'Enter'])) {
        const event = new KeyboardEvent('keydown', { key, bubbles: true })
        document.body.dispatchEvent(Object.defineProperties(event, { timeStamp }))
      }
      if (target === 'Back') history.back()
      else (target as HTMLElement | undefined)?.click()
      return true
    },
    [texts, target] as const,
  )
  // The element was replaced after it had been found.
  if (!isDone) await scanAndTap(app, texts, tap)
}

export async function chooseAction(app: App, name: string) {
  await button(app, '更多选项').click()
  await app.front.getByRole('dialog').getByRole('button', { name, exact: true }).click()
}

/** Also finds cards behind a popup, which screen readers don't. */
export const card = ({ front }: App, name: string) =>
  front.getByRole('article', { includeHidden: true }).filter({ hasText: name })

/** Chooses an action for a record. */
export const choose = ({ page }: App, name: string | RegExp) =>
  page.getByRole('dialog').getByRole('button', { name }).click()

/** The dialog that was opened last. */
export const sheet = ({ front }: App) => front.getByRole('dialog').last()

/** Opens the list of a field and chooses a row; the first one by default. */
export async function chooseFrom(app: App, field: string, row: string | RegExp = '') {
  await app.front.getByPlaceholder(field).click()
  await sheet(app).getByRole('radio', { name: row }).first().click()
}

/** Returns the balance of the account that most payments are made from. */
export async function balance(app: App) {
  await app.open('/pages/Company/StoreAccounts')
  const text = await card(app, '清河农商银行基本户').innerText()
  const [, amount] = /账户余额：\s*¥([\d.,]+)/.exec(text) ?? []
  expect(amount, text).toBeTruthy()
  return Number(amount.replaceAll(',', ''))
}

/** Opens the screen that scans goods for an approved application of another organisation. */
export async function openGranted(app: App, account?: string) {
  const { state } = await app.control({ state: 'applicationNumbers' })
  const [, BillNo] = state as string[]
  await app.open(
    `/pages/Product/CreateProductStorageScanTransferBillFromApply?BillNo=${BillNo}`,
    account,
  )
}

/** Closes a comparison that shows other goods than were asked for. Nobody scans before it has closed. */
export async function leaveComparison({ front }: App) {
  const back = front.getByRole('button', { name: '采集结果与单据项目不匹配' })
  await back.click()
  await expect(back).toBeHidden()
}

/** Returns a function that calls the servers from another device of the company. */
export async function otherDevice({ page }: App) {
  async function post<P extends Path>(path: P, data: Request<P>, token = ''): Promise<Reply<P>> {
    const reply = await page.request.post(path, { data, headers: { 'X-Token': token } })
    const { ResCode, ResDesc, ResData } = await reply.json()
    expect(ResCode, ResDesc).toBe(0)
    return ResData
  }
  const other = { AccountName: 'demo', AccountPwd: 'demo', DeviceID: 'other', DeviceName: '' }
  const { Token } = await post('/api/StoreAccount/login', other)
  return <P extends Path>(path: P, data: Request<P>) => post(path, data, Token)
}
