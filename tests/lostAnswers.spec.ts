import type { Path } from '../src/records'
import { buttonWith } from './company/steps'
import { App, expect, test } from './harness'
import {
  answer,
  card,
  choose,
  chooseFrom,
  chooseInNotice,
  outwaitServers,
  sheet,
  tapSteadily,
  unansweredNotice,
} from './steps'

const DEBTS = '/pages/Sale/SaleBillCross?isdebt=1'

test('a payment is booked once, and the next one waits until the debt is known again', async ({
  app,
  page,
}) => {
  const PAY = '/api/bill/CreateSaleDebtRefundBill'
  const READ = '/api/bill/QuerySaleDebtRefundBills'
  await app.open(DEBTS, 'caiwu')
  await card(app, '¥6,249.60').first().click()
  await choose(app, '欠账还款')
  const amount = app.front.getByLabel('本次收款')
  await amount.fill('5000')
  // The payment is answered before the connection is lost.
  await app.injectFaults({ path: PAY, delay: 2000 })
  await buttonWith(app, '提交收款信息').click()
  await expect.poll(() => app.calls(PAY)).toHaveLength(1)
  await app.injectFaults({ path: READ, loseRequest: true, calls: 3 })
  await expect(page.getByText('创建收款记录成功')).toBeVisible()
  await expect(app.front.getByText('内容可能不是最新')).toBeVisible()
  await expect(page.getByText('创建收款记录成功')).toBeVisible()
  await expect(amount).not.toHaveValue('5000')
  await amount.fill('32')
  await app.screenshot('payment')
  await buttonWith(app, '提交收款信息').click()
  await expect(page.getByText('数据尚未更新')).toBeVisible()
  await app.front.getByText('内容可能不是最新').click()
  await expect(app.front.getByText('历史收款记录(1)')).toBeVisible()
  await expect(app.front.getByText('¥1,249.60')).toBeVisible()
  await expect(amount).toHaveValue('32')
  expect(await app.calls(PAY)).toHaveLength(1)
})

test('a list that could not be read after a success says so until it can', async ({
  app,
  page,
}) => {
  await app.open('/pages/Product/StandardCode')
  await buttonWith(app, '新增').click()
  await app.front.getByPlaceholder('输入规格码').fill('77')
  await app.front.getByPlaceholder('输入规格描述').fill('礼盒装')
  await app.injectFaults({ path: '/api/store/QueryStoreStandardCodes', loseRequest: true })
  await buttonWith(app, '保存').click()
  await expect(app.front.getByText('内容可能不是最新')).toBeVisible()
  await expect(page.getByText('创建成功')).toBeVisible()
  await expect(card(app, '礼盒装')).toBeVisible()
  await expect(app.front.getByText('内容可能不是最新')).toBeHidden()
})

interface Sending {
  page: string
  /** Opens the form from the page. */
  open?: (app: App) => Promise<unknown>
  typed: Record<string, string>
  send: string
  path: Path
  about: string
}

async function fillIn(app: App, typed: Sending['typed']) {
  for (const [field, text] of Object.entries(typed)) {
    const fields = app.front.getByPlaceholder(field).or(app.front.getByLabel(field))
    await fields.first().waitFor()
    for (const one of await fields.all()) await one.fill(text)
  }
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
    open: (app) => buttonWith(app, '新增').click(),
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
    open: ofCard('¥6,249.60', '欠账还款'),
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
  test(`the form of ${name} shows an earlier attempt that got no answer`, async ({ app }) => {
    const start = async () => {
      await app.open(address, 'demo')
      await open?.(app)
    }
    await start()
    await fillIn(app, typed)
    await app.injectFaults({ path, delay: 60_000 })
    await buttonWith(app, send).click()
    await expect.poll(async () => (await app.calls(path)).length).toBe(1)

    // Restart the app while it waits for the answer.
    await start()
    await expect(unansweredNotice(app)).toContainText(about)
    await app.screenshot(`asked-${name}`)
    await chooseInNotice(app, '已生效')
    await start()
    await expect(buttonWith(app, send)).toBeVisible()
  })
}

