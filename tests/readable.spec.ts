import type { Locator } from '@playwright/test'
import { type App, expect, test } from './harness'
import { sheet } from './steps'

// A small phone with enlarged text, which many users have set.
test.use({ viewport: { width: 360, height: 640 } })
test.beforeEach(({ page }) =>
  page.addInitScript(() =>
    addEventListener('DOMContentLoaded', () => {
      const style = document.createElement('style')
      style.textContent = 'html { text-size-adjust: 130% }'
      document.head.append(style)
    }),
  ),
)

const longest = '有机燕麦核桃蔓越莓低温慢烤无蔗糖高膳食纤维早餐代餐即食谷物脆片家庭分享装大礼包装'

const button = ({ front }: App, name: string) => front.getByRole('button', { name })

async function type(field: Locator, figure: string) {
  await field.fill(figure)
  const hidden = await field.evaluate((input) => input.scrollWidth - input.clientWidth)
  expect(hidden, figure).toBeLessThanOrEqual(0)
}

/** Returns by how many pixels a text exceeds its card. */
const over = (text: Locator) =>
  text.evaluate((element) => {
    const range = document.createRange()
    range.selectNodeContents(element)
    const inside = range.getBoundingClientRect()
    const card = element.closest('article')?.getBoundingClientRect() ?? inside
    return Math.max(card.left - inside.left, inside.right - card.right)
  })

test('a line of a sale shows all of a long name and of large figures', async ({ app }) => {
  await app.open('/pages/Sale/CreateSaleBill')
  await button(app, '添加产品').click()
  await sheet(app).getByPlaceholder('关键字查询').fill(longest)
  await sheet(app).getByRole('button', { name: '搜索' }).click()
  await sheet(app).getByRole('radio', { name: longest }).first().click()
  await app.front.getByPlaceholder('输入数量').first().fill('1')
  await button(app, '提交配置结果').click()
  await type(app.front.getByLabel('单价'), '97500.25')
  await type(app.front.getByLabel('数量'), '12500')
  await type(app.front.getByLabel('订单折扣'), '1218456.78')
  for (const text of [longest, '1,218,753,125.00'])
    expect(await over(app.front.getByRole('article').getByText(text)), text).toBeLessThanOrEqual(0)
})

test('controls are large enough for a gloved finger', async ({ app }) => {
  const targets: [page: string, find: (app: App) => Locator][] = [
    ['Company/StoreOrg/CreateOrEdit', ({ front }) => front.locator('.van-radio')],
    ['Company/EditCompanyInfo', (app) => button(app, '上传识别')],
    ['Product/Product_AddOrEdit', (app) => button(app, '新增标签')],
    ['Supply/SelectPurchaseDemandList', ({ front }) => front.locator('footer .van-checkbox')],
  ]
  for (const [page, find] of targets) {
    await app.open(`/pages/${page}`)
    const box = await find(app).first().boundingBox()
    expect(box?.height, page).toBeGreaterThanOrEqual(44)
  }
})

test('a tap opens the figure that it hits, not the one below', async ({ app }) => {
  await app.open('/pages/Sale/Customer')
  const customer = app.front.getByRole('article').filter({ hasText: '鼓楼区周立新便利店' })
  const sales = customer.getByRole('button').first()
  await sales.click({ position: { x: 9, y: ((await sales.boundingBox())?.height ?? 0) - 12 } })
  await expect(app.front.getByRole('heading', { name: '销售单据列表' })).toBeVisible()
})

test('buttons side by side stay on the screen', async ({ app, page }) => {
  await app.open('/pages/Sale/ActivationPreCollectionToSale')
  const box = await button(app, '扫小包码').boundingBox()
  expect((box?.x ?? 999) + (box?.width ?? 0)).toBeLessThanOrEqual(page.viewportSize()?.width ?? 0)
})

test('a form in a popup begins at its top, wherever the one before was left', async ({
  app,
  page,
}) => {
  // The height that the keyboard leaves.
  await page.setViewportSize({ width: 360, height: 400 })
  await app.open('/pages/Company/Equipment')
  const content = sheet(app).locator('.content')
  const place = () => content.evaluate((element) => element.scrollTop)
  await button(app, '新增').click()
  await content.evaluate((element) => element.scrollTo(0, 9999))
  expect(await place()).toBeGreaterThan(0)
  await sheet(app).getByRole('button', { name: '关闭' }).click()
  await expect(sheet(app)).toBeHidden()
  await button(app, '新增').click()
  await expect.poll(place).toBe(0)
})
