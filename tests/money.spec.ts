import type { Request } from '../src/records'
import { type App, expect, test } from './harness'
import { answer, balance, button, card, choose, chooseFrom, otherDevice } from './steps'

const customer = '鼓楼区周立新便利店'

/** Sells ten boxes for ¥1,000, with a discount of ¥100, and ¥400 on credit. */
async function sell(app: App) {
  const post = await otherDevice(app)
  const [buyer] = (await post('/api/Customer/QureyCustomers', { Keyword: customer })).ArrayData
  const goods = await post('/api/Product/QueryProductStoragesGroupByPackage', {
    Keyword: '黑豆豆浆',
    HaveSurplus: 1,
  })
  const [{ ProductPackageID }] = goods.ArrayData
  const where = { ProductPackageID, HaveSurplus: 1, IsSale: 1 } as const
  const batches = await post('/api/product/QueryProductStorageByProduceID', where)
  const batch = batches.find(({ SurplusCount }) => SurplusCount >= 10)
  const OutItems = [{ StorageID: batch?.StorageID, OutCount: 10, OutRemark: '', Cost: 0 }]
  await post('/api/bill/CreateSaleBill', {
    SalerID: buyer.ID,
    BillTime: '',
    Items: [{ ProductPackageID, SaleCount: 10, SingleAmount: 100, OutItems }],
    TotalAmount: 1000,
    DiscountAmount: 100,
    DebtAmount: 400,
    PaymentAmount: 500,
    StoreAccount: '清河农商银行基本户',
  } as unknown as Request<'/api/bill/CreateSaleBill'>)
  const [{ BillNo }] = (await post('/api/Bill/ProductStorageSaleBills', {})).ArrayData
  const [settlement] = (await post('/api/Bill/QuerySaleSettlementBills', { Keyword: BillNo }))
    .ArrayData
  const owes = async () =>
    (await post('/api/Customer/QureyCustomers', { Keyword: customer })).ArrayData[0].DebtAmount
  return { BillNo, SettlementBillNo: settlement.BillNo, owes, owed: buyer.DebtAmount }
}

test('after everything was returned, all debts and the account are as before', async ({
  app,
  page,
}) => {
  const before = await balance(app)
  const { BillNo, SettlementBillNo, owes, owed } = await sell(app)
  expect([await balance(app), await owes()]).toEqual([before + 500, owed + 400])

  await app.open(`/pages/Sale/SaleBillRepayment?BillNo=${SettlementBillNo}`)
  await app.front.getByLabel('本次收款').fill('500')
  await expect(page.getByText('本次收款金额不能大于欠款剩余金额')).toBeVisible()
  await app.front.getByLabel('本次收款').fill('200')
  await app.front.getByLabel('收款优惠').fill('250')
  await expect(page.getByText('折扣金额不能大于收款金额')).toBeVisible()
  await app.front.getByLabel('收款优惠').fill('50')
  await button(app, '提交收款信息').click()
  await expect(app.front.getByText('历史收款记录(1)')).toBeVisible()
  expect([await balance(app), await owes()]).toEqual([before + 650, owed + 200])

  const giveBack = async (discount: string, payment: string) => {
    await app.open(`/pages/Sale/SaleBillRevoke?BillNo=${BillNo}`)
    await card(app, '黑豆豆浆').getByLabel('本次退货').fill('5')
    await expect(app.front.getByLabel('退款折扣')).toHaveValue(discount)
    await app.front.getByLabel('退货备注').scrollIntoViewIfNeeded()
    await app.screenshot('refund')
    await expect(app.front.getByText(payment, { exact: true }).last()).toBeVisible()
  }
  const register = async () => {
    await button(app, '登记销售退货').click()
    await expect(page.getByText('创建退货记录成功')).toBeVisible()
  }
  await giveBack('75', '¥225.00')
  // A deduction for 5 boxes would take all that is paid back for one.
  await app.front.getByLabel('退款折扣').fill('300')
  await card(app, '黑豆豆浆').getByLabel('本次退货').fill('3')
  await button(app, '登记销售退货').click()
  await expect(page.getByRole('alertdialog')).toContainText('实付 ¥0.00')
  await answer(app, '取消')

  await giveBack('75', '¥225.00')
  await register()
  expect([await balance(app), await owes()]).toEqual([before + 425, owed])

  await giveBack('75', '¥425.00')
  // The refund never exceeds what was paid, whatever is typed.
  await app.front.getByLabel('退款折扣').fill('0')
  await expect(app.front.getByText('¥425.00', { exact: true }).last()).toBeVisible()
  await register()
  expect([await balance(app), await owes()]).toEqual([before, owed])
})

