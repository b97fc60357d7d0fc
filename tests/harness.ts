import { randomUUID } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import { test as base, expect, type Locator, type Page } from '@playwright/test'
import { toDataURL } from 'qrcode'
import type { Control, ControlReply, Fault } from '../server/testing/control'
import { LONGEST_ECHO } from '../src/platform/typedScans'
import type { Path, Request } from '../src/records'
import { startPhone } from './phone/phone'
import type { Platform, WebView } from './phone/webView'

export { expect }

export const middleOf = (target: Locator) =>
  target.evaluate((element) => {
    const { left, right, top, bottom } = element.getBoundingClientRect()
    return { x: (left + right) / 2, y: (top + bottom) / 2 }
  })

// These two run in the page.
const broadcast = (text: string) => (window as unknown as WebView).tellListeners('listen', { text })
const film = (picture: string) => (window as unknown as WebView).film(picture)

/** The app on one phone, with servers of its own. */
export class App {
  constructor(
    readonly page: Page,
    private readonly phone?: Platform,
  ) {}

  /** The page that the user sees, once it has opened. The pages below it stay in the document. */
  get front() {
    return this.page.locator('.screen-page[data-front][aria-busy=false]')
  }

  async login(account = 'demo', password = 'demo') {
    await this.page.goto('/')
    await this.page.getByPlaceholder('请输入您的登录账号').fill(account)
    await this.page.getByPlaceholder('请输入您的登录密码').fill(password)
    await this.page.getByRole('button', { name: '登录', exact: true }).click()
  }

  /** Signs in and opens a page by its address, such as /pages/Company/Warehouse. */
  async open(address: string, account = 'demo') {
    // Between two addresses of the gallery, the browser wouldn't load anything.
    await this.page.goto('about:blank')
    await this.page.goto(`/tests/gallery/?account=${account}#${address.slice(1)}`)
  }

  private lastScan = { text: '', end: 0 }

  /** Scans with the camera of an iPhone, the scanner of a handheld, or one that types into a browser. */
  async scan(text: string) {
    await this.front.waitFor()
    // The app ignores a code that is repeated this soon, as an echo of the scanner.
    const echoEnd = this.lastScan.end + LONGEST_ECHO + 50
    if (text === this.lastScan.text) await wait(Math.max(0, echoEnd - Date.now()))
    if (this.phone === 'ios') await this.film(text)
    else if (this.phone) await this.page.evaluate(broadcast, text)
    else await this.type(text)
    this.lastScan = { text, end: Date.now() }
  }

  private async film(text: string) {
    const camera = this.page.getByRole('dialog', { name: '扫码', exact: true })
    await this.front.getByRole('button', { name: '扫描' }).click()
    await camera.waitFor()
    await this.page.evaluate(film, await toDataURL(text))
    await camera.waitFor({ state: 'hidden' })
  }

  /** Types a key every 2 ms by its timestamps, however busy this machine is. */
  private async type(text: string) {
    const keyboard = await this.page.context().newCDPSession(this.page)
    const start = Date.now() / 1000
    const keys = [...text, 'Enter'].flatMap((key, index) => {
      const timestamp = start + index * 0.002
      return [
        { type: 'keyDown' as const, key, text: key === 'Enter' ? '\r' : key, timestamp },
        { type: 'keyUp' as const, key, timestamp },
      ]
    })
    await Promise.all(keys.map((key) => keyboard.send('Input.dispatchKeyEvent', key)))
    await keyboard.detach()
  }

  /** Taps twice at the same place within 0.1 s, however busy this machine is; or more often. */
  async doubleTap(target: Locator, taps = 2) {
    await target.click({ trial: true })
    const point = await middleOf(target)
    const finger = await this.page.context().newCDPSession(this.page)
    const start = Date.now() / 1000
    const touch = (type: 'touchStart' | 'touchEnd', delay: number) => {
      const touchPoints = type === 'touchStart' ? [point] : []
      const timestamp = start + delay
      return finger.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp })
    }
    const starts = Array.from({ length: taps }, (_, tap) => tap * 0.07)
    await Promise.all(
      starts.flatMap((start) => [touch('touchStart', start), touch('touchEnd', start + 0.03)]),
    )
    await finger.detach()
  }

  /** Injects faults into the next calls of their paths. */
  injectFaults = (...faults: Fault[]) => this.control({ faults })

  /** Returns the requests that the app has sent to a path, oldest first. */
  async calls<P extends Path>(path: P): Promise<Request<P>[]> {
    const { calls } = await this.control({})
    return calls
      .filter((call) => call.path.toLowerCase() === path.toLowerCase())
      .map(({ request }) => request as Request<P>)
  }

  async control(order: Control): Promise<ControlReply> {
    const reply = await this.page.request.post('/stand-in/control', { data: order })
    return reply.json()
  }

  /** Saves a screenshot in test-results/screenshots. */
  screenshot = (name: string) =>
    this.page.screenshot({ path: `test-results/screenshots/${name}.png` })
}

export interface Manner {
  /** Whether the servers answer as described in server/testing/variantServers.ts. */
  variantServers: boolean
  /** The phone on which the app is installed; without one, it runs in a browser. */
  phone?: Platform
}

export const test = base.extend<{ app: App } & Manner>({
  variantServers: [false, { option: true }],
  phone: [undefined, { option: true }],
  app: async ({ page, context, baseURL, variantServers, phone }, use) => {
    const value = `${variantServers ? 'variant-' : ''}${randomUUID()}`
    await context.addCookies([{ name: 'world', value, url: baseURL }])
    const errors: string[] = []
    page.on('pageerror', (error) => errors.push(error.stack ?? error.message))
    if (phone) await startPhone(page, phone)
    await use(new App(page, phone))
    expect(errors, 'errors that nobody caught').toEqual([])
  },
})
