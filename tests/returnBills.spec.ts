import { demoCodes } from '../server/company/goods'
import { packageOf } from '../server/company/products'
import { newWorld } from '../server/world'
import type { Request } from '../src/records'
import { buttonWith } from './company/steps'
import { type App, expect, test } from './harness'
import { expectCount } from './outCollect/steps'
import {
  answer,
  button,
  card,
  choose,
  chooseFrom,
  chooseInNotice,
  openEntry,
  openOnOtherPhone,
  otherDevice,
  scan,
  sheet,
} from './steps'

const REQUESTS = '/pages/Sale/RevokeApplyBills'
const REGISTER = '/api/bill/CreateProductStorageRevokeBill'
const { ProductPackageID } = packageOf(newWorld(), 1007, 2)

/** Returns the stock of hawthorn juice by warehouse, and the balance of the first account. */
async function figures(app: App) {
  const post = await otherDevice(app)
  const batches = await post('/api/product/QueryProductStorageByProduceID', { ProductPackageID })
  const accounts = await post('/api/Store/QueryStoreAccounts', {})
  const inStock = (place: string) =>
    batches
      .filter(({ Warehouse }) => Warehouse === place)
      .reduce((sum, { SurplusCount }) => sum + SurplusCount, 0)
  return { batches, inStock, account: accounts.ArrayData[0].AccountBalance }
}

/** Sells six boxes at 96 yuan each, from two warehouses. */
async function sell(app: App) {
  const post = await otherDevice(app)
  const { batches } = await figures(app)
  const Items = [
    {
      ProductPackageID,
      SaleCount: 6,
      SingleAmount: 96,
      OutItems: [
        ['成品常温库', 4],
        ['成品库', 2],
      ].map(([place, OutCount]) => ({
        StorageID: batches.find(({ Warehouse }) => Warehouse === place)?.StorageID,
        OutCount,
      })),
    },
  ]
  const sale = { SalerID: 8001, BillTime: '', Items }
  await post('/api/bill/CreateSaleBill', sale as unknown as Request<'/api/bill/CreateSaleBill'>)
}

test('returned goods are in the requested warehouse, and paid for once', {
  tag: '@twice',
}, async ({ app, page, browser }) => {
  await sell(app)
  const sold = await figures(app)
  expect(sold.inStock('成品常温库')).toBe(23)

  await app.open(REQUESTS, 'xiaoshou')
  await buttonWith(app, '新增').click()
  await choose(app, '从销售单创建退货申请单')
  await sheet(app).getByRole('radio').first().click()
  const line = card(app, '山楂汁')
  const count = app.front.getByPlaceholder('输入退货入库数量')
  await line.getByRole('button', { name: '更改' }).click()
  await count.fill('7')
  await page.goBack()
  await answer(app, '仍然离开')
  await expect(line).toContainText(/数量\s*0/)
  await line.getByRole('button', { name: '更改' }).click()
  await count.fill('3')
  await app.front.getByPlaceholder('输入退货入库单价').fill('90')
  await buttonWith(app, '确定').click()
  await chooseFrom(app, '选择退货入库库房', '成品常温库')
  await chooseFrom(app, '选择审核的财务人员', '陆文静')
  await buttonWith(app, '提交订单').click()

  await card(app, '待审核').waitFor()
  await app.open(REQUESTS, 'caiwu')
  await card(app, '待审核').click()
  await choose(app, '审核')
  await chooseFrom(app, '选择内勤角色入库人')
  await buttonWith(app, '提交审核').click()

  await card(app, '待入库').waitFor()
  await app.open(REQUESTS, 'cangguan')
  await card(app, '待入库').click()
  await choose(app, '创建退货入库单')
  await buttonWith(app, '入库配置').waitFor()
  // Leaving an unchanged form asks no question.
  await page.goBack()
  await card(app, '待入库').click()
  await choose(app, '创建退货入库单')
  await buttonWith(app, '入库配置').click()
  const into = (place: string, phone = app) =>
    card(phone, `所在库房：${place}`).first().getByPlaceholder('输入数量')
  await into('成品常温库').fill('2')
  await into('成品库').fill('8')
  await expect(into('成品库')).toHaveValue('1')
  await buttonWith(app, '提交配置结果').click()
  await expect(page.getByRole('alertdialog')).toContainText(
    /存入【成品常温库】.*1箱 将记入【成品库】的库存/s,
  )
  await app.screenshot('returnElsewhere')
  await answer(app, '重新选择')
  await into('成品库').fill('')
  await into('成品常温库').fill('3')
  await buttonWith(app, '提交配置结果').click()
  // The customer hasn't paid yet, so the refund has to stay on credit.
  const credit = app.front.getByLabel('挂账金额')
  await expect(credit).toHaveValue('270')
  await app.front.getByLabel('付款折扣').fill('20')
  await credit.fill('50')
  await expect(app.front.getByText('最少¥250.00')).toBeVisible()
  await app.front.getByText('实付金额').first().scrollIntoViewIfNeeded()
  await app.screenshot('returnUnpaid')
  const other = await openOnOtherPhone(app, browser)
  await other.open(REQUESTS, 'cangguan')
  await card(other, '待入库').click()
  await choose(other, '创建退货入库单')
  await buttonWith(other, '入库配置').click()
  await into('成品常温库', other).fill('3')
  await buttonWith(other, '提交配置结果').click()
  await buttonWith(other, '登记并结算').waitFor()
  await app.injectFaults({ path: REGISTER, loseReply: true })
  await buttonWith(app, '登记并结算').click()
  await chooseInNotice(app, '已生效')
  await card(app, '已完结').waitFor()
  await buttonWith(other, '登记并结算').click()
  await expect(other.page.getByText('此退货申请已由同事处理')).toBeVisible()
  expect(await app.calls(REGISTER)).toHaveLength(1)

  const now = await figures(app)
  expect(now.account).toBe(sold.account)
  expect(now.inStock('成品常温库')).toBe(26)

  // The customer owes that much less for the sale.
  const post = await otherDevice(app)
  const [owing] = (await post('/api/Bill/QuerySaleSettlementBills', { IsDebt: 1 })).ArrayData
  expect(owing.DebtAmount - owing.DebtRefundAmount).toBe(326)
})

