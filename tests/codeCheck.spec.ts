import { demoCodes, openingCode } from '../server/company/goods'
import { type App, expect, test } from './harness'
import { button, openEntry, scan } from './steps'

const { sold, carton } = demoCodes

const input = ({ front }: App) => front.getByPlaceholder('输入追溯码或扫描二维码')

async function openLookUp(app: App) {
  await app.login()
  await openEntry(app, '溯源查询')
  await expect(input(app)).toBeVisible()
}

async function search(app: App, code: string) {
  await input(app).fill(code)
  await button(app, '检索').click()
}

/** The summary of a lookup. */
const answer = ({ front }: App) => front.getByRole('article')
const section = ({ front }: App, title: string) =>
  front.locator('section', { has: front.page().getByRole('heading', { name: title }) })

test('a look-up shows the customer of a sold code, and the warehouse of one in stock', async ({
  app,
}) => {
  await openLookUp(app)
  await scan(app, `https://t.example/t/1?c=${sold}`)
  await expect(answer(app)).toContainText('已销售')
  const customer = section(app, '销售出库信息').getByText('商行')
  await expect(answer(app)).toContainText((await customer.textContent()) ?? '')
  await app.screenshot('codeCheck')

  await scan(app, carton)
  await expect(answer(app)).toContainText('成品常温库')
  await expect(section(app, '销售出库信息')).toBeHidden()
  await expect(button(app, '销售追溯')).toBeHidden()
})

test('packages lead to each other, and Back restores the last result', async ({ app }) => {
  const back = () => button(app, '返回').click()
  const [box, otherBox] = [openingCode(0, 2, 2, 0), openingCode(0, 2, 2, 1)]
  await openLookUp(app)
  await search(app, carton)
  await section(app, '子码列表').getByRole('button', { name: box }).click()
  await expect(answer(app)).toContainText(box)
  await section(app, '追溯数码信息').getByRole('button', { name: carton }).click()
  await expect(answer(app)).toContainText(carton)
  await back()
  await scan(app, otherBox)
  await expect(answer(app)).toContainText(otherBox)
  await back()
  await expect(answer(app)).toContainText(carton)
  await expect(input(app)).toHaveValue(carton)
  await scan(app, sold)
  await expect(answer(app)).toContainText(sold)
})

test('a pallet names the codes on it', async ({ app }) => {
  const onPallet = openingCode(2, 0, 3)
  await openLookUp(app)
  await search(app, onPallet)
  await section(app, '追溯数码信息').getByRole('button').click()
  await section(app, '同托盘追溯码 2').getByRole('button', { name: onPallet }).click()
  await expect(answer(app)).toContainText(onPallet)
})

for (const [what, path] of [
  ['record', '/api/TraceCode/QueryCodeInfo'],
  ['sale bill', '/api/bill/ProductSaleBillAndItems'],
] as const) {
  test(`a late ${what} never takes the place of a newer answer`, async ({ app, page }) => {
    await openLookUp(app)
    await app.injectFaults({ path, delay: 1000 })
    const asked = page.waitForRequest((request) => request.url().endsWith(path))
    await search(app, sold)
    const late = (await asked).response()
    await search(app, carton)
    await expect(answer(app)).toContainText(carton)
    await (await late)?.finished()
    await page.waitForTimeout(100)
    await expect(answer(app)).toContainText(carton)
    await expect(section(app, '销售出库信息')).toBeHidden()
  })
}

test('a few digits find the codes that have them', async ({ app, page }) => {
  const digits = app.front.locator('.grid input')
  await openLookUp(app)
  await button(app, '精确匹配').click()
  await app.front.getByLabel('追溯码长度').fill('41')
  await expect(page.getByText('追溯码长度过长，暂不支持')).toBeVisible()
  await expect(digits).toHaveCount(16)

  await digits.nth(3).click()
  await page.keyboard.type('10')
  await button(app, '检索').click()
  await expect(page.getByText('请至少输入三位有效数字')).toBeVisible()
  await digits.nth(5).click()
  await page.keyboard.type('032')
  await button(app, '检索').click()
  await section(app, '精确位数匹配').getByRole('button', { name: sold }).click()
  await expect(answer(app)).toContainText(sold)
})

test('the history contains the latest ten codes, even unknown ones', async ({ app }) => {
  const history = app.front.locator('.history button')
  await openLookUp(app)
  for (let code = 1; code <= 11; code++) {
    await search(app, `unknown-${code}`)
    await expect(history.first()).toHaveText(`unknown-${code}`)
  }
  await expect(app.front.getByText('没找到有效数据')).toBeVisible()
  await history.getByText('unknown-5').click()
  await expect(history.first()).toHaveText('unknown-5')

  await button(app, '返回').click()
  await app.front.getByText('溯源查询', { exact: true }).click()
  await expect(history).toHaveText(
    [5, 11, 10, 9, 8, 7, 6, 4, 3, 2].map((code) => `unknown-${code}`),
  )
})

test('a scanned update code installs nothing that the update server has not signed', async ({
  app,
  page,
  baseURL,
}) => {
  const code = `WGT:${baseURL}/index.html`
  await openLookUp(app)
  await scan(app, code)
  await page.getByRole('button', { name: '误扫取消' }).click()
  // The exact same text would be ignored as an echo of the first scan.
  await scan(app, `${code}?again`)
  await page.getByRole('button', { name: '立即更新' }).click()
  await expect(page.getByText('资源更新失败，当前版本不变')).toBeVisible()
  expect(await page.evaluate(() => caches.keys())).toEqual([])
  await expect(input(app)).toHaveValue('')
})