for (const name of ['a driver', 'an entry of an account'])
  test(`steady taps on a hanging request answer nothing about ${name}`, async ({ app }) => {
    const { page: address, open, typed, send, path } = sendings[name]
    await app.open(address)
    await open?.(app)
    await fillIn(app, typed)
    await app.injectFaults({ path, delay: 3000, loseReply: true })
    await buttonWith(app, send).click()
    await tapSteadily(app, buttonWith(app, send), 600, 5)
    for (const way of ['已生效', '去核对'])
      await tapSteadily(app, unansweredNotice(app).getByRole('button', { name: way }), 1200, 3)
    await expect(unansweredNotice(app).getByRole('button', { name: '未生效' })).toBeDisabled()
    await chooseInNotice(app, '已生效')
    await expect(unansweredNotice(app)).toBeHidden()
    expect(await app.calls(path)).toHaveLength(1)
  })

test('the next payment is booked whole after one whose answer was lost', async ({ app }) => {
  const { page, open, typed, send } = sendings['a payment']
  const path = '/api/bill/CreateSaleDebtRefundBill'
  await app.open(page, 'caiwu')
  await open?.(app)
  await app.injectFaults({ path, loseReply: true })
  await fillIn(app, typed)
  await buttonWith(app, send).click()
  await chooseInNotice(app, '去核对')
  await expect(app.front.getByText('历史收款记录(1)')).toBeVisible()
  await chooseInNotice(app, '已生效')
  // While the figures are read again, nothing is sent.
  await expect(app.front.getByText('历史收款记录(1)')).toBeVisible()
  await fillIn(app, { 本次收款: '1000' })
  await buttonWith(app, send).click()
  await expect(app.front.getByText('历史收款记录(2)')).toBeVisible()
  const paid = (await app.calls(path)).map(({ DebtRefundAmount }) => DebtRefundAmount)
  expect(paid).toEqual([5000, 1000])
})

test('another window shows what the first one has sent, and continues once that is answered', async ({
  app,
  context,
}) => {
  const { page, typed, send, path } = sendings['a driver']
  const other = new App(await context.newPage())
  for (const window of [app, other]) {
    await window.open(page)
    await fillIn(window, typed)
  }
  await app.injectFaults({ path, delay: 3000 })
  await buttonWith(app, send).click()
  await expect(unansweredNotice(other)).toContainText('马师傅')
  await buttonWith(other, send).click()
  await expect.poll(async () => (await app.calls(path)).length).toBe(2)
})

test('users who check for a record see the latest list, and can enter the next record first', async ({
  app,
}) => {
  const { page, open, typed, send, path } = sendings['a standard code']
  await app.open(page)
  await open?.(app)
  await fillIn(app, typed)
  await app.injectFaults({ path, loseReply: true })
  await buttonWith(app, send).click()
  await chooseInNotice(app, '去核对')
  await expect(card(app, '礼盒装')).toBeVisible({ timeout: 2000 })
  await open?.(app)
  await chooseInNotice(app, '还不清楚')
  await fillIn(app, { 输入规格码: '78', 输入规格描述: '散装' })
  await buttonWith(app, send).click()
  await expect(card(app, '散装')).toBeVisible()
  await open?.(app)
  await expect(unansweredNotice(app)).toContainText('77 礼盒装')
})

interface Copied {
  list: string
  open?: (app: App) => Promise<unknown>
  fill: (app: App) => Promise<unknown>
  send: string
  /** Answer to the question before sending, if there is one. */
  confirm?: string
  path: Path
}

async function addItem(app: App, way: string, name: string) {
  await buttonWith(app, way).click()
  await sheet(app).getByPlaceholder('关键字查询').fill(name)
  await sheet(app).getByRole('button', { name: '搜索' }).click()
  await sheet(app).getByRole('radio', { name }).first().click()
}

async function type(app: App, count: string) {
  await app.page.getByRole('alertdialog').getByRole('textbox').fill(count)
  await answer(app, '确定')
}

async function share(app: App, way: string) {
  if (way) await buttonWith(app, way).click()
  await app.front.getByPlaceholder('输入数量').first().fill('2')
  await buttonWith(app, '提交配置结果').click()
}

