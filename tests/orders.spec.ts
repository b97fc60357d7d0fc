import type { Browser } from '@playwright/test'
import type { Request } from '../src/records'
import { buttonWith } from './company/steps'
import { type App, expect, test } from './harness'
import { chooseBill, openBills, shipBoxes } from './outCollect/steps'
import {
  answer,
  balance,
  card,
  choose,
  chooseInNotice,
  openEntry,
  openOnOtherPhone,
  otherDevice,
  outwaitServers,
  tapSteadily,
  unansweredNotice,
} from './steps'

const CREATE = '/api/Product/CreateProductDemandBill'
const READ = '/api/Product/QueryProductDemandBillInfo'
const SETTLE = '/api/Product/ProductDemandBillAuditAndSettlement'
const LIST = '/pages/Sale/DemandBills'
const buyer = '江夏区王秀英食品商行'

const line = (app: App, name: string, size: string) =>
  card(app, `[禾溪谷]${name}`).filter({ hasText: size })
const count = (app: App, name: string, size = '2级') =>
  line(app, name, size).getByRole('spinbutton')
const price = (app: App, name: string, size = '2级') => line(app, name, size).getByLabel('售价')

const sheet = ({ front }: App) => front.getByRole('dialog').last()

async function chooseFirst(app: App, field: string, row: string | RegExp = '') {
  await app.front.getByPlaceholder(field).click()
  await sheet(app).getByRole('radio', { name: row }).first().click()
}

/** Opens the summary of the cart and chooses the usual customer. */
async function account(app: App) {
  await buttonWith(app, '核算').click()
  // Submitting opens the chooser of a missing field.
  await buttonWith(app, '提交订单').click()
  await sheet(app).getByRole('radio', { name: buyer }).first().click()
}

async function openAudit(app: App) {
  await app.open(LIST)
  await card(app, buyer).filter({ hasText: '待审核' }).click()
  await choose(app, '审核')
  await expect(app.front.getByText('订货产品')).toBeVisible()
}

test('an order whose answer was lost is found, and not created twice', async ({ app, page }) => {
  await app.login('xiaoshou')
  await openEntry(app, '销售信息', '登记订货单')
  // The price can be entered before the count.
  await price(app, '核桃桃酥').fill('38.9')
  await count(app, '核桃桃酥').fill('3')
  await app.front.getByPlaceholder('关键字查询').fill('山楂汁')
  await price(app, '山楂汁').fill('95.5')
  await count(app, '山楂汁').fill('5')
  // A line keeps its price while its count is changed.
  await count(app, '山楂汁').fill('')
  await count(app, '山楂汁').fill('2')
  await expect(app.front).toContainText('订单总额：¥307.70')
  await account(app)

  await app.injectFaults({ path: CREATE, loseReply: true })
  await buttonWith(app, '提交订单').click()
  await chooseInNotice(app, '去核对')
  await expect(card(app, buyer)).toContainText(/待审核.*核桃桃酥 3盒，山楂汁 2箱/)
  await page.goBack()
  await chooseInNotice(app, '已生效')
  await expect(app.front).toHaveAttribute('data-path', LIST)
  await expect(card(app, buyer)).toHaveCount(1)
  expect(await app.calls(CREATE)).toHaveLength(1)
})

test('a long order keeps all its lines when it is edited', async ({ app, page }) => {
  await app.login('xiaoshou')
  await openEntry(app, '销售信息', '登记订货单')
  // More than the servers return at once.
  for (const i of [0, 1, 2, 3, 4]) await app.front.getByRole('spinbutton').nth(i).fill('2')
  await account(app)
  await buttonWith(app, '提交订单').click()
  await expect(page.getByText('登记产品订货单成功')).toBeVisible()
  await app.open(LIST, 'xiaoshou')
  await card(app, buyer).filter({ hasText: '待审核' }).first().click()
  await choose(app, '编辑')
  await buttonWith(app, '核算').click()
  await buttonWith(app, '提交订单').click()
  await expect(page.getByText('编辑产品订单成功')).toBeVisible()
  expect((await app.calls('/api/Product/ModifyProductDemandBill'))[0].Items).toHaveLength(5)
})

