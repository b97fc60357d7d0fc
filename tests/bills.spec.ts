import { type App, expect, test } from './harness'
import { chooseBill, customer, openBills, shipBoxes } from './outCollect/steps'
import { answer, balance, card, choose, chooseInNotice, openEntry, openOnOtherPhone } from './steps'

const PURCHASE = '/api/bill/CreatePurchaseBill'
const SALE = '/api/bill/CreateSaleBill'

const button = ({ front }: App, name: string) => front.getByRole('button', { name })

/** Opens the list of a field and chooses a row. */
async function fill(app: App, field: string, row: string) {
  await app.front.getByText(field, { exact: true }).click()
  await app.front.getByRole('radio', { name: row }).first().click()
}

async function find(app: App, name: string) {
  const list = app.front.locator('.titled-popup:visible')
  await list.getByPlaceholder('关键字查询').fill(name)
  await list.getByRole('button', { name: '搜索' }).click()
  await expect(list.getByRole('radio').filter({ hasNotText: name })).toHaveCount(0)
}

async function chooseMaterial(app: App, name: string) {
  await button(app, '添加产品').click()
  await choose(app, '检索库存项目')
  await find(app, name)
  await app.front.getByRole('radio', { name }).click()
}

async function typeBatch(app: App, count: string, price: string) {
  await app.front.getByLabel('采购数量').fill(count)
  await app.front.getByLabel('采购单价').fill(price)
  await app.front.getByLabel('生产日期').click()
  await button(app, '确认').click()
  await button(app, '保存编辑').click()
}

async function buy(app: App, name: string, count: string, price: string) {
  await chooseMaterial(app, name)
  await typeBatch(app, count, price)
  await expect(card(app, name)).toBeVisible()
}

/** Expects a stock list to show this count. */
async function expectStock(app: App, list: string, name: string, count: string) {
  await app.open(`/pages/${list}`)
  await app.front.getByPlaceholder('关键字查询').fill(name)
  await button(app, '搜索').click()
  await expect(card(app, name).first()).toContainText(count)
}

async function startSale(app: App, customer?: string) {
  await app.open('/pages/Sale/CreateSaleBill')
  if (customer) await fill(app, '客户名称', customer)
}

async function chooseGoods(app: App, name: string, stock: string) {
  await button(app, '添加产品').click()
  await find(app, name)
  await app.front.getByRole('radio', { name: `${name} 库存：${stock}` }).click()
}

/** Takes goods from batches, with a count for each warehouse. */
async function take(app: App, name: string, counts: Record<string, string>) {
  for (const [warehouse, count] of Object.entries(counts)) {
    const batch = card(app, `所在库房：${warehouse}`).first()
    await batch.getByPlaceholder('输入数量').fill(count)
  }
  await button(app, '提交配置结果').click()
  await expect(card(app, name)).toContainText('出库配置')
}

test('a purchase is paid and in stock once, even if the first answer was lost', async ({
  app,
  page,
}) => {
  const before = await balance(app)
  await app.open('/pages/Supply/CreatePurchasebill')
  await buy(app, '低筋小麦粉', '2', '4600')
  await buy(app, '糖桂花', '33.33', '55.5')
  await fill(app, '供应商', '清河面粉厂')
  await fill(app, '入库库房', '一号原料库')
  await app.front.getByLabel('折扣').fill('50')
  await expect(app.front.getByText('¥11,000.00').last()).toBeVisible()
  await app.screenshot('purchase')

  await app.injectFaults({ path: PURCHASE, loseReply: true })
  await button(app, '挂账结算').click()
  await app.front.getByLabel('挂账金额').fill('3000')
  await button(app, '确认无误 立即保存').click()
  await chooseInNotice(app, '去核对')
  await expect(card(app, '低筋小麦粉').first()).toContainText('2托')
  await page.goBack()
  await chooseInNotice(app, '已生效')
  await answer(app, '继续录入')
  await expect(app.front.getByText('您还没有添加采购项目')).toBeVisible()
  expect(await app.calls(PURCHASE)).toHaveLength(1)

  // The next purchase has no account yet, and needs none as long as it is on credit.
  await buy(app, '糖桂花', '10', '50')
  await fill(app, '供应商', '清河面粉厂')
  await fill(app, '入库库房', '一号原料库')
  await button(app, '挂账结算').click()
  await app.front.getByLabel('挂账金额').fill('300')
  await button(app, '确认无误 立即保存').click()
  await expect(page.getByText('请选择账户')).toBeVisible()
  // The list of accounts has opened.
  await page.goBack()
  await button(app, '挂账结算').click()
  await expect(app.front.getByLabel('挂账金额')).toHaveValue('300')
  await app.front.getByLabel('挂账金额').fill('500')
  await button(app, '确认无误 立即保存').click()
  await expect(page.getByText('创建采购记录成功')).toBeVisible()

  expect(await balance(app)).toBe(before - 8000)
  await expectStock(app, 'Storage/StorageInfo', '低筋小麦粉', '6.94')
  await expectStock(app, 'Storage/StorageInfo', '糖桂花', '76.67')
})

