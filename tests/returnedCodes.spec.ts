/*
 * Checks what becomes of sold boxes of walnut cookies that come back: resold, taken back by the
 * office, or scanned by a driver. `sell` books a sale through the API and hands back functions
 * tied to it, so that tests can add returns and read debts without the screen. `figures` reads
 * stock and balance, and the tests compare its results from before and after a step. The steps
 * under test run on one phone, or on two that have opened the same record.
 */
import { demoCodes } from '../server/company/goods'
import { packageOf } from '../server/company/products'
import { newWorld } from '../server/world'
import type { Path, Reply, Request } from '../src/records'
import { type App, expect, test } from './harness'
import { addProduct, expectCount } from './outCollect/steps'
import {
  answer,
  button,
  card,
  choose,
  openEntry,
  openOnOtherPhone,
  otherDevice,
  scan,
} from './steps'

const [box] = demoCodes.boxes
/**
 * The ID comes from a newly built world, so it fits the servers only if their world gives this
 * package the same ID.
 */
const { ProductPackageID } = packageOf(newWorld(), 1001, 2)
const customer = '江夏区吴思远农贸配送站'
const buyer = { SalerID: 8010, CustomerID: 8010 }

/** Returns the stock of walnut cookies in boxes and cartons, and the balance of the first account. */
async function figures(app: App) {
  const post = await otherDevice(app)
  const [account] = (await post('/api/Store/QueryStoreAccounts', {})).ArrayData
  const query = { PageSize: 1000, HaveSurplus: 1 } as const
  const { ArrayData } = await post('/api/Product/QueryProductStoragesGroupByPackage', query)
  // Boxes come first, then cartons. A unit without a matching row gives undefined, not 0, and then
  // fails the comparisons.
  const inStock = ['盒', '箱'].map(
    (unit) =>
      ArrayData.find(({ Name, PackageUnit }) => Name === '核桃桃酥' && PackageUnit === unit)
        ?.SurplusCount,
  )
  return { account: account.AccountBalance, inStock }
}

/** Sells two boxes by their codes, which are paid by default. */
async function sell(app: App, { DiscountAmount = 0, DebtAmount = 0 } = {}) {
  const device = await otherDevice(app)
  /** Sends only the fields that the servers need. */
  const post = <P extends Path>(path: P, sent: object): Promise<Reply<P>> =>
    device(path, sent as Request<P>)
  const sold = { ProductPackageID, SaleCount: 2, SingleAmount: 39 }
  // Two boxes at 39 make 78. A discount of 28 leaves 50 to pay, and a debt of 78 leaves 0.
  const PaymentAmount = 78 - DiscountAmount - DebtAmount
  const terms = { TotalAmount: 78, DiscountAmount, DebtAmount, PaymentAmount, AccountID: 31 }
  await post('/api/bill/CreateSaleCollectTask', { ...buyer, ...terms, Items: [sold] })
  // The new task is taken from the top of the list, so nothing else may be listed before it.
  const [{ BillNo }] = (await post('/api/Collect/QueryProductSaleTasks', {})).ArrayData
  const Codes = demoCodes.boxes.map((Code) => ({ Code }))
  const Products = [{ ProductID: 'P1001', CollectCount: 2, Codes }]
  const task = { ...buyer, TaskID: BillNo, Type: 1, Products, IsFromCode: 1, IsCloudTask: 1 }
  // Booking takes the answer of this check as it is, so the check has to come first.
  const result = await post('/api/Collect/CheckProductSaleOutCollectTaskInfo', task)
  await post('/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver', result)
  /** Takes back the first box, as a driver does who scans it without a request. */
  async function scanBack() {
    // One of the two boxes comes back, which is 39 of the 78. The warehouse is spread last below
    // and wins over fields of the same name in the answer.
    const result = await post('/api/Collect/CheckReturnInScanMixCodes', { Codes: [{ Code: box }] })
    const place = { WarehouseID: 405, WarehouseName: '成品常温库' }
    await post('/api/Collect/SubmitScanMixCodesReturnIn', { ...(result as object), ...place })
  }
  // Asks anew at every call, so a test can compare the debt before and after a step.
  const owes = async () =>
    (await post('/api/Customer/QureyCustomers', { Keyword: customer })).ArrayData[0].DebtAmount
  return { BillNo, post, scanBack, owes }
}

