/*
 * Checks that debts, loads, orders and returns are booked once, even if two phones work on them or
 * an answer is lost. In three of the tests both phones load the same record, one books, and the
 * other then acts on outdated data. The app has to show that phone the new state and empty the
 * field rather than book the old entry. The last test covers records that no longer exist.
 */
import { type App, expect, test } from './harness'
import { answer, card, choose, chooseInNotice, openOnOtherPhone } from './steps'

/**
 * Looks at the front page only. A plain string matches part of a button's name as well.
 */
const button = ({ front }: App, name: string) => front.getByRole('button', { name })
/** Amount of the first debt in the opening data. */
const DEBT = '¥6,249.60'
const UPDATED = '数据刚刚更新'

/** Opens the first card with this text, and chooses an action. */
async function act(app: App, text: string, way: string) {
  await card(app, text).first().click()
  await choose(app, way)
}

test('a debt is paid in parts, each once, and a phone with an old amount has to reload it', async ({
  app,
  page,
  browser,
}) => {
  const PAY = '/api/bill/CreateSaleDebtRefundBill'
  const other = await openOnOtherPhone(app, browser)
  const list = '/pages/Sale/SaleBillCross?isdebt=1'
  await app.open(list)
  // The bill is found by its heading from here on, because the amount changes with the first
  // payment.
  const bill = await card(app, DEBT).first().getByRole('heading').innerText()
  for (const phone of [app, other]) {
    await phone.open(list, 'caiwu')
    await act(phone, bill, '欠账还款')
    await expect(phone.front.getByText(DEBT)).toBeVisible()
  }
  // With 0.30 off, 5000.30 means 5000.00 in money. The whole 5000.30 counts against the debt, so
  // 6249.60 becomes 1249.30.
  await app.front.getByLabel('本次收款').fill('5000.3')
  await app.front.getByLabel('收款优惠').fill('0.3')
  await expect(app.front.getByText('¥5,000.00')).toBeVisible()
  // The payment is booked though its answer is lost; the single call counted below shows that it
  // was not sent again.
  await app.injectFaults({ path: PAY, loseReply: true })
  await button(app, '提交收款信息').click()
  await chooseInNotice(app, '已生效')
  await expect(app.front.getByText('历史收款记录(1)')).toBeVisible()
  await expect(app.front.getByText('¥1,249.30')).toBeVisible()
  expect(await app.calls(PAY)).toHaveLength(1)

  await other.front.getByLabel('本次收款').fill('6249.6')
  await button(other, '提交收款信息').click()
  await expect(other.front.getByText('¥1,249.30').first()).toBeVisible()
  await answer(other, '知道了')
  // It may be the same payment, so no part of it is offered again.
  await expect(other.front.getByLabel('本次收款')).toHaveValue('')
  await other.front.getByLabel('本次收款').fill('1249.3')
  await button(other, '提交收款信息').click()
  await expect(other.front.getByText('已全部还清')).toBeVisible()
  await expect(other.front.locator('footer')).toBeHidden()
  await page.goBack()
  // The list has to be there first, or the count of 0 below could pass while it is still loading.
  await expect(app.front.getByRole('article').first()).toBeVisible()
  await expect(card(app, bill)).toHaveCount(0)
})

test('two lorries transport a sale, and no package twice', async ({ app, browser }) => {
  const other = await openOnOtherPhone(app, browser)
  for (const phone of [app, other]) {
    await phone.open('/pages/Sale/SaleBills')
    await card(phone, '全麦吐司').first().getByRole('button', { name: '登记' }).click()
    await button(phone, '选择承运人').click()
    await phone.front.getByRole('radio').first().click()
    await phone.front.getByLabel('运输时间').click()
    await button(phone, '下一步').click()
    await button(phone, '确认').click()
    await phone.front.getByLabel('目的地').fill('合肥')
  }
  const load = async (phone: App, count: string) => {
    await card(phone, '全麦吐司').getByLabel('本次装货').fill(count)
    await button(phone, '提交物流运输信息').click()
  }
  const count = card(app, '全麦吐司').getByLabel('本次装货')
  // The field lowers a count that is too high to what is left, here 6.
  await count.fill('40')
  await expect(count).toHaveValue('6')
  await load(app, '4')
  await expect(card(app, '全麦吐司').first()).toContainText('1条运输信息')
  // Two bags are left and 2 would fit, yet this phone loaded its data before the other lorry took
  // 4, so it has to ask again.
  await load(other, '2')
  await expect(other.page.getByText(UPDATED)).toBeVisible()
  await expect(card(other, '全麦吐司')).toContainText('2袋')
  // It may be the same load.
  await expect(card(other, '全麦吐司').getByLabel('本次装货')).toHaveValue('')
  await answer(other, '知道了')
  await button(other, '提交物流运输信息').click()
  await expect(other.page.getByText('请重新填写【全麦吐司】的装货数量')).toBeVisible()
  await load(other, '2')
  await expect(card(other, '全麦吐司').first()).toContainText('2条运输信息')
})

