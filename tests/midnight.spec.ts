import { type App, expect, test } from './harness'
import { card, chooseFrom, returnAt, scan } from './steps'

const button = ({ front }: App, name: string | RegExp) => front.getByRole('button', { name })

/** Opens a page on the evening of 1 March 2027. */
async function openBeforeMidnight(app: App, address: string) {
  await app.open(address)
  await app.front.waitFor()
  await returnAt(app, '2027-03-01T23:50')
}

const returnAfterMidnight = (app: App) => returnAt(app, '2027-03-02T00:10')

test('a sale is dated when it is sent, unless its time was chosen', async ({ app, page }) => {
  async function sell(choosesTime: boolean) {
    await openBeforeMidnight(app, '/pages/Sale/CreateSaleBill')
    await chooseFrom(app, '选择客户')
    await button(app, '添加产品').click()
    await app.front.getByRole('radio', { name: '山楂汁' }).first().click()
    await app.front.getByPlaceholder('输入数量').first().fill('1')
    await button(app, '提交配置结果').click()
    await expect(card(app, '山楂汁')).toContainText('出库配置')
    if (choosesTime) {
      await app.front.getByText('其它信息').click()
      await app.front.getByLabel('销售日期').click()
      await button(app, '下一步').click()
      await button(app, /^确认$/).click()
    }
    await returnAfterMidnight(app)
    await button(app, '登记并结算').click()
    await expect(page.getByText('发货单信息登记成功')).toBeVisible()
  }
  await sell(false)
  await sell(true)
  const sales = await app.calls('/api/bill/CreateSaleBill')
  expect(sales.map(({ BillTime }) => BillTime)).toEqual([
    expect.stringMatching(/^2027-03-02 00:1\d:\d\d$/),
    expect.stringMatching(/^2027-03-01 23:5\d:00$/),
  ])
})

test('a date stays once it was confirmed, even if it was shown already', async ({ app }) => {
  await openBeforeMidnight(app, '/pages/Produce/CreatePlan')
  const date = app.front.getByLabel('生产日期')
  await returnAfterMidnight(app)
  await expect(date).toHaveValue('2027-03-02')
  await date.click()
  await button(app, /^确认$/).click()
  await returnAt(app, '2027-03-03T08:00')
  await expect(date).toHaveValue('2027-03-02')
  await expect(app.front.getByLabel('任务批次')).toHaveValue('20270302')
})

test('packs are activated under the batch for which they were scanned', async ({ app }) => {
  await openBeforeMidnight(app, '/pages/Sale/ActivationPreCollectionToSale')
  await expect(app.front.getByText('批次20270301')).toBeVisible()
  await scan(app, '1003000000000001')
  await expect(app.front.getByRole('listitem')).toHaveCount(1)
  await returnAfterMidnight(app)
  await app.front.getByText('销售信息').click()
  await expect(app.front.getByText('批次20270301')).toBeVisible()
})