/** Delivery address, which tells this order apart from others of the customer. */
const address = '湖北省武汉市江夏区纸坊街冷库2号门'

async function order(app: App, browser: Browser, agreed: string) {
  const seller = await openOnOtherPhone(app, browser)
  await seller.open('/pages/Sale/CreateDemandBill', 'xiaoshou')
  await price(seller, '核桃桃酥').fill(agreed)
  await count(seller, '核桃桃酥').fill('3')
  await account(seller)
  await sheet(seller).getByText('收件人').first().click()
  await seller.front.getByPlaceholder('输入或选择地址').fill(address)
  await buttonWith(seller, '提交订单').click()
  await expect(seller.page.getByText('登记产品订货单成功')).toBeVisible()
  return seller
}

test('users change the paid goods of an order, and its free ones stay free', async ({
  app,
  browser,
}) => {
  const phone = await order(app, browser, '38')
  // The stand-in keeps one line for each package, but other servers don't.
  await phone.page.route('**/QueryProductDemandItemsByBillNo', async (route) => {
    const response = await route.fetch()
    const json = await response.json()
    const [paid] = json.ResData.ArrayData
    json.ResData.ArrayData.push({ ...paid, ID: 999999, DemandCount: 2, Price: 0 })
    await route.fulfill({ response, json })
  })
  await phone.open(LIST, 'xiaoshou')
  await card(phone, buyer).filter({ hasText: '待审核' }).first().click()
  await choose(phone, '编辑')
  const paid = count(phone, '核桃桃酥')
  await expect(paid).toHaveValue('3')
  await paid.fill('')
  await paid.blur()
  await expect(paid).toHaveValue('0')
  await paid.fill('25')
  await buttonWith(phone, '核算').click()
  await buttonWith(phone, '提交订单').click()
  await expect.poll(() => app.calls('/api/Product/ModifyProductDemandBill')).toHaveLength(1)
  const [{ Items }] = await app.calls('/api/Product/ModifyProductDemandBill')
  expect(Items.map(({ DemandCount, Price }) => [DemandCount, Price])).toEqual([
    [25, 38],
    [2, 0],
  ])
})

test("users see a colleague's changes to the lines of an order before they overwrite them", async ({
  app,
  page,
  browser,
}) => {
  const other = await order(app, browser, '38')
  for (const phone of [app, other]) {
    await phone.open(LIST, 'xiaoshou')
    await card(phone, buyer).filter({ hasText: '待审核' }).first().click()
    await choose(phone, '编辑')
    await expect(count(phone, '核桃桃酥')).toBeVisible()
  }
  const writeRemark = async ({ front }: App, text: string) => {
    await front.getByText('其它信息').click()
    await front.getByPlaceholder('产品销售备注信息').fill(text)
  }
  await count(other, '核桃桃酥').fill('8')
  await buttonWith(other, '核算').click()
  await writeRemark(other, '送到冷库')
  await buttonWith(other, '提交订单').click()
  await expect(other.page.getByText('编辑产品订单成功')).toBeVisible()

  await count(app, '核桃桃酥').fill('5')
  await buttonWith(app, '核算').click()
  await writeRemark(app, '周五以前送')
  await buttonWith(app, '提交订单').click()
  const conflict = app.front.locator('.conflict-note')
  await answer(app, '知道了')
  await expect(conflict).toContainText(/已保存\s*8盒.*您填写的\s*5盒/s)
  await expect(conflict).toContainText(/已保存\s*送到冷库.*您填写的\s*周五以前送/s)
  await app.screenshot('conflict')
  await buttonWith(app, '提交订单').click()
  await expect(page.getByText('编辑产品订单成功')).toBeVisible()
  await expect(card(app, buyer).first()).toContainText('核桃桃酥 5盒')
})