test('refunds of requested returns never exceed what was paid', async ({ app }) => {
  await app.control({ settings: { ProductRevokeSettlementOpportunity: '1' } })
  const before = await balance(app)
  const { BillNo, owes, owed } = await sell(app)
  const post = await otherDevice(app)
  const { BillInfo, Items } = await post('/api/bill/SaleBillAndOutItems', { BillNo })
  const [{ ID: WarehouseID }] = (await post('/api/Storage/Warehouses', { Keyword: '成品常温库' }))
    .ArrayData

  /** Takes back half of the sold goods. */
  const giveBack = async (discount: string, credit: string) => {
    await post('/api/bill/CreateProductStorageRevokeApplyBill', {
      ...{ SaleBillNo: BillNo, CustomerID: BillInfo.SalerID, WarehouseID, AuditerID: 1 },
      Items: [{ ...Items[0], RevokeCount: 5, RevokePrice: 100 }],
    } as unknown as Request<'/api/bill/CreateProductStorageRevokeApplyBill'>)
    await app.open('/pages/Sale/RevokeApplyBills')
    await card(app, '待审核').click()
    await choose(app, '审核')
    await chooseFrom(app, '选择内勤角色入库人')
    await expect(app.front.getByLabel('付款折扣')).toHaveValue(discount)
    await expect(app.front.getByLabel('挂账金额')).toHaveValue(credit)
    await app.front.getByLabel('挂账金额').scrollIntoViewIfNeeded()
    await app.screenshot(`audit${credit}`)
    await app.front.getByRole('button', { name: '审核完成并结算' }).click()
    await expect(card(app, '待审核')).toBeHidden()
  }
  // The ¥400 still owed cancel out, and ¥50 of the ¥500 were a discount.
  await giveBack('50', '400')
  expect(await balance(app)).toBe(before + 450)
  await giveBack('50', '')
  expect([await balance(app), await owes()]).toEqual([before, owed])
})

/** Orders four cartons for ¥384, which are settled at the audit, and paid by default. */
async function orderSettled(app: App, DebtAmount = 0) {
  const post = await otherDevice(app)
  await app.control({ settings: { SaleSettlementOpportunity: '1' } })
  const [buyer] = (await post('/api/Customer/QureyCustomers', { Keyword: customer })).ArrayData
  const goods = await post('/api/Product/QueryProductStoragesGroupByPackage', { Keyword: '山楂汁' })
  const [{ ProductPackageID }] = goods.ArrayData.filter(({ PackageUnit }) => PackageUnit === '箱')
  await post('/api/Product/CreateProductDemandBill', {
    Bill: { SalerID: buyer.ID, CreateTime: '2026-01-05', DemandEndTime: '2026-01-07' },
    Items: [{ ProductPackageID, DemandCount: 4, Price: 96, PackageRemark: '' }],
  } as unknown as Request<'/api/Product/CreateProductDemandBill'>)
  const [{ BillNo }] = (await post('/api/product/QueryProductDemandBills', {})).ArrayData
  await post('/api/Product/ProductDemandBillAuditAndSettlement', {
    BillNo,
    AuditStatus: 1,
    Consigner: '韩大海',
    Order: {
      TotalAmount: 384,
      DebtAmount,
      PaymentAmount: 384 - DebtAmount,
      StoreAccount: '清河农商银行基本户',
    },
  } as unknown as Request<'/api/Product/ProductDemandBillAuditAndSettlement'>)
  return BillNo
}

