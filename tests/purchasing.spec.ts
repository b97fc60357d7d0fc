import type { Locator } from '@playwright/test'
import type { Request } from '../src/records'
import { type App, expect, test } from './harness'
import { answer, card, choose, chooseInNotice, openOnOtherPhone, otherDevice } from './steps'

const button = ({ front }: App, name: string) => front.getByRole('button', { name })

async function find(app: App, name: string) {
  const list = app.front.locator('.titled-popup:visible')
  await list.getByPlaceholder('关键字查询').fill(name)
  await list.getByRole('button', { name: '搜索' }).click()
  await expect(list.getByRole('radio').filter({ hasNotText: name })).toHaveCount(0)
  await list.getByRole('radio', { name }).click()
}

async function need(app: App, name: string, count: string) {
  await app.open('/pages/Supply/CreateStorageDemandBill', 'caigou')
  await button(app, '添加项目').click()
  await find(app, name)
  await app.page.getByRole('alertdialog').getByRole('textbox').fill(count)
  await answer(app, '确定')
  await button(app, '登记采购需求单').click()
  await expect(app.page.getByText('登记采购需求单成功')).toBeVisible()
}

async function pass(app: App, text: string) {
  await app.open('/pages/Supply/StorageDemand', 'caigou')
  await card(app, text).click()
  await choose(app, '审核')
  await button(app, '提交审核结果').click()
  await expect(card(app, text).first()).toContainText('待处理')
}

/** Turns an audited need into a complete purchase, without the item that its supplier lacks. */
async function takeOver(app: App, material: string, lacking?: string) {
  await app.open('/pages/Supply/CreatePurchasebill')
  await button(app, '添加产品').click()
  await choose(app, '从需求单选择')
  await card(app, material).click()
  await button(app, '下一步').click()
  if (lacking) await card(app, lacking).getByRole('button', { name: '删除' }).click()
  await app.front.getByLabel('产地').fill('海州')
  await app.front.getByLabel('生产日期').click()
  await button(app, '确认').click()
  await button(app, '添加采购项目').click()
  await expect(app.page.getByRole('alertdialog')).toContainText('¥920.00/箱')
  await answer(app, '单价无误')
  await expect(card(app, material)).toContainText('¥1,840')
  for (const field of ['供应商', '入库库房']) {
    await app.front.getByText(field, { exact: true }).click()
    await app.front.getByRole('radio').first().click()
  }
}

async function pay(app: App) {
  await button(app, '完成采购').click()
  await button(app, '检查无误 立即保存').click()
}

test('a demand is purchased once, and waits again after everything was sent back', {
  tag: '@twice',
}, async ({ app, browser }) => {
  const REVOKE = '/api/bill/CreatePurchaseRevokeBill'
  const other = await openOnOtherPhone(app, browser)
  await need(app, '无盐黄油', '2')
  await pass(app, '无盐黄油')
  await app.injectFaults({ path: '/api/Storage/StorageSingleItem', loseRequest: true })
  await takeOver(app, '无盐黄油')
  await takeOver(other, '无盐黄油')
  await pay(app)
  await answer(app, '退出')
  await pay(other)
  await expect(other.page.getByText('已采购或已结单')).toBeVisible()

  await app.open('/pages/Supply/Purchasebills')
  await card(app, '无盐黄油').first().click()
  await choose(app, '撤单/退货')
  await expect(app.front.getByText('¥1,840.00').last()).toBeVisible()
  await app.injectFaults({ path: REVOKE, loseReply: true })
  await button(app, '提交退货信息').click()
  await chooseInNotice(app, '已生效')
  await expect(card(app, '无盐黄油').first()).toContainText('已撤单 【退】')
  expect(await app.calls(REVOKE)).toHaveLength(1)
  await app.open('/pages/Supply/SelectPurchaseDemandList')
  await expect(card(app, '无盐黄油')).toBeVisible()
})