test('an audit settles the present order, not an earlier version @twice', async ({
  app,
  page,
  browser,
}) => {
  await app.control({ settings: { SaleSettlementOpportunity: '1' } })
  const before = await balance(app)
  const seller = await order(app, browser, '115.5')
  await openAudit(app)

  await seller.open(LIST, 'xiaoshou')
  await card(seller, buyer).filter({ hasText: '待审核' }).click()
  await choose(seller, '编辑')
  await expect(count(seller, '核桃桃酥')).toHaveValue('3')
  await buttonWith(seller, '核算').click()
  await sheet(seller).getByRole('spinbutton').fill('4')
  await buttonWith(seller, '提交订单').click()
  await expect(seller.page.getByText('编辑产品订单成功')).toBeVisible()

  // Orders can't be settled until the person who ships them is chosen.
  await buttonWith(app, '审核完成并结算').click()
  await sheet(app).getByRole('radio').first().click()
  await buttonWith(app, '审核完成并结算').click()
  await expect(page.getByRole('alertdialog')).toContainText('数量：3盒 → 4盒')
  await app.screenshot('changedOrder')
  await answer(app, '知道了')
  expect(await app.calls(SETTLE)).toEqual([])
  await expect(app.front.locator('.foot-sum')).toContainText('¥462.00')
  await app.front.getByLabel('订单折扣').fill('162')
  await app.front.getByLabel('挂账金额').fill('100')
  await app.screenshot('orderAudit')
  await buttonWith(app, '审核完成并结算').click()
  await expect(page.getByText('审核完成', { exact: true })).toBeVisible()
  expect(await balance(app)).toBe(before + 200)

  await app.open(LIST)
  await card(app, buyer).filter({ hasText: '待处理' }).click()
  await choose(app, '销售发货')
  await expect(card(app, '订单剩余')).toContainText('订单剩余：4')
  await expect(app.front.getByText('支付信息')).toBeHidden()
})

test('an auditor who may not know how the company settles is told that this audit does not', async ({
  app,
  browser,
}) => {
  await order(app, browser, '115.5')
  const refuse = { code: -1, text: '暂无权限' }
  await app.injectFaults({ path: '/api/store/StoreSettingByKeys', calls: 99, refuse })
  await openAudit(app)
  await expect(app.front.getByText('未能读取企业的结算设置：暂无权限')).toBeVisible()
  await app.screenshot('unknownSettlement')
})

test('users who check an audit without an answer find their input unchanged', async ({
  app,
  page,
  browser,
}) => {
  await app.control({ settings: { SaleSettlementOpportunity: '1' } })
  await order(app, browser, '115.5')
  await app.open(LIST)
  await card(app, buyer).filter({ hasText: '待审核' }).click()
  // Whoever is still tapping when the order has been read approves nothing.
  await app.injectFaults({ path: READ, delay: 2500 })
  await choose(app, '审核')
  const { width, height } = page.viewportSize() as { width: number; height: number }
  const tap = () => page.touchscreen.tap(width * 0.7, height - 30)
  while (!(await app.front.getByText('订货产品').isVisible())) {
    await page.waitForTimeout(500)
    await tap()
  }
  await tap()
  await expect(app.front.getByRole('dialog')).toHaveCount(1)
  await chooseFirst(app, '选择内勤角色出库人')
  await app.front.getByLabel('订单折扣').fill('12')
  await app.injectFaults({ path: SETTLE, loseRequest: true })
  await buttonWith(app, '审核完成并结算').click()
  await expect(unansweredNotice(app)).toContainText(/审核通过 ¥\d/)
  await chooseInNotice(app, '去核对')
  await card(app, buyer).filter({ hasText: '待审核' }).click()
  await choose(app, '审核')
  await outwaitServers(app)
  await chooseInNotice(app, '未生效')
  await expect(app.front.getByLabel('订单折扣')).toHaveValue('12')
  await buttonWith(app, '审核完成并结算').click()
  await expect(page.getByText('审核完成', { exact: true })).toBeVisible()
})