test("payments for an order aren't requested again, and are shown for goods that were never shipped", async ({
  app,
  page,
}) => {
  const BillNo = await orderSettled(app)
  // From now on, the company settles sales when their goods leave.
  await app.control({ settings: { SaleSettlementOpportunity: '0' } })
  const before = await balance(app)
  // Nothing would refund a lower price.
  await app.open('/pages/Sale/CreateCollectSaleBill')
  await app.front.getByRole('button', { name: '从订单选择' }).click()
  await app.front.getByRole('radio', { name: '山楂汁 4箱' }).click()
  await button(app, '选中此订单').click()
  await answer(app, '确认')
  await expect(card(app, '山楂汁').getByLabel('数量')).toBeVisible()
  await expect(card(app, '山楂汁').getByLabel('单价')).toHaveCount(0)
  await app.open(`/pages/Sale/CreateSaleBill?DemandBillNo=${BillNo}`)
  await card(app, '山楂汁').getByLabel('数量').fill('1')
  await expect(app.front.getByText('支付信息')).toBeHidden()
  await button(app, '登记发货单').click()
  await card(app, '所在库房：成品常温库').first().getByPlaceholder('输入数量').fill('1')
  await button(app, '提交配置结果').click()
  // Busy servers don't make the customer pay again.
  const refuse = { code: -1, text: '服务繁忙' }
  await app.injectFaults({ path: '/api/Bill/QuerySaleSettlementBills', calls: 2, refuse })
  await button(app, '登记发货单').click()
  await expect(page.getByText('发货单信息登记成功')).toBeVisible()
  expect(await balance(app)).toBe(before)

  await app.open('/pages/Sale/DemandBills')
  await card(app, BillNo).click()
  await choose(app, '结单')
  await expect(page.getByRole('alertdialog')).toContainText('¥288.00')
  await app.screenshot('closing')
  await answer(app, '确定')
  await expect(card(app, BillNo)).toContainText('已完结')
})

test('a closed order leads to the debt for goods that never left, until that is written off', async ({
  app,
}) => {
  const post = await otherDevice(app)
  const owes = async () =>
    (await post('/api/Customer/QureyCustomers', { Keyword: customer })).ArrayData[0].DebtAmount
  const owed = await owes()
  const BillNo = await orderSettled(app, 192)
  expect(await owes()).toBe(owed + 192)
  await app.open('/pages/Sale/DemandBills')
  await card(app, BillNo).click()
  await choose(app, '结单')
  const question = app.page.getByRole('alertdialog')
  await expect(question).toContainText('多付 ¥192.00')
  await app.screenshot('closingOwed')
  await answer(app, '确定')
  await expect(card(app, BillNo)).toContainText('已完结')

  await app.open('/pages/Sale/SaleBillCross?isdebt=1')
  await card(app, customer).filter({ hasText: '¥384.00' }).click()
  await choose(app, '欠账还款')
  await expect(app.front.getByText('剩余挂账中有 ¥192.00 的产品没有发货')).toBeVisible()
  await app.front.getByLabel('本次收款').fill('92')
  await button(app, '提交收款信息').click()
  await expect(question).toContainText('客户只欠 ¥0.00')
  // A colleague enters the same payment before the question is answered.
  const [{ BillNo: SettlementBillNo }] = (
    await post('/api/Bill/QuerySaleSettlementBills', { Keyword: BillNo })
  ).ArrayData
  await post('/api/bill/CreateSaleDebtRefundBill', {
    ...{ SettlementBillNo, DebtRefundAmount: 92, DebtRefundPaymentAmount: 92 },
    StoreAccount: '清河农商银行基本户',
  } as unknown as Request<'/api/bill/CreateSaleDebtRefundBill'>)
  await answer(app, '确定')
  await expect(app.page.getByText('数据刚刚更新')).toBeVisible()
  await answer(app, '知道了')
  expect(await owes()).toBe(owed + 100)

  await app.front.getByLabel('本次收款').fill('100')
  await app.front.getByLabel('收款优惠').fill('50')
  await button(app, '提交收款信息').click()
  await expect(app.page.getByText('没有发货的产品请单独核销')).toBeVisible()
  await button(app, '填入核销金额').click()
  await app.screenshot('undueDebt')
  await button(app, '提交收款信息').click()
  await expect(app.front.getByText('已全部还清')).toBeVisible()
  expect(await owes()).toBe(owed)
})