test('materials that a supplier lacks wait for the next purchase', async ({ app }) => {
  const post = await otherDevice(app)
  const Items = [
    { ItemID: 'M2005', DemandCount: 8, Remark: '' },
    { ItemID: 'M2007', DemandCount: 3, Remark: '' },
  ]
  await post('/api/Storage/CreateStorageDemandBill', { Bill: { BillNo: null }, Items })
  await pass(app, '无盐黄油')
  await takeOver(app, '无盐黄油', '白砂糖')
  await pay(app)
  await answer(app, '退出')
  await app.open('/pages/Supply/SelectPurchaseDemandList')
  await card(app, '无盐黄油').click()
  await button(app, '下一步').click()
  await expect(app.front.getByRole('article')).toHaveText(/白砂糖/)
})

test('a need that was changed while it is audited is not approved unread', async ({ app }) => {
  await need(app, '无盐黄油', '2')
  await app.open('/pages/Supply/StorageDemand', 'caigou')
  await card(app, '无盐黄油').click()
  await choose(app, '审核')
  const post = await otherDevice(app)
  const [Bill] = (await post('/api/storage/QueryStorageDemandBills', {})).ArrayData
  const { ArrayData } = await post('/api/Storage/QueryStorageDemandItemsByBillNo', Bill)
  const Items = ArrayData.map((line) => ({ ...line, DemandCount: 800 }))
  await post('/api/Storage/ModifyStorageDemandBill', { Bill, Items })
  await button(app, '提交审核结果').click()
  await expect(app.page.getByRole('alertdialog')).toContainText('数量：8块 → 800块')
  await app.screenshot('changedNeed')
  await answer(app, '知道了')
  await expect(card(app, '无盐黄油').last()).toContainText('200箱')
  expect(await app.calls('/api/Storage/StorageDemandBillAudit')).toEqual([])
  await button(app, '提交审核结果').click()
  await expect(app.page.getByText('审核完成')).toBeVisible()
})

test('bags that are a small part of a container stay as many until they are bought', async ({
  app,
  page,
}) => {
  const post = await otherDevice(app)
  const line = { DemandCount: 3, Remark: '' }
  const needed = [
    { ...line, ItemID: 'M2007' },
    { ...line, ItemID: 'M2014', DemandCount: 100 },
  ]
  await post('/api/Storage/CreateStorageDemandBill', { Bill: { BillNo: null }, Items: needed })
  const [{ BillNo }] = (await post('/api/storage/QueryStorageDemandBills', {})).ArrayData
  await app.open(`/pages/Supply/CreateStorageDemandBill?BillNo=${BillNo}`)
  await card(app, '白砂糖').getByLabel('备注').fill('加急')
  await button(app, '登记采购需求单').click()
  await expect(page.getByText('编辑采购需求单成功')).toBeVisible()
  await post('/api/Storage/StorageDemandBillAudit', { BillNo, AuditStatus: 1, AuditResult: '' })

  const add = async (name: string) => {
    await button(app, '添加产品').click()
    await choose(app, '检索库存项目')
    await find(app, name)
  }
  const date = async (field: Locator) => {
    await field.click()
    await button(app, '确认').click()
  }
  await app.open('/pages/Supply/CreatePurchasebill')
  await add('糖桂花')
  await app.front.getByLabel('采购数量').fill('33.33')
  await app.front.getByLabel('采购单价').fill('55.5')
  await date(app.front.getByLabel('生产日期'))
  await button(app, '保存编辑').click()
  await expect(card(app, '糖桂花')).toContainText('33.33 盒')

  await button(app, '添加产品').click()
  await choose(app, '从需求单选择')
  await card(app, '白砂糖').click()
  await button(app, '下一步').click()
  await expect(card(app, '白砂糖')).toContainText(/0\.015\s*柜.*= 3袋/s)
  for (const name of ['白砂糖', '糖桂花']) {
    await card(app, name).getByLabel('单价').fill('69000')
    await card(app, name).getByLabel('产地').fill('海州')
    await date(card(app, name).getByLabel('生产日期'))
  }
  // Cancel the question once, as users do who don't want to lose the new price.
  await button(app, '添加采购项目').click()
  await answer(app, '取消')
  await button(app, '添加采购项目').click()
  await answer(app, '合并数量')
  await expect(card(app, '白砂糖')).toContainText('¥1,035')
  await expect(card(app, '糖桂花')).toContainText('¥3,700')
  for (const field of ['供应商', '入库库房']) {
    await app.front.getByText(field, { exact: true }).click()
    await app.front.getByRole('radio').first().click()
  }
  await pay(app)
  await answer(app, '继续录入')
  // Only the first bill has a time of day.
  await expect(app.front.getByText(/^\d{4}-\d\d-\d\d$/)).toBeVisible()
  const [{ Items }] = await app.calls('/api/bill/CreatePurchaseBill')
  expect(Items.map(({ PurchaseCount }) => PurchaseCount)).toEqual([200, 3])

  // Input that was discarded must not appear in the next bill.
  await add('玫瑰酱')
  await app.front.getByLabel('采购数量').fill('7')
  await page.goBack()
  await answer(app, '仍然离开')
  await add('玫瑰酱')
  await expect(app.front.getByLabel('采购数量')).toHaveValue('')
})

