import type { Browser, Locator, Page } from '@playwright/test'
import { openingTimer, undisturbed } from '../opening'
import { site } from '../site'

/** Even the smaller number fills a list as far as it is rendered initially. */
const [FEW, MANY] = [100, 1000]
/** Each round submits one of the open tasks. */
const ROUNDS = 9
const OPENINGS = 24
const SLOWDOWN = 4

/** Opens a device on which this many tasks were finished. */
async function openDevice(browser: Browser, finished: number) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 } })
  const page = await context.newPage()
  const address = await site('bench/years/index.html')
  await page.goto(address)
  await page.getByPlaceholder('请输入您的登录账号').fill('demo')
  await page.getByPlaceholder('请输入您的登录密码').fill('demo')
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByRole('button', { name: '应用' }).waitFor()
  await page.goto(`${address}?finished=${finished}`)
  await page.waitForFunction(() => document.title === 'filled', undefined, { timeout: 600_000 })
  await page.route('**/SubmitProductInCollectTaskInfo', (route) =>
    route.fulfill({ json: { ResCode: 0, ResDesc: '', ResData: null } }),
  )
  const processor = await context.newCDPSession(page)
  await processor.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  return page
}

async function until(isDone: Locator, act: () => Promise<unknown>) {
  const begin = performance.now()
  await act()
  await isDone.waitFor()
  return performance.now() - begin
}

/** Does what people do on a device, and returns the time of each step in milliseconds. */
async function work(page: Page) {
  const front = page.locator('.screen-page[data-front][aria-busy=false]')
  const button = (name: string) => front.getByRole('button', { name, exact: true }).first()
  const menus = page.getByRole('button', { name: '应用' })
  const dialog = page.getByRole('alertdialog')
  const address = await site('bench/years/index.html')

  await page.goto(address)
  await menus.click()
  await page.waitForLoadState('networkidle')
  const openTasks = await until(button('提交'), () => button('生产采集').click())
  const finishedTasks = await until(
    front.getByText('F98').or(front.getByText('F998')).first(),
    () => front.getByText('已完成任务').click(),
  )
  await front.getByText('未完成任务').click()
  const submission = await until(dialog, () => button('提交').click())
  await dialog.getByRole('button').click()
  const scanned = front.getByRole('article').filter({ hasText: 'scan' })
  await scanned.getByRole('button', { name: '继续采集' }).click()
  await button('更多选项').waitFor()
  const scan = await page.evaluate(() => window.timeScan())
  return { openTasks, finishedTasks, submission, scan }
}

type Times = Awaited<ReturnType<typeof work>>

/** Returns the time from opening the app to its first page, relative to that on the second device. */
async function compareOpenings(devices: Page[]) {
  const address = await site('bench/years/index.html')
  const openers = await Promise.all(
    devices.map((device) => openingTimer(device, '.screen-page nav')),
  )
  const times: number[][] = devices.map(() => [])
  for (let round = 0; round < OPENINGS; round++)
    for (const [index, open] of openers.entries()) times[index].push(await open(address))
  const [many, few] = times.map(undisturbed)
  return many / few
}

async function compare(browser: Browser) {
  const devices = [await openDevice(browser, MANY), await openDevice(browser, FEW)]
  const start = await compareOpenings(devices)
  const times: Times[][] = [[], []]
  for (let round = 0; round < ROUNDS; round++)
    for (const [index, device] of devices.entries()) times[index].push(await work(device))
  for (const device of devices) await device.context().close()
  return (step: keyof Times | 'start') => {
    if (step === 'start') return start
    const [many, few] = times.map((rounds) => undisturbed(rounds.map((round) => round[step])))
    return many / few
  }
}

let compared: ReturnType<typeof compare> | undefined

/** Returns the time of a step after many finished tasks, relative to that after few. */
export const yearsAgainstWeek = (step: keyof Times | 'start') => async (browser: Browser) => {
  compared ??= compare(browser)
  return (await compared)(step)
}