test('a purchase lists each material once, and switches to the supplier with an agreed price', async ({
  app,
  page,
}) => {
  await app.open('/pages/Supply/CreatePurchasebill')
  await fill(app, '供应商', '南湖粮油贸易有限公司')
  await chooseMaterial(app, '全麦粉')
  await page.goBack()
  await expect(app.front.getByRole('textbox', { name: '供应商' })).toHaveValue(
    '南湖粮油贸易有限公司',
  )
  await chooseMaterial(app, '全麦粉')
  await typeBatch(app, '5', '5200')
  await expect(page.getByText('供应商已更换为【白沙面粉厂】')).toBeVisible()
  await buy(app, '全麦粉', '3', '5200')
  await expect(card(app, '全麦粉')).toContainText('数量 8 托')

  await chooseMaterial(app, '全麦粉')
  await typeBatch(app, '1', '5000')
  await expect(page.getByRole('alertdialog')).toContainText('单价不会保留')
  await answer(app, '合并数量')
  await expect(card(app, '全麦粉')).toContainText('数量 9 托')
  await expect(card(app, '全麦粉')).toContainText('¥46,800.00')
  await button(app, '删除').click()
  await answer(app, '确定')
  await button(app, '完成采购').click()
  await expect(page.getByText('请添加采购项目')).toBeVisible()
})

test('goods are sold from chosen batches, with a discount and partly on credit', async ({
  app,
  page,
}) => {
  const before = await balance(app)
  // The form must not open without the accounts, or the payment would belong to none.
  await app.injectFaults({ path: '/api/Store/QueryStoreAccounts', loseRequest: true })
  await startSale(app)
  await button(app, '重新加载').click()
  await chooseGoods(app, '山楂汁', '29箱')
  await take(app, '山楂汁', { 成品库: '3', 成品常温库: '4' })
  await expect(card(app, '山楂汁')).toContainText('¥576.00')
  await chooseGoods(app, '黑豆豆浆', '26箱')
  await fill(app, '选择库房', '南湖成品周转库')
  await expect(card(app, '所在库房').filter({ hasNotText: '南湖成品周转库' })).toHaveCount(0)
  await take(app, '黑豆豆浆', { 南湖成品周转库: '5' })
  await app.front.getByLabel('订单折扣').fill('900')
  await expect(app.front.getByLabel('订单折扣')).toHaveValue('816')
  await app.front.getByLabel('订单折扣').fill('16')
  await app.front.getByLabel('挂账金额').fill('300')
  await button(app, '登记并结算').click()
  await expect(page.getByText('请选择客户')).toBeVisible()
  await app.front.getByRole('radio', { name: customer }).click()
  await app.screenshot('sale')

  // Batches that were chosen for another count don't match the bill any more.
  await card(app, '黑豆豆浆').getByLabel('数量').fill('4')
  await button(app, '登记并结算').click()
  await expect(page.getByText('请配置产品[黑豆豆浆]的批次出库数量')).toBeVisible()
  await take(app, '黑豆豆浆', { 南湖成品周转库: '5' })
  await app.doubleTap(button(app, '登记并结算'))
  await expect(page.getByText('发货单信息登记成功')).toBeVisible()
  const [sale, ...others] = await app.calls(SALE)
  expect(others).toEqual([])
  expect(sale).toMatchObject({ Saler: customer, TotalAmount: 816, DebtAmount: 300 })

  expect(await balance(app)).toBe(before + 500)
  for (const [name, left] of Object.entries({ 山楂汁: '23箱', 黑豆豆浆: '21箱' })) {
    await startSale(app)
    await chooseGoods(app, name, left)
  }
})

test('a sale that is now smaller than its credit is unpaid only if that is meant', async ({
  app,
  page,
}) => {
  await page.setViewportSize({ width: 360, height: 640 })
  await startSale(app, customer)
  await chooseGoods(app, '山楂汁', '29箱')
  await take(app, '山楂汁', { 成品常温库: '4' })
  for (const field of ['挂账金额', '收款账户'])
    await expect(app.front.getByLabel(field)).toBeInViewport({ ratio: 1 })
  await app.front.getByLabel('挂账金额').fill('300')
  await card(app, '山楂汁').getByLabel('数量').fill('1')
  await button(app, '登记并结算').click()
  await take(app, '山楂汁', { 成品常温库: '1' })
  await button(app, '登记并结算').click()
  await expect(page.getByRole('alertdialog')).toContainText('实收金额 ¥0.00')
  await app.screenshot('onlyCredit')
  await answer(app, '取消')
  await app.front.getByLabel('挂账金额').fill('')
  await button(app, '登记并结算').click()
  await expect(page.getByText('发货单信息登记成功')).toBeVisible()
  expect(await app.calls(SALE)).toMatchObject([{ DebtAmount: 0, PaymentAmount: 96 }])
})