test('an order can be closed even if its payments are unknown', async ({ app }) => {
  const BillNo = await orderSettled(app)
  await app.open('/pages/Sale/DemandBills')
  await app.injectFaults({
    path: '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo',
    refuse: { code: 0, text: '' },
  })
  await card(app, BillNo).click()
  await choose(app, '结单')
  await expect(app.page.getByRole('alertdialog')).toContainText('未能读取')
  await answer(app, '确定')
  await expect(card(app, BillNo)).toContainText('已完结')
})

/** Ships some cartons of an order from the office. */
async function ship(app: App, DemandBillNo: string, count: number) {
  const post = await otherDevice(app)
  const { BillInfo, BillItems } = await post(
    '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo',
    { BillNo: DemandBillNo },
  )
  const [{ ID: DemandItemID, ProductPackageID }] = BillItems
  const where = { ProductPackageID, HaveSurplus: 1, IsSale: 1 } as const
  const batches = await post('/api/product/QueryProductStorageByProduceID', where)
  const batch = batches.find(({ SurplusCount }) => SurplusCount >= count)
  const OutItems = [{ StorageID: batch?.StorageID, OutCount: count }]
  const { SalerID } = BillInfo
  await post('/api/bill/CreateSaleBill', {
    ...{ SalerID, BillTime: '', DemandBillNo },
    Items: [{ ProductPackageID, DemandItemID, SaleCount: count, SingleAmount: 96, OutItems }],
  } as unknown as Request<'/api/bill/CreateSaleBill'>)
  const [{ BillNo }] = (await post('/api/Bill/ProductStorageSaleBills', {})).ArrayData
  return { BillNo, SalerID }
}

test("the debt of an order isn't shown as paid in the list of its sales", async ({ app }) => {
  const { SalerID } = await ship(app, await orderSettled(app, 384), 1)

  await app.open(`/pages/Sale/CustomerSaleBillList?SalerID=${SalerID}&SalerName=周立新&IsDebt=1`)
  await expect(card(app, '¥96.00')).toContainText('见订货单的结算单')
  await expect(app.front.getByText('订货单审核时的挂账不在以下单据中')).toBeVisible()
  await expect(card(app, '¥96.00')).toContainText('实收：见订货单')
  await app.screenshot('owedForOrders')
})

test('payments for a closed order whose goods came back are questioned, as nobody knows what is due', async ({
  app,
}) => {
  const post = await otherDevice(app)
  const DemandBillNo = await orderSettled(app, 384)
  const { BillNo } = await ship(app, DemandBillNo, 2)
  await app.open(`/pages/Sale/SaleBillRevoke?BillNo=${BillNo}`)
  await app.front.getByLabel('本次退货').fill('1')
  await button(app, '登记销售退货').click()
  await expect(app.page.getByText('创建退货记录成功')).toBeVisible()
  await post('/api/Product/ModifyProductDemandBillStatus', { BillNo: DemandBillNo, Status: 4 })

  const settled = await post('/api/Bill/QuerySaleSettlementBills', { Keyword: DemandBillNo })
  await app.open(`/pages/Sale/SaleBillRepayment?BillNo=${settled.ArrayData[0].BillNo}`)
  await app.front.getByLabel('本次收款').fill('288')
  await app.front.getByText('无法得知剩余挂账中有多少应当收取').scrollIntoViewIfNeeded()
  await app.screenshot('unclearDebt')
  await button(app, '提交收款信息').click()
  await expect(app.page.getByRole('alertdialog')).toContainText('无法得知客户欠多少')
  await answer(app, '确定')
  await expect(app.front.getByText('已全部还清')).toBeVisible()
})