test('a verdict belongs to its line', async ({ app, page }) => {
  await app.open('/pages/Supply/PurchasebillCheck', 'cangguan')
  const [first, second] = [0, 1].map((index) => app.front.getByRole('article').nth(index))
  const judge = async (line: typeof first) => {
    await line.click()
    await choose(app, '采购项目验收')
    await answer(app, '重新验收')
  }
  const reason = app.front.getByPlaceholder('输入验收描述信息(未通过必填)')
  await judge(first)
  await app.front.getByRole('radio', { name: '未通过' }).click()
  await button(app, '提交验收结果').click()
  await expect(page.getByText('请在备注说明未通过原因')).toBeVisible()
  await reason.fill('包装破损')
  await button(app, '提交验收结果').click()
  await expect(first).toContainText('未合格')
  await judge(second)
  await expect(reason).toHaveValue('')
  await expect(app.front.getByRole('radio').first()).toBeChecked()
})

test("an acceptance result can't be overwritten unseen", async ({ app, browser }) => {
  const other = await openOnOtherPhone(app, browser)
  for (const phone of [app, other]) {
    await phone.open('/pages/Supply/PurchasebillCheck', 'cangguan')
    await phone.front.getByRole('article').first().click()
    await choose(phone, '采购项目验收')
    await answer(phone, '重新验收')
  }
  await other.front.getByRole('radio', { name: '未通过' }).click()
  await other.front.getByPlaceholder('输入验收描述信息(未通过必填)').fill('受潮')
  await button(other, '提交验收结果').click()
  await expect(other.front.getByRole('article').first()).toContainText('未合格')

  await button(app, '提交验收结果').click()
  await expect(app.page.getByRole('alertdialog')).toContainText(/验收未通过.*受潮/s)
  await app.page.goBack()
  await expect(app.front.getByPlaceholder('输入验收描述信息(未通过必填)')).toBeVisible()
  expect(await app.calls('/api/storage/StoragePurchaseItemAcceptance')).toHaveLength(1)
})

test('reports are edited with those that a colleague has added', async ({ app }) => {
  await app.open('/pages/Supply/PurchasebillCheck')
  const line = app.front.getByRole('article').first()
  await expect(line).toBeVisible()
  const post = await otherDevice(app)
  const [{ ID }] = (await post('/api/bill/StoragePurchaseItems', { AcceptanceStatus: '' }))
    .ArrayData
  const path = '/api/Storage/ModifyStoragePurchaseItemReportDoc'
  await post(path, { StorageItemID: String(ID), ReportDocUrl: '/img/a.png,/img/b.png' })
  await line.click()
  await choose(app, '批检报告维护')
  await button(app, '保存报告').click()
  await expect(line.locator('.van-image')).toHaveCount(2)
  const sent = (await app.calls(path)).map((call) => [
    Number(call.StorageItemID),
    call.ReportDocUrl,
  ])
  expect(sent).toEqual(Array(2).fill([Number(ID), '/img/a.png,/img/b.png']))
})