const copied: Record<string, Copied> = {
  'a sale': {
    list: '/pages/Sale/SaleBills',
    async fill(app) {
      await addItem(app, '添加产品', '山楂汁')
      await share(app, '')
      await chooseFrom(app, '选择客户')
    },
    send: '登记并结算',
    path: '/api/bill/CreateSaleBill',
  },
  'an order': {
    list: '/pages/Sale/DemandBills',
    async fill(app) {
      const goods = card(app, '核桃桃酥').first()
      await goods.getByLabel('售价').fill('38')
      await goods.getByRole('spinbutton').fill('2')
      await buttonWith(app, '核算').click()
      await chooseFrom(app, '选择客户')
    },
    send: '提交订单',
    path: '/api/Product/CreateProductDemandBill',
  },
  'a return': {
    list: '/pages/Sale/RevokeInBills',
    async fill(app) {
      await chooseFrom(app, '选择客户')
      await chooseFrom(app, '选择退货入库库房', '成品常温库')
      await addItem(app, '添加产品', '山楂汁')
      await type(app, '2')
      await card(app, '山楂汁').getByLabel('单价').fill('90')
      await share(app, '入库配置')
    },
    send: '登记并结算',
    path: '/api/bill/CreateProductStorageRevokeBill',
  },
  'a need': {
    list: '/pages/Supply/StorageDemand',
    async fill(app) {
      await addItem(app, '添加项目', '无盐黄油')
      await type(app, '2')
    },
    send: '登记采购需求单',
    path: '/api/Storage/CreateStorageDemandBill',
  },
  'broken goods': {
    list: '/pages/Product/ProductStorageBroken',
    open: (app) => choose(app, '登记报损'),
    async fill(app) {
      await addItem(app, '新增项目', '全麦吐司')
      await type(app, '2')
    },
    send: '提交报损结果',
    confirm: '自动按照采购日期',
    path: '/api/bill/CreateProductStorageBreakageBill',
  },
}

for (const [name, { list, open, fill, send, confirm, path }] of Object.entries(copied))
  test(`${name} without an answer locks both copies of its form until its user settles it`, async ({
    app,
    page,
  }) => {
    const add = async () => {
      await buttonWith(app, '新增').click()
      await open?.(app)
      await expect(app.front).not.toHaveAttribute('data-path', list)
    }
    const submit = async () => {
      await buttonWith(app, send).click()
      if (confirm) await answer(app, confirm)
    }
    await app.open(list)
    await add()
    await fill(app)
    await app.injectFaults(
      { path, loseRequest: true },
      { path, refuse: { code: 1, text: '请稍后' } },
    )
    await submit()
    await outwaitServers(app)
    // The submit button appears where the answer was tapped, and must not take the second tap.
    await app.doubleTap(unansweredNotice(app).getByRole('button', { name: '未生效' }))
    await submit()
    await expect(page.getByText('请稍后')).toBeVisible()
    // The refusal was an answer, so the outcome is known. The next request isn't answered.
    await app.injectFaults({ path, loseReply: true })
    await submit()
    await chooseInNotice(app, '去核对')
    await add()
    await chooseInNotice(app, '已生效')
    await expect(unansweredNotice(app)).toBeHidden()
    await page.goBack()
    await expect(app.front).toHaveAttribute('data-path', list)
    await page.goBack()
    await expect(app.front).toHaveAttribute('data-path', list)
    expect(await app.calls(path)).toHaveLength(3)
  })

test('a colleague on the same phone neither sees nor settles an unanswered request', async ({
  app,
}) => {
  const { page: address, typed, send, path, about } = sendings['a driver']
  const submit = async () => {
    await fillIn(app, typed)
    await buttonWith(app, send).click()
  }
  await app.open(address, 'demo')
  await app.injectFaults({ path, loseReply: true })
  await submit()
  await expect(unansweredNotice(app)).toBeVisible()
  await app.open(address, 'xiaoshou')
  await submit()
  await expect.poll(() => app.calls(path)).toHaveLength(2)
  await app.open(address, 'demo')
  await expect(unansweredNotice(app)).toContainText(about)
})
