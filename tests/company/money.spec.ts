import { type App, expect, test } from '../harness'
import { card, choose, chooseInNotice } from '../steps'
import { buttonWith } from './steps'

const account = (app: App) => card(app, '门店现金')

async function book(app: App, direction: string, amount: string) {
  await account(app).click()
  await choose(app, '手动记账')
  await expect(app.front.getByRole('heading', { name: '手工记账：门店现金' })).toBeVisible()
  await expect(app.front.getByPlaceholder('输入金额')).toHaveValue('')
  await app.front.getByPlaceholder('输入记录类型').fill('零用')
  await app.front.getByRole('radio', { name: direction }).click()
  await app.front.getByPlaceholder('输入金额').fill(amount)
  await buttonWith(app, '手工记账').click()
}

test('the balance of an account is the sum of its entries, each booked once', async ({
  app,
  page,
}) => {
  await app.open('/pages/Company/StoreAccounts')
  await buttonWith(app, '新增').click()
  await app.front.getByPlaceholder('输入账号类型').fill('门店现金')
  await app.front.getByPlaceholder('输入账户号码').fill('XJ-02')
  const funds = app.front.getByPlaceholder('输入账户初始资金')
  await funds.fill('12.345')
  await buttonWith(app, '保存信息').click()
  await expect(page.getByText('初始资金最多两位小数')).toBeVisible()
  await funds.fill('1000')
  // Users can add an account even if they may not see the others.
  const refuse = { code: -1, text: '暂无权限' }
  await app.injectFaults({ path: '/api/Store/QueryStoreAccounts', refuse })
  await buttonWith(app, '保存信息').click()
  await expect(account(app)).toContainText('账户余额：¥1,000.00')

  await buttonWith(app, '新增').click()
  await app.front.getByPlaceholder('输入账号类型').fill('门店现金')
  await app.front.getByPlaceholder('输入账户号码').fill('XJ-03')
  await buttonWith(app, '保存信息').click()
  await expect(page.getByText('已有账户【门店现金】')).toBeVisible()
  await page.goBack()

  await book(app, '支付', '0.10')
  await expect(account(app)).toContainText('账户余额：¥999.9')
  await account(app).click()
  await choose(app, '编辑')
  await app.front.getByLabel('账户备注').fill('柜台抽屉')
  await buttonWith(app, '保存信息').click()
  await expect(account(app)).toContainText('柜台抽屉')
  await expect(account(app)).toContainText('账户余额：¥999.9')

  await book(app, '支付', '0.20')
  await expect(account(app)).toContainText('账户余额：¥999.7')
  await app.injectFaults({ path: '/api/store/RecordStoreAccountLog', loseReply: true })
  await book(app, '收款', '0.30')
  await chooseInNotice(app, '去核对')
  await expect(app.front.getByRole('article')).toHaveCount(3)
  await expect(app.front.getByRole('article').first()).toContainText('+¥0.30')
  await expect(app.front.getByText('盈余')).toHaveText('盈余 ¥0.00')
  await page.goBack()
  await chooseInNotice(app, '已生效')
  await expect(account(app)).toContainText('账户余额：¥1,000.00')
  expect(await app.calls('/api/store/RecordStoreAccountLog')).toHaveLength(3)
})