test('goods that have run out come back without a bill, and are paid for', async ({
  app,
  page,
}) => {
  await app.control({ settings: { SkipLevelDelivery: '1' } })
  const post = await otherDevice(app)
  const { batches, account } = await figures(app)
  const OutItems = batches.flatMap(({ StorageID, SurplusCount: OutCount }) =>
    OutCount ? { StorageID, OutCount } : [],
  )
  const SaleCount = OutItems.reduce((sum, { OutCount }) => sum + OutCount, 0)
  const Items = [{ ProductPackageID, SaleCount, SingleAmount: 96, OutItems }]
  const sale = { SalerID: 8001, BillTime: '', Items }
  await post('/api/bill/CreateSaleBill', sale as unknown as Request<'/api/bill/CreateSaleBill'>)

  await app.open('/pages/Sale/CreateRevokeInBill')
  // Dealers of lower levels can return goods, too. A slow answer must not close their list.
  await app.injectFaults({ path: '/api/store/StoreSettingByKey', delay: 1500, calls: 9 })
  await app.front.getByPlaceholder('选择客户').click()
  await sheet(app).getByRole('button', { name: '查看下级' }).first().click()
  await sheet(app).getByRole('radio', { name: '雨花区马建国便利店' }).click()
  await chooseFrom(app, '选择退货入库库房', '成品常温库')
  await app.front.getByRole('button', { name: '添加产品' }).click()
  await sheet(app).getByPlaceholder('关键字查询').fill('山楂汁')
  await sheet(app).getByRole('button', { name: '搜索' }).click()
  await sheet(app).getByRole('radio', { name: '山楂汁 库存：0箱' }).click()
  await page.getByRole('alertdialog').getByRole('textbox').fill('2')
  await answer(app, '确定')
  await card(app, '山楂汁').getByLabel('单价').fill('90.5')
  await buttonWith(app, '入库配置').click()
  const own = card(app, '所在库房：成品常温库').first()
  await own.getByPlaceholder('输入数量').fill('2')
  await buttonWith(app, '提交配置结果').click()
  await buttonWith(app, '登记并结算').click()
  await expect(page.getByText('退货入库单登记成功')).toBeVisible()
  const now = await figures(app)
  expect([now.inStock('成品常温库'), now.account]).toEqual([2, account - 181])
})