test('an audited order is followed until a device has scanned its last package @twice', async ({
  app,
  page,
  browser,
}) => {
  await app.control({ settings: { ProductOrderAudit: '1' } })
  await order(app, browser, '39')
  await openAudit(app)
  await chooseFirst(app, '选择内勤角色出库人')
  await buttonWith(app, '提交审核结果').click()
  const ordered = card(app, buyer).first()
  await expect(ordered).toContainText('待处理')
  const BillNo = await ordered.getByRole('heading').innerText()

  await app.open(`/pages/Sale/CreateSaleBill?DemandBillNo=${BillNo}`)
  await card(app, '核桃桃酥').getByLabel('数量').fill('1')
  await buttonWith(app, '登记并结算').click()
  await card(app, '所在库房').first().getByPlaceholder('输入数量').fill('1')
  await buttonWith(app, '提交配置结果').click()
  await buttonWith(app, '登记并结算').click()
  await expect(page.getByText('发货单信息登记成功')).toBeVisible()

  // Register the phone as a device of the company.
  await app.login()
  await expect.poll(() => app.calls('/api/store/SubmitStoreCollectDeviceInfo')).toHaveLength(1)
  await app.open(LIST)
  for (const result of ['已成功指派仓管出库', '此订单已发货完毕']) {
    await ordered.click()
    await choose(app, '指派采集销售')
    await sheet(app).getByRole('radio', { name: '沈清和' }).click()
    await answer(app, '确定')
    await expect(page.getByText(result)).toBeVisible()
  }
  const [task, ...others] = await app.calls('/api/bill/CreateSaleCollectTask')
  expect(others).toEqual([])
  expect(task).toMatchObject({ TotalAmount: 78, Items: [{ SaleCount: 2, TotalAmount: 78 }] })

  await ordered.click()
  await choose(app, '详情')
  await expect(card(app, '已销售')).toContainText('已销售：1盒')
  await expect(app.front).toContainText(address)

  await page.goto('/')
  await openEntry(app, '销售采集')
  await openBills(app)
  await chooseBill(app, '精确', buyer)
  await answer(app, '返回')
  await shipBoxes(app)

  await app.open('/pages/Sale/DemandItems')
  await expect(card(app, BillNo)).toContainText('发货数量：3盒')
  await card(app, BillNo).click()
  await choose(app, '订货单详情')
  await expect(card(app, '已销售')).toContainText('已销售：3盒')
  await expect(app.front).toContainText(/销售发货清单.*销售出库清单/)
  await app.open(LIST)
  await ordered.click()
  await choose(app, '结单')
  await answer(app, '确定')
  await expect(ordered).toContainText('已完结')
})

/** Returns a function that creates or changes orders of cartons, at 100 yuan each by default. */
async function office(app: App) {
  const post = await otherDevice(app)
  const [{ ArrayData: goods }, { ArrayData: customers }] = await Promise.all([
    post('/api/Product/QueryProductStoragesGroupByPackage', { PageSize: 100 }),
    post('/api/Customer/QureyCustomers', { DealerLevel: 1 }),
  ])
  const Bill = { SalerID: customers[0].ID, CreateTime: '2026-01-01' }
  return async (lines: Record<string, number>, BillNo?: string, Price = 100) => {
    const Items = Object.entries(lines).map(([name, DemandCount]) => {
      const found = goods.find((one) => one.Name.includes(name) && one.PackageUnit === '箱')
      return { ...found, DemandCount, Price, PackageRemark: '' }
    })
    const path = BillNo ? '/api/Product/ModifyProductDemandBill' : CREATE
    await post(path, { Bill: { ...Bill, BillNo }, Items } as unknown as Request<typeof path>)
    return (await post('/api/product/QueryProductDemandBills', {})).ArrayData[0].BillNo
  }
}

test('auditors see changes to an order, and keep their own edits of the rest', async ({
  app,
  page,
}) => {
  const DECIDE = '/api/bill/SubmitStoreBillAuditInfo'
  await app.control({ settings: { ProductOrderAudit: '1', ProductOrderAuditRule: '销售' } })
  const order = await office(app)
  const BillNo = await order({ 绿豆饼: 1, 红枣糕: 2 })
  await app.open(`/pages/Sale/DemandBillDetails?BillNo=${BillNo}`)
  // Whoever taps on until the order has been read decides nothing.
  await app.injectFaults({ path: '/api/bill/StoreBillAuditInfo', delay: 2500 })
  await buttonWith(app, '立即审核').click({ trial: true })
  await tapSteadily(app, buttonWith(app, '立即审核'), 700, 7)
  await card(app, '绿豆饼').click()
  await app.front.getByLabel('订购价格').fill('90')
  await buttonWith(app, '保存更改').click()

  await order({ 绿豆饼: 1, 红枣糕: 400, 山楂汁: 3 }, BillNo)
  await buttonWith(app, '提交审核结果').click()
  await expect(page.getByRole('alertdialog')).toContainText(/红枣糕.*2箱 → 400箱.*山楂汁：3箱/s)
  await answer(app, '知道了')
  expect(await app.calls(DECIDE)).toEqual([])
  await expect(card(app, '红枣糕')).toContainText('400箱')
  await buttonWith(app, '提交审核结果').click()
  await answer(app, '知道了')
  const [{ EditItems = [] }] = await app.calls(DECIDE)
  expect(EditItems.map(({ Count, Price }) => [Count, Price])).toEqual([
    [1, 90],
    [400, 100],
    [3, 100],
  ])
})

