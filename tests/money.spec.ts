import type { Request } from '../src/records'
import { type App, expect, test } from './harness'
import { balance, button, card, otherDevice } from './steps'

const customer = '鼓楼区周立新便利店'

/** Sells ten boxes for ¥1,000: ¥100 are let off, and ¥400 stay on credit. */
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

test('once all has come back, nobody owes anything and the account stands where it began', async ({
  app,
  page,
}) => {
  const before = await balance(app)
  const { BillNo, SettlementBillNo, owes, owed } = await sell(app)
  expect([await balance(app), await owes()]).toEqual([before + 500, owed + 400])

  await app.open(`/pages/Sale/SaleBillRepayment?BillNo=${SettlementBillNo}`)
  await app.front.getByLabel('本次收款').fill('200')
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
  await register()
  expect([await balance(app), await owes()]).toEqual([before + 425, owed])

  await giveBack('75', '¥425.00')
  // Whatever is typed, no more is paid back than was paid.
  await app.front.getByLabel('退款折扣').fill('0')
  await expect(app.front.getByText('¥425.00', { exact: true }).last()).toBeVisible()
  await register()
  expect([await balance(app), await owes()]).toEqual([before, owed])
})