test('a return paid at its audit is scanned by one device, without another payment', async ({
  app,
  page,
}) => {
  await app.control({ settings: { ProductRevokeSettlementOpportunity: '1' } })
  const post = await otherDevice(app)
  const cake = packageOf(newWorld(), 1003, 2)
  const request = (RevokePrice: number) =>
    ({
      ...{ CustomerID: 8001, WarehouseID: 405, AuditerID: 1 },
      Items: [{ ...cake, RevokeCount: 1, RevokePrice }],
    }) as unknown as Request<'/api/bill/CreateProductStorageRevokeApplyBill'>
  const inStock = async () => {
    const batches = await post('/api/product/QueryProductStorageByProduceID', cake)
    return batches.reduce((sum, { SurplusCount }) => sum + SurplusCount, 0)
  }
  const { account } = await figures(app)
  expect(await inStock()).toBe(15)
  await post('/api/bill/CreateProductStorageRevokeApplyBill', request(120))

  await app.open(REQUESTS)
  const { BillNo } = (await post('/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems', {}))
    .ArrayData[0]
  const audit = async () => {
    await card(app, '待审核').click()
    await choose(app, '审核')
    await chooseFrom(app, '选择内勤角色入库人')
    await app.front.getByLabel('付款折扣').fill('30')
    await app.front.getByLabel('挂账金额').fill('40')
  }
  await audit()
  await post('/api/bill/EditProductStorageRevokeApplyBill', { ...request(130), BillNo })
  await buttonWith(app, '审核完成并结算').click()
  await expect(page.getByRole('alertdialog')).toContainText('退货总额：¥120 → ¥130')
  await app.open(REQUESTS)
  await audit()
  await buttonWith(app, '审核完成并结算').click()

  await card(app, '待入库').click()
  await choose(app, '创建退货入库单')
  await buttonWith(app, '登记退货入库单').waitFor()
  await expect(app.front.getByText('支付信息')).toBeHidden()
  // The same holds if the company now settles returns when the goods arrive.
  await app.control({ settings: { ProductRevokeSettlementOpportunity: '0' } })
  await page.goBack()
  await card(app, '待入库').click()
  await choose(app, '创建退货入库单')
  // The goods may have been sold without codes, and a published task can't be taken back.
  const scanned = button(app, '扫码采集')
  await scanned.click()
  await buttonWith(app, '登记退货入库单').click()
  await answer(app, '没有')
  await expect(button(app, '登记入库')).toHaveAttribute('aria-pressed', 'true')
  await scanned.click()
  await buttonWith(app, '登记退货入库单').click()
  await answer(app, '扫过')
  await expect(card(app, '采集中')).toBeVisible()

  const offered = async () =>
    (await post('/api/Collect/QueryProductStorageRevokeTasks', { DeviceID: 'other' })).TotalCount
  const open = await offered()
  await app.login()
  await openEntry(app, '退货采集')
  await buttonWith(app, '线上任务').click()
  await app.front.getByRole('article').or(app.front.getByText('绿豆饼')).first().click()
  await answer(app, '确认同步')
  await answer(app, '返回')
  expect(await offered()).toBe(open - 1)
  await buttonWith(app, '精确采集').click()
  await expectCount(app, '0/1 箱')
  await scan(app, demoCodes.withDealers[0])
  await answer(app, '知道了')
  await buttonWith(app, '任务提交').click()
  await page.getByRole('button', { name: '核对无误,确认提交' }).click()
  await answer(app, '知道了')

  await app.open(REQUESTS)
  await expect(card(app, '已完结')).toBeVisible()
  expect(await inStock()).toBe(16)
  expect((await figures(app)).account).toBe(account - 60)
})

test('the office has a return scanned by one device, then by another', async ({ app }) => {
  const DISPATCH = '/api/Collect/DispatchProductStorageRevokeBillToCollectDevice'
  await app.control({ settings: { CodeCollectRevokeTaskSyncModel: '1' } })
  await app.open('/pages/Sale/RevokeInBills')
  const bill = card(app, '外包装受潮')
  const sync = bill.getByRole('button', { name: '未同步' })
  const assign = async (device: string) => {
    await sheet(app).getByRole('radio', { name: device }).click()
    await answer(app, '提交任务')
  }
  await sync.click()
  await assign('入库一号机')
  await expect(sync).toContainText('已指派')
  await sync.click()
  await answer(app, '重新指派')
  await assign('发货口手持机')
  const covers = async () => (await app.calls(DISPATCH)).map(({ Cover }) => Cover)
  await expect.poll(covers).toEqual([0, 1])

  await bill.click()
  await choose(app, '退货入库单详情')
  await expect(card(app, '1. 绿豆饼')).toContainText('2袋')
})

test('a return on a lost phone is released, and waits for another one', async ({ app }) => {
  const post = await otherDevice(app)
  const query = { PageNum: 1, PageSize: 10, DeviceID: 'other' }
  const tasks = await post('/api/Collect/QueryProductStorageRevokeTasks', query)
  const { BillNo } = tasks.ArrayData[0]
  await post('/api/collect/ProductStorageRevokeTaskMarkSync', { BillNo, DeviceID: 'other' })

  await app.open('/pages/Collect/SyncProductRevokeInCollectTask')
  await expect(app.front.getByRole('article').first()).toBeVisible()
  await expect(app.front.getByText(BillNo)).toBeHidden()
  await app.open('/pages/Sale/RevokeInBills')
  await card(app, BillNo).getByRole('button', { name: '已同步' }).click()
  await answer(app, '清除同步状态')
  await answer(app, '确定清除')
  await expect(card(app, BillNo)).toContainText('未同步')
  await app.open('/pages/Collect/SyncProductRevokeInCollectTask')
  await expect(app.front.getByText(BillNo)).toBeVisible()
})

test("half a package can't be returned by scanning, as it has no code", async ({ app, page }) => {
  await page.route('**/QueryProductStorageRevokeTasks', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    for (const { Items } of reply.ResData.ArrayData) Items[0].RevokeCount = 1.5
    await route.fulfill({ json: reply })
  })
  await app.open('/pages/Collect/SyncProductRevokeInCollectTask')
  await card(app, '外包装受潮').click()
  await expect(page.getByText('需退货1.5袋，不是整件')).toBeVisible()

  await app.open('/pages/Sale/CreateRevokeInBill')
  await chooseFrom(app, '选择客户')
  await chooseFrom(app, '选择退货入库库房')
  await buttonWith(app, '添加产品').click()
  await sheet(app).getByRole('radio').first().click()
  await page.getByPlaceholder('填入数量').fill('1.5')
  await answer(app, '确定')
  await app.front.getByText('扫码采集').click()
  await buttonWith(app, '登记').last().click()
  await expect(page.getByText('不是整件，无法扫码采集')).toBeVisible()
})
