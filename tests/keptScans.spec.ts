import { setTimeout as wait } from 'node:timers/promises'
import type { Locator } from '@playwright/test'
import { openingCode } from '../server/company/goods'
import { readCode } from '../src/records/codeLayout'
import { type App, expect, test } from './harness'
import { label, startCollecting } from './inCollect/steps'
import { openBills, otherCustomer, startReturn, startSeveral } from './outCollect/steps'
import { answer, button, openEntry, openGranted, scanAndTap } from './steps'

type Find = (app: App) => Locator

interface Kind {
  start(app: App): Promise<unknown>
  /** Opens the same screen again after Back. */
  reopen(app: App): Promise<unknown>
  /** Prepares the screen for the next codes. */
  prepare?(app: App): Promise<unknown>
  /** Returns nine codes to scan in one go. */
  codes(round: number): string[]
  /** A code that is refused; by default, that of a storage place. */
  wrong?: string
  /** Finds the element that shows how many codes are stored. */
  count: Find
  /** What to tap while the codes wait. */
  taps: Find[]
}

const nine = (Level: number) => (round: number) =>
  Array.from({ length: 9 }, (_, number) => label(Level, 100 + round * 9 + number))

const named =
  (name: string): Find =>
  (app) =>
    button(app, name)
/** Also finds a line behind a popup, which screen readers don't. */
const goods =
  (name: string): Find =>
  ({ front }) =>
    front.getByRole('button', { name, includeHidden: true })
const field =
  (placeholder: string): Find =>
  ({ front }) =>
    front.getByPlaceholder(placeholder)
const menu = named('更多选项')

const collected: Find = ({ front }) => front.locator('.total strong')
const heading: Find = ({ front }) => front.locator('h2 b')
const cookies: Find = (app) => goods('核桃桃酥')(app).locator('b')

const goOn = (app: App) => button(app, '继续采集').click()
const openCookies = async (app: App) => {
  const line = goods('核桃桃酥')(app)
  if ((await line.getAttribute('aria-expanded')) === 'false') await line.click()
}
const byAddress = (address: string) => {
  const open = (app: App) => app.open(address)
  return { start: open, reopen: open }
}

/** Makes the servers look up each code, more slowly than a scanner reads the next one. */
async function checkSlowly(app: App) {
  await app.control({ settings: { OutRealTimeCheck: '1' } })
  await app.page.route('**/RealTimeCheckCode', async (route) => {
    await wait(1500)
    const { Code } = route.request().postDataJSON()
    const ResData = { ProductNum: readCode(Code).ProductNum }
    await route.fulfill({ json: { ResCode: 0, ResDesc: '', ResData } })
  })
}