test('returned goods are resold to another customer, once, without entering the stock', {
  tag: '@twice',
}, async ({ app, page, browser }) => {
  const { inStock } = await figures(app)
  const { BillNo, post } = await sell(app)
  const sold = await figures(app)
  // The boxes stay at 6 and the cartons fall from 7 to 6: two boxes sold from the stock count as
  // one carton less.
  expect([inStock, sold.inStock]).toEqual([
    [6, 7],
    [6, 6],
  ])
  const item = { ProductPackageID, RevokeCount: 2, RevokePrice: 39 }
  const request = { ...buyer, SaleBillNo: BillNo, WarehouseID: 405, AuditerID: 1, Items: [item] }
  await post('/api/bill/CreateProductStorageRevokeApplyBill', request)
  const LIST = '/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems'
  const [asked] = (await post(LIST, {})).ArrayData
  const verdict = { BillNo: asked.BillNo, AuditStatus: 1, StorageInStaff: '韩大海' }
  await post('/api/bill/ProductStorageRevokeApplyBillAudit', verdict)

  const other = await openOnOtherPhone(app, browser)
  // Both phones show the request as waiting before either acts, so the second one later acts on an
  // outdated state.
  for (const phone of [app, other]) {
    await phone.open('/pages/Sale/RevokeApplyBills')
    await card(phone, '待入库').click()
  }
  await app.injectFaults({
    path: '/api/Product/SingleProductPackageByID',
    refuse: { code: -1, text: '服务繁忙' },
  })
  await choose(app, '一键转售')
  const submit = button(app, '提交转售信息')
  await submit.click()
  await expect(app.front.getByText('请输入有效的单价')).toBeVisible()
  await card(app, '核桃桃酥').getByLabel('单价').fill('45')
  await submit.click()
  await expect(page.getByText('请选择客户')).toBeVisible()
  await app.front.getByRole('radio', { name: '江夏区王秀英食品商行' }).click()
  await submit.click()
  await expect(card(app, '已转售')).toBeVisible()

  await choose(other, '一键收货')
  await answer(other, '确')
  await expect(other.page.getByText('状态已变更')).toBeVisible()
  // The balance grows by 2 × 45 = 90 and the stock is still that after the sale. So the boxes were
  // not booked in between, and the late receipt on the other phone changed nothing.
  expect(await figures(app)).toEqual({ ...sold, account: sold.account + 90 })

  await app.login()
  await openEntry(app, '溯源查询')
  await scan(app, box)
  await expect(app.front.getByRole('article')).toContainText('江夏区王秀英食品商行')
})

test('goods that the office has taken back only get their code again when it is scanned', async ({
  app,
  page,
}) => {
  const { post } = await sell(app)
  const sold = await figures(app)
  await app.open('/pages/Sale/SaleBills')
  await card(app, customer).first().click()
  await choose(app, '撤单/退货')
  await card(app, '核桃桃酥').getByLabel('本次退货').fill('1')
  await button(app, '登记销售退货').click()
  await expect(page.getByText('创建退货记录成功')).toBeVisible()
  // One box is refunded at 39 and counts as half a carton, so 6 cartons become 6.5.
  const back = { account: sold.account - 39, inStock: [6, 6.5] }
  expect(await figures(app)).toEqual(back)

  await app.login()
  await openEntry(app, '退货采集')
  await button(app, '本地任务').click()
  await app.front.getByPlaceholder('选择退货客户').click()
  await app.front.getByRole('radio', { name: customer }).click()
  await app.front.getByPlaceholder('选择退货入库库房').click()
  await app.front.getByRole('radio', { name: '成品常温库' }).click()
  await app.front.getByText('添加产品').click()
  await addProduct(app, ['核桃桃酥', '2级', '1'])
  await answer(app, '添加完成,核对清单')
  await button(app, '创建精确采集').click()
  await button(app, '精确采集').click()
  await expectCount(app, '0/1 盒')
  await scan(app, box)
  await answer(app, '知道了')
  await button(app, '任务提交').click()
  await page.getByRole('button', { name: '核对无误,确认提交' }).click()
  await answer(app, '知道了')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  // Collecting the code books neither goods nor money again: the figures are still those after the
  // office's return.
  expect(await figures(app)).toEqual(back)
  const Products = [{ ProductID: 'P1001', CollectCount: 1, Codes: [{ Code: box }] }]
  const task = { SalerID: 8001, TaskID: 'next', Type: 1, Products }
  // The box can be shipped again if this check for another sale passes; a rejected call would fail
  // the test.
  await post('/api/Collect/CheckProductSaleOutCollectTaskInfo', task)
})