test('the rest of an order is assigned to a device once, and waits again if the task is deleted', async ({
  app,
  page,
}) => {
  const PUBLISH = '/api/bill/CreateSaleCollectTask'
  await app.control({ settings: { CodeCollectOutTaskSyncModel: '1' } })
  const look = async () => {
    await button(app, '从订单选择').click()
    await app.front.getByRole('radio', { name: '山楂汁 10箱' }).click()
  }
  const begin = async () => {
    await app.open('/pages/Sale/CreateCollectSaleBill')
    await look()
  }
  await app.open('/pages/Sale/CreateCollectSaleBill')
  // A line is added by hand, so that there is something to lose when an order is looked at.
  await button(app, '检索库存产品').click()
  await app.front.getByRole('radio', { name: '全麦吐司' }).first().click()
  await page.getByRole('alertdialog').getByRole('textbox').fill('2')
  await answer(app, '确定')
  // Looking at an order removes nothing.
  await look()
  await expect(app.front.getByText('清单中已添加的项目将换成订单的项目')).toBeVisible()
  await app.screenshot('orderItems')
  // Two steps back, out of the order and out of the choice of orders, without taking one.
  await page.goBack()
  await page.goBack()
  await expect(card(app, '全麦吐司')).toBeVisible()
  await look()
  await button(app, '选中此订单').click()
  await answer(app, '确认')
  await expect(card(app, '全麦吐司')).toHaveCount(0)
  await expect(card(app, '山楂汁')).toContainText('10箱')
  await button(app, '创建采集任务').click()
  await expect(page.getByText('请选择采集设备').last()).toBeVisible()
  await app.front.getByRole('radio').first().click()
  await app.injectFaults({ path: PUBLISH, loseReply: true })
  await button(app, '创建采集任务').click()
  await chooseInNotice(app, '已生效')
  // `others` holds any further calls, so an empty array proves that the task was published once
  // despite the lost answer.
  const [{ Items }, ...others] = await app.calls(PUBLISH)
  expect(others).toEqual([])
  expect(Items).toMatchObject([{ SaleCount: 10, TotalCount: 0 }])

  // All 10 cartons are assigned, so nothing of the order is left to ship until the task is
  // deleted.
  await begin()
  await expect(page.getByText('此订单已发货完毕')).toBeVisible()
  await app.open('/pages/Sale/SaleBills')
  await card(app, '未采集').first().click()
  await page.getByRole('dialog').getByRole('button', { name: '永久删除此单据' }).click()
  await answer(app, '确定删除')
  await expect(page.getByText('清除成功')).toBeVisible()
  await begin()
  await button(app, '选中此订单').click()
  await expect(page.getByRole('alertdialog')).toContainText('同步数据')
})

test('part of a sale is returned, and no phone can take back more than the customer has', async ({
  app,
  browser,
}) => {
  const other = await openOnOtherPhone(app, browser)
  for (const phone of [app, other]) {
    await phone.open('/pages/Sale/SaleBills')
    await act(phone, '全麦吐司', '撤单/退货')
    await expect(card(phone, '全麦吐司').getByLabel('本次退货')).toBeVisible()
  }
  const giveBack = async (phone: App, count: string) => {
    await card(phone, '全麦吐司').getByLabel('本次退货').fill(count)
    await button(phone, '登记销售退货').click()
  }
  await giveBack(app, '2')
  // Waiting for the list makes sure that the first return is booked before the other phone sends
  // its own.
  await expect(app.front).toHaveAttribute('data-path', '/pages/Sale/SaleBills')
  await giveBack(other, '2')
  await expect(other.page.getByText(UPDATED)).toBeVisible()
  await expect(card(other, '全麦吐司')).toContainText('4袋')
  // It may be the same return. Without a count, the line would silently be missing.
  await answer(other, '知道了')
  await button(other, '登记销售退货').click()
  await expect(card(other, '全麦吐司')).toContainText('请输入有效的数量')
  // Six bags could be returned at first, but 2 have gone back, which leaves 4.
  await giveBack(other, '6')
  await expect(card(other, '全麦吐司')).toContainText('最多可退4袋')
  await button(other, '查看退货记录').click()
  await expect(other.front.getByText('历史退货记录(1)')).toBeVisible()
  // The refused attempts left no trace: there is one return, of 2 bags.
  await expect(card(other, '全麦吐司')).toContainText('2袋')
})

test('deleted records are shown as missing, not as half-empty pages', async ({ app, page }) => {
  // Some servers return null where others refuse.
  await page.route(/(BillInfo|Items|ItemsByBillNo)$/, (route) =>
    route.fulfill({ json: { ResCode: 0, ResDesc: '', ResData: null } }),
  )
  for (const name of ['SaleBillDetails', 'ProductSaleBillInfo', 'DemandBillDetails']) {
    await app.open(`/pages/Sale/${name}?BillNo=1`)
    await expect(app.front).toContainText('查无数据')
  }
})
