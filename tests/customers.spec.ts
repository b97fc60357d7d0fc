import { type App, expect, test } from './harness'
import { answer, card, choose, chooseInNotice, openOnOtherPhone } from './steps'

const CREATE = '/api/Customer/CreateCustomer'
const button = ({ front }: App, name: string) => front.getByRole('button', { name })
const field = (app: App, placeholder: string) => app.front.getByPlaceholder(placeholder)

async function register(app: App, name: string) {
  await field(app, '输入经销商名称').fill(name)
  await field(app, '输入联系地址').fill('和平路9号')
  await field(app, '选择省市区域').click()
  // Long names of its counties must not widen their wheel.
  await button(app, '河北省').click()
  await expect(app.front.locator('.van-picker-column').last()).toBeInViewport({ ratio: 1 })
  await button(app, '确认').click()
  await expect(field(app, '输入联系地址')).toHaveValue(/.+和平路9号$/)
  await field(app, '输入联系人名称').fill('赵丰')
  await field(app, '输入固话或手机号').fill('13900001111')
  await field(app, '选择或录入合作状态').fill('合作')
  await button(app, '完成添加').click()
}

async function audit(app: App, name: string) {
  await card(app, name).click()
  await choose(app, '审核')
}

test('a new customer is registered once, approved by one of two auditors, and gets a dealer', async ({
  app,
  page,
  browser,
}) => {
  await app.login('xiaoshou')
  await button(app, '业务')
    .or(page.getByRole('button', { name: '业务' }))
    .first()
    .click()
  await app.front.getByText('新增客户', { exact: true }).click()
  await app.injectFaults({ path: CREATE, loseReply: true })
  await register(app, '丰禾商行')
  await chooseInNotice(app, '已生效')
  expect(await app.calls(CREATE)).toHaveLength(1)

  const finance = await openOnOtherPhone(app, browser)
  const listed = '/pages/Customer/Customers?DealerLevel=1'
  await app.open(listed)
  await finance.open(listed, 'caiwu')
  await expect(card(app, '丰禾商行')).toHaveText([/待审核/])
  await audit(app, '丰禾商行')
  await audit(finance, '丰禾商行')
  await button(app, '提交审核结果').click()
  await expect(card(app, '丰禾商行')).not.toContainText('待审核')
  await finance.front.getByRole('radio', { name: '未通过' }).click()
  await button(finance, '提交审核结果').click()
  await expect(finance.page.getByText('不通过的审核需要注明原因')).toBeVisible()
  await field(finance, '输入审核描述信息(未通过必填)').fill('资料不全')
  await button(finance, '提交审核结果').click()
  await expect(finance.page.getByText('该客户已审核通过')).toBeVisible()

  await card(app, '丰禾商行').click()
  await choose(app, '查看')
  await choose(app, '下级经销商')
  await button(app, '新增').click()
  await expect(app.front.getByLabel('上级经销商')).toHaveValue('丰禾商行')
  await register(app, '丰禾二店')
  await expect(card(app, '丰禾二店')).toContainText('待审核')
  expect((await app.calls(CREATE)).at(-1)).toMatchObject({ DealerLevel: 2 })
})

test('a follow-up of a customer keeps its location, and takes over nothing from the last one', async ({
  app,
  page,
  context,
}) => {
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 30.5, longitude: 114.3 })
  await app.open('/pages/Sale/Customer')
  const [first, second] = ['江夏区王秀英食品商行', '夷陵区李雅琴副食批发部']
  const begin = async (customer: string) => {
    await card(app, customer).click()
    await choose(app, '登记客户关系维护信息')
  }
  await begin(first)
  await expect(app.front.getByLabel('当前位置')).toHaveValue(/清河县/)
  await field(app, '输入详情描述').fill('核对陈列')
  await page.goBack()
  await context.clearPermissions()
  await begin(second)
  await expect(field(app, '输入详情描述')).toHaveValue('')
  await field(app, '咨询、拜访、推广、宴请等').fill('线下拜访')
  await field(app, '输入详情描述').fill('补充样品')
  await button(app, '完成添加').click()
  await expect(page.getByText('创建跟进记录成功')).toBeVisible()
  await card(app, second).click()
  await choose(app, '客户关系维护记录')
  await expect(card(app, '补充样品')).not.toContainText('发生地址')
})

test('a customer can only order certain products, at special prices', async ({ app, page }) => {
  const products = '/pages/Customer/CustomerProducts?CustomerID=8001'
  await app.open(products)
  await button(app, '新增').click()
  const list = app.front.locator('.titled-popup:visible')
  await list.getByPlaceholder('关键字查询').fill('山楂汁')
  await list.getByRole('button', { name: '搜索' }).click()
  await expect(list.getByRole('article').filter({ hasNotText: '山楂汁' })).toHaveCount(0)
  const box = list.getByRole('article').filter({ hasText: '箱' }).first()
  const toggle = async () => {
    await box.click()
    await answer(app, '确定')
  }
  await app.injectFaults({ path: '/api/Customer/AddCustomerLimitProduct', loseReply: true })
  await toggle()
  await expect(box.getByLabel('已关联')).toBeVisible()
  await toggle()
  await expect(page.getByText('删除成功')).toBeVisible()
  await toggle()
  await expect(page.getByText('创建关联成功')).toBeVisible()
  await button(app, '关闭').click()
  await expect(list).toHaveCount(0)

  const changePrice = async (text: string) => {
    await card(app, '山楂汁').click()
    await choose(app, '更改客户预定价格')
    await page.getByRole('alertdialog').getByRole('textbox').fill(text)
    // The new price shows at once, however slow the line is.
    const path = '/api/Customer/QueryCustomerAllLimitProducts'
    await app.injectFaults({ path, delay: 60_000 })
    await answer(app, '确认')
  }
  await changePrice('1,200')
  await expect(card(app, '山楂汁')).toContainText('¥1,200')
  await changePrice('88。5元')
  await expect(card(app, '山楂汁')).toContainText('¥88.5')
  await app.open(products)
  await expect(card(app, '山楂汁')).toContainText('¥88.5')
})

test('the stock of all dealers is narrowed to a level', async ({ app }) => {
  const path = '/api/Customer/QueryAllCustomerStorages'
  await app.open('/pages/Customer/CustomerAllStorages')
  const owners = app.front.getByRole('article')
  await expect(owners.first()).toBeVisible()
  await button(app, '筛选').click()
  await button(app, '2级').click()
  await button(app, '筛选客户库存').click()
  await expect.poll(async () => (await app.calls(path)).length).toBe(2)
  const [, narrowed] = await app.calls(path)
  expect(narrowed).toEqual({ PageNum: 1, PageSize: 10, Keyword: '', DealerLevels: 2 })
})