test('goods that a driver has taken back are refunded once, with the price paid', async ({
  app,
  browser,
}) => {
  // The customer paid 50 for two boxes, so one is refunded with 25 although its price is 39.
  const { scanBack } = await sell(app, { DiscountAmount: 28 })
  const sold = await figures(app)
  await scanBack()
  const other = await openOnOtherPhone(app, browser)
  for (const phone of [app, other]) {
    await phone.open('/pages/Sale/RevokeSettlementBill?isdebt=1', 'caiwu')
    await card(phone, customer).filter({ hasText: '¥39.00' }).click()
    await choose(phone, '欠账还款')
    await expect(phone.front).toContainText(/客户已付\s*¥50.00/)
    await expect(phone.front).toContainText(/剩余挂账\s*¥25.00/)
    // Both forms are filled before either is sent, so the second one tries to refund the same 25
    // again. Both will report the bill as settled, but the account may pay once.
    await phone.front.getByLabel('本次付款').fill('25')
  }
  await app.screenshot('scannedBack')
  await button(app, '提交付款信息').click()
  await expect(app.front.getByText('已全部还清')).toBeVisible()
  await button(other, '提交付款信息').click()
  await expect(other.front.getByText('已全部还清')).toBeVisible()
  expect((await figures(app)).account).toBe(sold.account - 25)
})

test('users who refund goods are told if it is unknown what was paid for them', async ({ app }) => {
  const { scanBack } = await sell(app)
  await scanBack()
  await app.open('/pages/Sale/RevokeSettlementBill?isdebt=1', 'caiwu')
  // Set after the list is open, and for several calls, so that asking again does not help the app.
  await app.injectFaults({
    path: '/api/Bill/QueryProductStorageRevokeBillsIncludeItems',
    refuse: { code: 0, text: '' },
    calls: 9,
  })
  await card(app, customer).filter({ hasText: '¥39.00' }).click()
  await choose(app, '欠账还款')
  await expect(app.front.getByText('无法得知客户为这些货付过多少')).toBeVisible()
  await app.screenshot('untoldSale')
})

test('the office takes the rest of a credit sale back, whatever a driver has scanned of it', async ({
  app,
  page,
}) => {
  const { account } = await figures(app)
  const { BillNo, scanBack, owes } = await sell(app, { DebtAmount: 78 })
  const owed = await owes()
  await scanBack()
  expect(await owes()).toBe(owed - 39)
  await app.open(`/pages/Sale/SaleBillRevoke?BillNo=${BillNo}`)
  await card(app, '核桃桃酥').getByLabel('本次退货').fill('1')
  await button(app, '登记销售退货').click()
  await expect(page.getByText('创建退货记录成功')).toBeVisible()
  // The driver's box and the office's box take 39 each off the debt. Nothing was paid, so the
  // balance is that before the sale.
  expect([await owes(), (await figures(app)).account]).toEqual([owed - 78, account])
})

test('users who accept unpaid goods with one tap are told that the debt remains', async ({
  app,
}) => {
  const { BillNo, post, owes } = await sell(app, { DebtAmount: 78 })
  const owed = await owes()
  const item = { ProductPackageID, RevokeCount: 2, RevokePrice: 39 }
  const request = { ...buyer, SaleBillNo: BillNo, WarehouseID: 405, AuditerID: 1, Items: [item] }
  await post('/api/bill/CreateProductStorageRevokeApplyBill', request)
  await app.open('/pages/Sale/RevokeApplyBills')
  // The first line of the card is kept to find the bill later, because the status that finds the
  // card now is about to change.
  const asked = (await card(app, '待审核').first().innerText()).split('\n')[0]
  const verdict = { BillNo: asked, AuditStatus: 1, StorageInStaff: '韩大海' }
  await post('/api/bill/ProductStorageRevokeApplyBillAudit', verdict)
  await app.open('/pages/Sale/RevokeApplyBills')
  await card(app, asked).click()
  await choose(app, '一键收货')
  await expect(app.page.getByRole('alertdialog')).toContainText('还欠这些货的货款 ¥78.00')
  await app.screenshot('acceptingOwed')
  await answer(app, '确')
  await expect(card(app, asked)).toContainText('已完结')
  expect(await owes()).toBe(owed)
})

test('boxes that come back in parts leave no cent of their debt', async ({ app, page }) => {
  const { BillNo, owes } = await sell(app, { DebtAmount: 78 })
  const owed = await owes()
  // At 39 a box, 0.33 takes off 12.87, so 78 becomes 65.13 and then 52.26. The counts add up to
  // 1.99, and 1.33 × 39 = 51.87 would leave 0.39, but the last return has to clear the debt.
  for (const [count, debt] of [
    ['0.33', 65.13],
    ['0.33', 52.26],
    ['1.33', 0],
  ] as const) {
    await app.open(`/pages/Sale/SaleBillRevoke?BillNo=${BillNo}`)
    await card(app, '核桃桃酥').getByLabel('本次退货').fill(count)
    await button(app, '登记销售退货').click()
    await expect(page.getByText('创建退货记录成功')).toBeVisible()
    // The tolerance covers errors of floating point; a difference of one cent fails.
    expect(await owes()).toBeCloseTo(owed - 78 + debt, 9)
  }
})