test('of two materials on credit, one goes back whole while the other stays', async ({
  app,
  page,
}) => {
  const BillNo = 'HX-7'
  const item = (ItemID: string, SingleAmount: string) => ({
    ItemID,
    SingleAmount,
    PurchaseCount: 1,
    ProductionDate: '2026-01-05',
  })
  const post = await otherDevice(app)
  await post('/api/bill/CreatePurchaseBill', {
    BillNo,
    SupplierID: '901',
    WarehouseID: 401,
    TotalAmount: 530,
    DebtAmount: 530,
    Items: [item('M2002', '380'), item('M2003', '150')],
  } as Request<'/api/bill/CreatePurchaseBill'>)
  await app.open(`/pages/Supply/PurchasebillsBillsRevoke?BillNo=${BillNo}`)
  await card(app, '去核红枣').getByRole('button', { name: '本次不退' }).click()
  await button(app, '提交退货信息').click()
  await expect(page.getByText('创建退货记录成功')).toBeVisible()
  const [bill] = (await post('/api/Bill/StoragePurchaseBills', { Keyword: BillNo })).ArrayData
  expect(bill).toMatchObject({ BillStatus: 1, DebtRefundAmount: 380 })
})

test('the refunds for the bottles of a box add up to its price', async ({ app, page }) => {
  const post = await otherDevice(app)
  const BillNo = 'HX-8'
  const materials = await post('/api/Storage/StorageItems', { Keyword: '糖桂花' })
  const [{ ItemID }] = materials.ArrayData
  await post('/api/bill/CreatePurchaseBill', {
    ...{ BillNo, SupplierID: '901', WarehouseID: 401, TotalAmount: 50, DebtAmount: 50 },
    Items: [{ ItemID, PurchaseCount: 3, SingleAmount: '50', ProductionDate: '2026-01-05' }],
  } as Request<'/api/bill/CreatePurchaseBill'>)
  for (const price of ['¥16.67', '¥16.67', '¥16.66']) {
    await app.open(`/pages/Supply/PurchasebillsBillsRevoke?BillNo=${BillNo}`)
    await app.front.getByLabel('本次退货').fill('1')
    await expect(app.front.getByText(price, { exact: true }).first()).toBeVisible()
    await button(app, '提交退货信息').click()
    await expect(page.getByText('创建退货记录成功')).toBeVisible()
    await expect(page.getByText('创建退货记录成功')).toBeHidden()
  }
  const [bill] = (await post('/api/Bill/StoragePurchaseBills', { Keyword: BillNo })).ArrayData
  expect(bill).toMatchObject({ BillStatus: -1, DebtRefundAmount: 50 })
})

test('a refund above what the purchase has cost is refused', async ({ app, page }) => {
  // Some servers may store the price of a pallet for each of its bags.
  await page.route('**/StoragePurchaseBillAndItems', async (route) => {
    const response = await route.fetch()
    const json = await response.json()
    for (const item of json.ResData.BillItems) item.SingleAmount *= 40
    await route.fulfill({ response, json })
  })
  await app.open('/pages/Supply/Purchasebills')
  await card(app, '低筋小麦粉').first().click()
  await choose(app, '撤单/退货')
  await button(app, '提交退货信息').click()
  await expect(
    page.getByText(/按单价计算，本单采购 ¥\S+，高于订单总额 ¥\S+，请核对采购单价/),
  ).toBeVisible()
  expect(await app.calls('/api/bill/CreatePurchaseRevokeBill')).toEqual([])
})
