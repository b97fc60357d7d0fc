import type { Page } from '@playwright/test'
import { expect, test } from './harness'

const roles: [account: string, figures: string[], cards: string[]][] = [
  ['caiwu', ['销售额', '采购额'], ['资产情况', '客户欠款TOP', '应付欠款TOP']],
  ['cangguan', [], ['物料库存', '产品库存', '物料库预警TOP', '产品库预警TOP']],
  ['caigou', ['采购额'], []],
  ['shengchan', [], ['近半年产量', '近半年产品生产TOP', '当前生产任务进度']],
  ['xiaoshou', ['销售额'], ['近半年销售趋势', '近半年销售客户TOP']],
]

for (const [account, figures, cards] of roles) {
  test(`${account} sees the figures for their role`, async ({ app }) => {
    await app.login(account)
    await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Home')
    await expect(app.front.getByText('正在查询中....')).toBeHidden()
    for (const figure of ['销售额', '采购额']) {
      const label = app.front.getByText(`${figure}：`, { exact: true })
      await expect(label).toHaveCount(figures.includes(figure) ? 1 : 0)
    }
    await expect(app.front.locator('section.card h2')).toHaveText(cards)
    if (cards.length) await expect(app.front.locator('svg path')).not.toHaveCount(0)
    await expect(app.front.getByText('暂无数据')).toHaveCount(0)
    await app.screenshot(`home-${account}`)
  })
}

test("users are told if their device can't be registered for tasks", async ({ app, page }) => {
  const refuse = { code: -1, text: '设备数量已达上限' }
  await app.injectFaults({ path: '/api/store/SubmitStoreCollectDeviceInfo', refuse })
  await app.login()
  await expect(page.getByText(refuse.text)).toBeVisible()
})

test('the header shows another period, or stays when that fails', async ({ app }) => {
  await app.login('xiaoshou')
  const sales = app.front.locator('dd').first()
  await expect(sales).toHaveText(/^[\d.]+[kw]$/)
  const today = await sales.textContent()

  // Users are told even while a page that they have left is still loading.
  await app.injectFaults({ path: '/api/Customer/QueryStoreNotics', delay: 60_000 })
  await app.front.getByRole('button', { name: '通知' }).click()
  await app.front.getByRole('button', { name: '返回' }).click()
  // After a login, Home reads them again when the user returns to it for the first time.
  await expect.poll(() => app.calls('/api/report/DateSaleAmounts')).toHaveLength(2)
  await app.injectFaults({
    path: '/api/report/DateSaleAmounts',
    refuse: { code: -1, text: '报表正在生成' },
  })
  await app.front.getByRole('button', { name: '上月' }).click()
  await expect(app.page.getByText('报表正在生成')).toBeVisible()
  await expect(app.front.getByRole('button', { name: '今日' })).toHaveAttribute(
    'aria-pressed',
    'true',
  )
  await expect(sales).toHaveText(today ?? '')

  await app.front.getByRole('button', { name: '上月' }).click()
  await expect(sales).not.toHaveText(today ?? '')
  await app.front.getByRole('button', { name: '隐藏金额' }).click()
  await expect(sales).toHaveText('******')
})

test('a report that is refused leaves the other one to be read', async ({ app }) => {
  const refuse = { code: -1, text: '报表正在生成' }
  await app.injectFaults({ path: '/api/report/DatePurchaseAmounts', refuse })
  await app.login('caiwu')
  const figures = app.front.locator('dl')
  await expect(figures.first().locator('dd').first()).toHaveText(/^[\d.]+[kw]$/)
  await expect(figures.nth(1).locator('dd').first()).toHaveText('----')
})

test("the search leads to the stock lists in the user's menus", async ({ app, page }) => {
  const search = async (keyword: string) => {
    await page.getByPlaceholder('查询物料/产品相关信息').fill(keyword)
    await page.keyboard.press('Enter')
  }
  await app.login('cangguan')
  // The search appears together with the menus.
  await page.getByRole('button', { name: '报表' }).waitFor()
  await search('桃酥')
  await app.screenshot('search')
  await page.getByRole('button', { name: '产品库存' }).click()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Product/ProductStorage')
  await expect(app.front.getByPlaceholder('关键字查询')).toHaveValue('桃酥')
  for (const goods of await app.front.getByRole('article').all())
    await expect(goods).toContainText('桃酥')
  await app.screenshot('search-found')
})