const kinds: Record<string, Kind> = {
  'production, level by level': {
    start: (app) => startCollecting(app),
    reopen: goOn,
    codes(round) {
      const bag = (number: number) => label(1, 100 + round * 6 + number)
      const box = (number: number) => label(2, 100 + round * 2 + number)
      const boxes = [bag(0), bag(1), bag(2), box(0), bag(3), bag(4), bag(5), box(1)]
      return [...boxes, label(3, 100 + round)]
    },
    count: collected,
    taps: [menu],
  },
  'production with set labels': {
    start: (app) => startCollecting(app, '套标签码'),
    reopen: goOn,
    codes: nine(3),
    count: collected,
    taps: [menu],
  },
  'a shipment line by line': {
    async start(app) {
      await checkSlowly(app)
      await app.login()
      await openEntry(app, '采集配置')
      await app.front.getByRole('switch', { name: '数量严格匹配' }).click()
      await app.page.goBack()
      await openEntry(app, '销售采集')
      await openBills(app)
      await app.front.getByRole('article').filter({ hasText: otherCustomer }).last().click()
      await app.page.getByRole('button', { name: '同步为精确采集任务' }).click()
      await answer(app, '确认同步')
      await answer(app, '返回')
      await button(app, '精确采集').click()
      await expect(app.front.getByText('已开启实时校验')).toBeVisible()
    },
    reopen: goOn,
    prepare: openCookies,
    codes: nine(2),
    count: cookies,
    taps: [menu, goods('绿豆饼')],
  },
  'several shipments at once': {
    start: startSeveral,
    async reopen(app) {
      await button(app, '批量操作').click()
      await app.front.getByText('全选').click()
      await button(app, '批量采集').click()
    },
    prepare: openCookies,
    codes: nine(2),
    count: cookies,
    taps: [({ front }) => front.locator('.customer').last(), goods('绿豆饼'), menu],
  },
  'a mixed shipment': {
    async start(app) {
      await checkSlowly(app)
      await app.open('/pages/Collect/OutCollect')
      await button(app, '混扫出库').click()
      await app.front.getByRole('radio').first().click()
      await expect(app.front.getByText('已开启实时校验')).toBeVisible()
    },
    reopen: goOn,
    codes: nine(2),
    count: heading,
    taps: [menu, field('选择销售客户'), named('手动输入数码')],
  },
  'a return line by line': {
    start: (app) => startReturn(app),
    reopen: goOn,
    codes: (round) => nine(1)(round).map((code) => code.replace('1001', '1003')),
    count: (app) => goods('绿豆饼')(app).locator('b'),
    // The line closes after two codes, so there is nothing to tap.
    taps: [],
  },
  'a mixed return': {
    async start(app) {
      await app.open('/pages/Collect/ProductRevokeInCollect')
      await button(app, '混扫入库').click()
    },
    async reopen(app) {
      await answer(app, '稍后选择')
      await goOn(app)
    },
    codes: nine(2),
    count: heading,
    taps: [field('选择退货客户'), named('手动输入数码')],
  },
  'goods on their way to another customer': {
    ...byAddress('/pages/Collect/DoScanMixCodes2Transfer'),
    codes: nine(2),
    count: heading,
    taps: [field('选择客户'), named('手动录入')],
  },
  'a bill of scanned stock': {
    ...byAddress('/pages/Product/CreateProductStorageScanBrokenBill'),
    codes: nine(2),
    count: heading,
    taps: [menu],
  },
  'broken goods, each looked up': {
    async start(app) {
      await app.page.route('**/QueryCodeInfo', async (route) => {
        await wait(1500)
        await route.continue()
      })
      await app.open('/pages/Collect/CollectProductBreakage')
    },
    reopen: (app) => app.open('/pages/Collect/CollectProductBreakage'),
    codes: (carton) => [
      ...[0, 1, 2, 3, 4, 5].map((bag) => openingCode(0, carton, 1, bag)),
      ...[openingCode(0, carton, 2, 0), openingCode(0, carton, 2, 1), openingCode(0, carton, 3)],
    ],
    count: ({ front }) => front.locator('.tip'),
    taps: [named('录入')],
  },
  'packs that are activated': {
    ...byAddress('/pages/Sale/ActivationPreCollectionToSale'),
    codes: nine(1),
    count: ({ front }) => front.locator('.count b'),
    taps: [named('手动录入'), ({ front }) => front.getByText('销售信息')],
  },
  'a transfer that was applied for': {
    start: (app) => openGranted(app),
    reopen: (app) => openGranted(app),
    codes: nine(3),
    wrong: label(2, 1),
    count: heading,
    taps: [menu, named('手动输入数码')],
  },
}

/** Closes everything that is open over the page. */
async function closeAll({ front, page }: App) {
  const open = front
    .getByRole('alertdialog')
    .or(front.getByRole('dialog'))
    .filter({ visible: true })
  for (let count = await open.count(); count > 0; count--) {
    await page.goBack()
    await expect(open).toHaveCount(count - 1)
  }
}

for (const [name, kind] of Object.entries(kinds))
  test(`${name}: each code is stored, or refused by its number, whatever is done next`, async ({
    app,
    page,
  }) => {
    const { codes, wrong = 'is.200000001000', count, taps } = kind
    const stored = async () => Number(/\d+/.exec(await count(app).innerText())?.[0] ?? 0)
    const refused = async (scanned: string[]) => {
      const notices = (await page.getByRole('alertdialog').allInnerTexts()).join()
      return scanned.filter((code) => notices.includes(code)).length
    }

    await kind.start(app)
    await expect(count(app)).toBeVisible()
    for (const [round, tap] of taps.entries()) {
      await kind.prepare?.(app)
      const before = await stored()
      const [first, second, third, ...rest] = codes(round)
      const scanned = [first, second, third, wrong, ...rest]
      await scanAndTap(app, scanned, tap(app))
      await expect.poll(async () => (await stored()) - before + (await refused(scanned))).toBe(10)
      expect(await refused([wrong])).toBe(1)
      await closeAll(app)
    }

    await kind.prepare?.(app)
    const before = await stored()
    const last = codes(taps.length)
    const path = await app.front.getAttribute('data-path')
    await scanAndTap(app, last, 'Back')
    const left = page.locator(`.screen-page[data-front]:not([data-path="${path}"])`)
    await expect(left.or(page.getByRole('alertdialog')).first()).toBeVisible()
    const missing = await refused(last)
    if (missing) {
      await closeAll(app)
      await page.goBack()
    }
    await kind.reopen(app)
    await expect.poll(stored).toBe(before + last.length - missing)
  })