test('an order still waits for its goods if they go to another customer in the end', async ({
  app,
}) => {
  const chooseOrder = async (content: string) => {
    await button(app, '选择订单').click()
    await app.front.getByRole('radio', { name: content }).click()
  }
  const openOrder = async () => {
    await startSale(app)
    await chooseOrder('山楂汁 10箱')
    await expect(card(app, '山楂汁')).toContainText('订单剩余：10箱')
  }
  await startSale(app)
  await chooseOrder('黑豆豆浆 12箱')
  await app.front.getByLabel('订单折扣').fill('100')
  await app.front.getByLabel('挂账金额').fill('50')
  await chooseOrder('山楂汁 10箱')
  await answer(app, '确定')
  await expect(card(app, '山楂汁')).toContainText('订单剩余：10箱')
  await expect(app.front.getByLabel('订单折扣')).toHaveValue('')
  await expect(app.front.getByLabel('挂账金额')).toHaveValue('')

  await openOrder()
  await fill(app, '客户名称', customer)
  await answer(app, '确定')
  await button(app, '登记并结算').click()
  await take(app, '山楂汁', { 成品常温库: '10' })
  await button(app, '登记并结算').click()
  await expect(app.page.getByText('发货单信息登记成功')).toBeVisible()
  await openOrder()
})

test('goods without a known price need one, and are only free if 0 is typed', async ({
  app,
  page,
}) => {
  await page.route('**/QueryProductStoragesGroupByPackage', async (route) => {
    const response = await route.fetch()
    const json = await response.json()
    for (const row of json.ResData.ArrayData) row.Price = null
    await route.fulfill({ response, json })
  })
  await startSale(app, customer)
  await chooseGoods(app, '山楂汁', '29箱')
  await take(app, '山楂汁', { 成品库: '1' })
  await button(app, '登记并结算').click()
  await expect(card(app, '山楂汁')).toContainText('请输入有效的单价')
  expect(await app.calls(SALE)).toEqual([])
  await card(app, '山楂汁').getByLabel('单价').fill('0')
  await button(app, '登记并结算').click()
  await expect(page.getByText('发货单信息登记成功')).toBeVisible()
  expect(await app.calls(SALE)).toMatchObject([{ TotalAmount: 0, Items: [{ SingleAmount: 0 }] }])
})

test('two salespeople ship no more of an order than it waits for', async ({ app, browser }) => {
  const other = await openOnOtherPhone(app, browser)
  for (const phone of [app, other]) {
    await startSale(phone)
    await button(phone, '选择订单').click()
    await phone.front.getByRole('radio', { name: '山楂汁 10箱' }).click()
    await expect(card(phone, '山楂汁')).toContainText('订单剩余：10箱')
  }
  await card(other, '山楂汁').getByLabel('数量').fill('6')
  await button(other, '登记并结算').click()
  await take(other, '山楂汁', { 成品常温库: '6' })
  await button(other, '登记并结算').click()
  await expect(other.page.getByText('发货单信息登记成功')).toBeVisible()

  await button(app, '登记并结算').click()
  await take(app, '山楂汁', { 成品常温库: '10' })
  await button(app, '登记并结算').click()
  await expect(app.page.getByRole('alertdialog')).toContainText('山楂汁 待发货：10箱 → 4箱')
  await answer(app, '知道了')
  await expect(card(app, '山楂汁')).toContainText('订单剩余：4箱')
  await card(app, '山楂汁').getByLabel('数量').fill('4')
  await button(app, '登记并结算').click()
  await take(app, '山楂汁', { 成品常温库: '4' })
  await button(app, '登记并结算').click()
  await expect(app.page.getByText('发货单信息登记成功')).toBeVisible()

  await startSale(app)
  await button(app, '选择订单').click()
  await app.front.getByRole('radio', { name: '山楂汁 10箱' }).click()
  await expect(app.page.getByText('此订单已发货完毕')).toBeVisible()
})