test('an app left open overnight asks for the figures of the new day, and never shows old ones as such', async ({
  app,
  page,
}) => {
  const sales = app.front.locator('dd').first()
  await app.login('xiaoshou')
  await expect(sales).toHaveText(/^[\d.]+[kw]$/)
  const refuse = { code: -1, text: '报表正在生成' }
  await app.injectFaults({ path: '/api/report/DateSaleAmounts', refuse })
  await page.clock.setFixedTime(Date.now() + 24 * 60 * 60 * 1000)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(sales).toHaveText('----')
  expect(await app.calls('/api/report/DateSaleAmounts')).toHaveLength(2)
})

test('failed statistics can be asked for again, also by pulling down', async ({ app, page }) => {
  await app.injectFaults({
    path: '/api/report/AppHomeStatistics',
    refuse: { code: -1, text: '服务繁忙' },
  })
  await app.login('caiwu')
  await app.front.getByRole('button', { name: '本月' }).click()
  await app.injectFaults({ path: '/api/report/AppHomeStatistics', loseReply: true })
  await app.front.getByRole('button', { name: '重新查询' }).click()
  await expect(app.front.getByText('查询失败')).toBeVisible()
  await pullDown(page)
  await expect(app.front.getByText('总资产')).toBeVisible()
  await expect(app.front.getByRole('button', { name: '今日' })).toHaveAttribute(
    'aria-pressed',
    'true',
  )
})

test('expired materials are loaded once, on first choice', async ({ app }) => {
  await app.login('cangguan')
  const card = app.front.locator('.card', { hasText: '物料库预警TOP' })
  for (const [list, heading] of [
    ['已过期', '过期数量'],
    ['库存不足', '警戒值'],
    ['已过期', '过期数量'],
  ]) {
    await card.getByRole('button', { name: list }).click()
    await expect(card.getByText(heading)).toBeVisible()
  }
  expect(await app.calls('/api/report/StorageItemExpired')).toHaveLength(1)
})

test('a menu entry becomes a shortcut, opens its page and can be taken away', async ({
  app,
  page,
}) => {
  const entry = () => app.front.getByRole('button', { name: '平台操作手册' })
  const hold = async (answer: string) => {
    await entry().click({ delay: 700 })
    await page.getByRole('button', { name: answer }).click()
  }
  await app.login('caigou')
  await expect(app.front.getByText('快速入口未配置')).toBeVisible()

  await page.getByRole('button', { name: '应用' }).click()
  await app.front.getByRole('button', { name: '使用手册' }).click()
  await hold('确定')
  await expect(page.getByText('已成功添加【平台操作手册】快速入口')).toBeVisible()
  await hold('确定')
  await expect(page.getByText('快速入口【平台操作手册】已存在')).toBeVisible()

  await page.getByRole('button', { name: '首页' }).click()
  await entry().click()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/WebView')
  await app.front.getByRole('button', { name: '返回' }).click()
  await hold('确定')
  await expect(app.front.getByText('快速入口未配置')).toBeVisible()
})

test('the badge counts the unread notices again after one was read', async ({ app }) => {
  await app.login('xiaoshou')
  const notices = app.front.getByRole('button', { name: '通知' })
  await expect(notices).toContainText('3')
  await notices.click()
  await app.front.getByRole('heading', { name: '产品调拨申请待处理' }).first().click()
  await expect(app.front.getByText('单据审核信息')).toBeVisible()
  for (const page of ['产品调拨申请详单', '通知中心']) {
    await expect(app.front.getByRole('heading', { name: page })).toBeVisible()
    await app.front.getByRole('button', { name: '返回' }).click()
  }
  await expect(notices).toContainText('2')
})

async function pullDown(page: Page) {
  const finger = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: 200, y }] : [] })
  await touch('touchStart', 200)
  for (const y of [240, 320, 420, 520]) await touch('touchMove', y)
  await touch('touchEnd')
}