test('a price changed while its order is being shipped applies once the user has seen it', async ({
  app,
  page,
}) => {
  const SELL = '/api/bill/CreateSaleBill'
  const order = await office(app)
  const BillNo = await order({ 绿豆饼: 1 }, undefined, 4.8)
  await app.open(`/pages/Sale/CreateSaleBill?DemandBillNo=${BillNo}`)
  await buttonWith(app, '登记并结算').click()
  await card(app, '所在库房').first().getByPlaceholder('输入数量').fill('1')
  await buttonWith(app, '提交配置结果').click()
  await app.front.getByLabel('挂账金额').fill('4.8')

  await order({ 绿豆饼: 1 }, BillNo, 48)
  await buttonWith(app, '登记并结算').click()
  await expect(page.getByRole('alertdialog')).toContainText('绿豆饼 单价：¥4.8 → ¥48')
  await app.screenshot('correctedPrice')
  await answer(app, '知道了')
  expect(await app.calls(SELL)).toEqual([])
  await expect(app.front.locator('.foot-sum')).toContainText('¥0.00')
  await buttonWith(app, '登记并结算').click()
  await expect(page.getByText('发货单信息登记成功')).toBeVisible()
  const [sale] = await app.calls(SELL)
  // What was wholly on credit isn't booked as paid.
  expect(sale).toMatchObject({ TotalAmount: 48, DebtAmount: 48, Items: [{ SingleAmount: 48 }] })
})

test('three roles pass an order in turn, for no more than the customer has paid in advance', async ({
  app,
  page,
}) => {
  const edit = async (name: string, field: string, value: string) => {
    await card(app, name).click()
    await app.front.getByLabel(field).fill(value)
    await buttonWith(app, '保存更改').click()
  }
  const pass = async () => {
    await buttonWith(app, '提交审核结果').click()
    await answer(app, '知道了')
  }
  const openNotice = async (account: string) => {
    await app.open('/pages/Tabbar/StoreNotic', account)
    await card(app, '销售订货单待审核').first().click()
    await buttonWith(app, '立即审核').click()
  }

  await app.open('/pages/Sale/CreateDemandBill', 'jituan-xiaoshou')
  await app.front.getByPlaceholder('关键字查询').fill('红枣糕')
  await count(app, '红枣糕', '箱').fill('2')
  // Choosing the same organisation again keeps everything that is in the cart.
  await chooseFirst(app, '选择组织')
  await app.front.getByPlaceholder('关键字查询').fill('绿豆饼')
  await count(app, '绿豆饼', '箱').fill('3')
  await account(app)
  await expect(app.front.getByText('客户预存款:¥1,000.00')).toBeVisible()
  await buttonWith(app, '提交订单').click()
  await expect(page.getByText('登记产品订货单成功')).toBeVisible()

  await openNotice('jituan-xiaoshou')
  await expect(app.front).toContainText('¥1,170.00')
  await pass()
  await edit('绿豆饼', '订购数量', '2')
  await expect(app.front).toContainText('¥1,040.00')
  await pass()
  await edit('绿豆饼', '订购价格', '110')
  await app.screenshot('orderAuditStep')
  await pass()
  await expect(app.front).toContainText(/审核中.*销售秦小雨.*审核通过/)

  await openNotice('jituan-caiwu')
  await expect(card(app, '绿豆饼')).toContainText(/2箱.*单价：¥110/)
  await pass()
  await openNotice('jituan-cangguan')
  await pass()
  await expect(card(app, buyer)).toContainText('待处理')
  await app.open('/pages/Sale/DemandBills', 'jituan')
  await expect(card(app, buyer).first()).toContainText('待处理')
})
