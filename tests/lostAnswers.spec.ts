import type { Path } from '../src/records'
import { button } from './company/steps'
import { type App, expect, test } from './harness'
import { answer, card, choose } from './steps'

const DEBTS = '/pages/Sale/SaleBillCross?isdebt=1'

test('a payment is booked once, and no other before the debt is known again', async ({
  app,
  page,
}) => {
  const PAY = '/api/bill/CreateSaleDebtRefundBill'
  const READ = '/api/bill/QuerySaleDebtRefundBills'
  await app.open(DEBTS, 'caiwu')
  await card(app, '¥19,032.00').first().click()
  await choose(app, '欠账还款')
  const amount = app.front.getByLabel('本次收款')
  await amount.fill('5000')
  // The connection goes right after the answer.
  await app.order({ path: READ, drop: true, calls: 3 })
  await button(app, '提交收款信息').click()
  await expect(page.getByText('创建收款记录成功')).toBeVisible()
  await expect(app.front.getByText('内容可能不是最新')).toBeVisible()
  await expect(page.getByText('创建收款记录成功')).toBeVisible()
  await expect(amount).not.toHaveValue('5000')
  await amount.fill('32')
  await app.screenshot('payment')
  await button(app, '提交收款信息').click()
  await expect(page.getByText('数据尚未更新')).toBeVisible()
  await app.front.getByText('内容可能不是最新').click()
  await expect(app.front.getByText('历史收款记录(1)')).toBeVisible()
  await expect(app.front.getByText('¥14,032.00')).toBeVisible()
  await expect(amount).toHaveValue('32')
  expect(await app.calls(PAY)).toHaveLength(1)
})

test('a list that could not be read after a success says so until it can', async ({
  app,
  page,
}) => {
  await app.open('/pages/Product/StandardCode')
  await button(app, '新增').click()
  await app.front.getByPlaceholder('输入规格码').fill('77')
  await app.front.getByPlaceholder('输入规格描述').fill('礼盒装')
  await app.order({ path: '/api/store/QueryStoreStandardCodes', drop: true })
  await button(app, '保存').click()
  await expect(app.front.getByText('内容可能不是最新')).toBeVisible()
  await expect(page.getByText('创建成功')).toBeVisible()
  await expect(card(app, '礼盒装')).toBeVisible()
  await expect(app.front.getByText('内容可能不是最新')).toBeHidden()
})

interface Sending {
  page: string
  /** What leads from there to the form. */
  open?: (app: App) => Promise<unknown>
  typed: Record<string, string>
  send: string
  path: Path
  about: string
}

const ofCard = (name: string, way: string) => async (app: App) => {
  await card(app, name).first().click()
  await choose(app, way)
}

const sendings: Record<string, Sending> = {
  'a driver': {
    page: '/pages/Sale/DevicerAddorEdit',
    typed: {
      '输入企业名称/或者填个人': '顺风物流',
      输入承运人名称: '马师傅',
      输入运输方式: '冷藏车',
      输入运输牌照: '鄂A12345',
      输入固话或手机号: '13800000000',
    },
    send: '完成添加',
    path: '/api/product/CreateDriver',
    about: '马师傅',
  },
  'a standard code': {
    page: '/pages/Product/StandardCode',
    open: (app) => button(app, '新增').click(),
    typed: { 输入规格码: '77', 输入规格描述: '礼盒装' },
    send: '保存',
    path: '/api/store/CreateStoreStandardCode',
    about: '77 礼盒装',
  },
  'an entry of an account': {
    page: '/pages/Company/StoreAccounts',
    open: ofCard('清河农商银行基本户', '手动记账'),
    typed: { 输入记录类型: '零用', 输入金额: '32.5' },
    send: '手工记账',
    path: '/api/store/RecordStoreAccountLog',
    about: '零用 ¥32.50',
  },
  'a payment': {
    page: DEBTS,
    open: ofCard('¥19,032.00', '欠账还款'),
    typed: { 本次收款: '5000' },
    send: '提交收款信息',
    path: '/api/bill/CreateSaleDebtRefundBill',
    about: '收款 ¥5,000.00',
  },
  'a contact with a customer': {
    page: '/pages/Sale/Customer',
    open: ofCard('江夏区王秀英食品商行', '登记客户关系维护信息'),
    typed: { '咨询、拜访、推广、宴请等': '线下拜访', 输入详情描述: '核对陈列' },
    send: '完成添加',
    path: '/api/product/CreateCustomerRelationship',
    about: '线下拜访：核对陈列',
  },
}

for (const [name, { page: address, open, typed, send, path, about }] of Object.entries(sendings)) {
  test(`whoever opens the form of ${name} again hears of one that was never answered`, async ({
    app,
    page,
  }) => {
    const asked = page.getByRole('alertdialog')
    const start = async () => {
      await app.open(address, 'demo')
      await open?.(app)
    }
    await start()
    for (const [field, text] of Object.entries(typed)) {
      const fields = app.front.getByPlaceholder(field).or(app.front.getByLabel(field))
      await fields.first().waitFor()
      for (const one of await fields.all()) await one.fill(text)
    }
    await app.order({ path, delay: 60_000 })
    await button(app, send).click()
    await expect.poll(async () => (await app.calls(path)).length).toBe(1)

    // The app is ended while it waits.
    await start()
    await expect(asked).toContainText(about)
    await app.screenshot(`asked-${name}`)
    await answer(app, '已生效')
    await start()
    await expect(app.front).toBeVisible()
    await expect(asked).toBeHidden()
  })
}

test('a batch that is added to a recall without an answer is called back, too', async ({
  app,
  page,
}) => {
  const PUBLISH = '/api/Bill/CreateProductCallBackPlan'
  await app.open('/pages/Sale/CreateCallBackPlan')
  await card(app, '酱香牛肉').first().click()
  await app.front.getByPlaceholder('输入召回的原因、备注信息').fill('异物')
  await app.order({ path: PUBLISH, lose: true })
  await button(app, '发布产品召回').click()
  await expect(page.getByText('未收到服务器答复')).toBeVisible()
  await card(app, '山楂汁').first().click()
  await button(app, '发布产品召回').click()
  await answer(app, '已生效，保留其余内容')
  await button(app, '发布产品召回').click()
  await expect(page.getByText('发布召回成功')).toBeVisible()
  const batches = (await app.calls(PUBLISH)).map(({ CallBackItems }) => CallBackItems)
  expect(batches.map((items) => items.map(({ Name }) => Name))).toEqual([['酱香牛肉'], ['山楂汁']])
})