test('a sale by scanning is shipped by one device, and paid for at that moment', async ({
  app,
  page,
  browser,
}) => {
  const buyer = '江夏区王秀英食品商行'
  const before = await balance(app)
  await startSale(app, buyer)
  await button(app, '扫码采集').click()
  await chooseGoods(app, '核桃桃酥', '6盒')
  await page.getByRole('alertdialog').getByRole('textbox').fill('2')
  await answer(app, '确定')
  await expect(card(app, '核桃桃酥')).toContainText('¥78.00')
  await button(app, '登记并结算').click()
  await expect(page.getByText('发货单信息登记成功')).toBeVisible()
  expect(await balance(app)).toBe(before)

  await app.login()
  await openEntry(app, '销售采集')
  await openBills(app)
  await chooseBill(app, '精确', buyer)
  await answer(app, '返回')
  const other = await openOnOtherPhone(app, browser)
  await other.login()
  await openEntry(other, '销售采集')
  await openBills(other)
  await expect(other.front.getByText(customer)).toBeVisible()
  await expect(other.front.getByText(buyer)).toBeHidden()

  await shipBoxes(app)
  expect(await balance(app)).toBe(before + 78)
  await expectStock(app, 'Product/ProductStorage', '核桃桃酥', '6盒')
  await expect(card(app, '核桃桃酥').nth(1)).toContainText('6箱')
})

test('a batch is recalled once, from all customers who still have some of it', {
  tag: '@twice',
}, async ({ app, page, browser }) => {
  const PUBLISH = '/api/Bill/CreateProductCallBackPlan'
  const sheet = ({ front }: App) => front.getByRole('dialog').last()
  await startSale(app, customer)
  await chooseGoods(app, '山楂汁', '29箱')
  const batch = await card(app, '所在库房：成品库').first().getByRole('heading').innerText()
  await take(app, '山楂汁', { 成品库: '2' })
  await button(app, '登记并结算').click()
  await expect(page.getByText('发货单信息登记成功')).toBeVisible()
  await app.open('/pages/Sale/SaleBills')
  await card(app, customer).first().click()
  await choose(app, '撤单/退货')
  await app.front.getByLabel('本次退货').fill('1')
  await button(app, '登记销售退货').click()
  await expect(page.getByText('创建退货记录成功')).toBeVisible()

  await app.open('/pages/Sale/SaleCallBack')
  await button(app, '新增').click()
  await expect(button(app, '发布产品召回')).toBeVisible()
  await app.front.getByPlaceholder('关键字查询').fill(batch)
  await button(app, '搜索').click()
  // It is far down in the list, as it was produced long before the others.
  await expect(async () => {
    if (!(await card(app, '已售数量：29箱').count()))
      await button(app, '加载更多').click({ timeout: 1000 })
    await expect(card(app, '已售数量：29箱')).toHaveCount(1, { timeout: 1000 })
  }).toPass()
  await card(app, '已售数量：29箱').click()
  await app.front.getByPlaceholder('输入召回的原因、备注信息').fill('瓶盖漏气')
  await app.injectFaults({ path: PUBLISH, loseReply: true })
  await button(app, '发布产品召回').click()
  await expect(card(app, '已售数量：29箱')).toHaveCount(0)
  await chooseInNotice(app, '已生效')
  expect(await app.calls(PUBLISH)).toHaveLength(1)
  await expect(card(app, '瓶盖漏气')).toHaveCount(1)
  await expect(card(app, '瓶盖漏气')).toContainText(/已售\s*29箱.*库存剩余\s*2箱/s)

  const other = await openOnOtherPhone(app, browser)
  await other.open('/pages/Sale/SaleCallBack')
  for (const phone of [app, other]) {
    await card(phone, '瓶盖漏气').click()
    await card(phone, customer).getByRole('button', { name: '召回登记' }).click()
    await phone.front.getByPlaceholder('选择召回处置员工').click()
    await sheet(phone).getByRole('radio').first().click()
    await phone.front.getByLabel('召回数量').fill('2')
    await phone.front.getByLabel('处置方案').fill('销毁')
    await button(phone, '提交记录').click()
    await expect(phone.front.getByText('产品召回数量不能大于')).toBeVisible()
    await phone.front.getByLabel('召回数量').fill('1')
  }
  await button(app, '提交记录').click()
  await expect(card(app, customer).first()).toContainText('召回数量：1箱')
  await button(other, '提交记录').click()
  await expect(other.page.getByText('不能重复登记')).toBeVisible()
  await button(other, '关闭').last().click()
  await expect(card(other, customer).first()).toContainText('销毁')
  await expect(button(app, '提交记录')).toBeHidden()
  // The next customer's form keeps the kind of disposal, but not the count.
  await button(app, '召回登记').first().click()
  await expect(app.front.getByLabel('处置方案')).toHaveValue('销毁')
  await expect(app.front.getByLabel('召回数量')).toHaveValue('')
  await button(app, '关闭').last().click()
  await expect(button(app, '提交记录')).toBeHidden()
  await button(app, '关闭').click()
  await expect(card(app, '瓶盖漏气')).toContainText(/已召回\s*1箱/)

  await startSale(app)
  await chooseGoods(app, '山楂汁', '26箱')
})
