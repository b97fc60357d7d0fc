import type { Request } from '../src/records'
import { buttonWith } from './company/steps'
import { type App, expect, test } from './harness'
import {
  answer,
  balance,
  card,
  choose,
  chooseFrom,
  chooseInNotice,
  openOnOtherPhone,
  otherDevice,
  sheet,
} from './steps'

const AUDIT = '/api/bill/ProductStorageRevokeApplyBillAuditAndSettlement'
const LIST = '/pages/Sale/RevokeApplyBills'

test('a return is requested from its sale, and paid when it is approved', async ({ app, page }) => {
  await app.control({ settings: { ProductRevokeSettlementOpportunity: '1' } })
  const before = await balance(app)
  await app.open(LIST, 'xiaoshou')
  await buttonWith(app, '新增').click()
  await choose(app, '从销售单创建退货申请单')
  await sheet(app).getByRole('radio').first().click()

  const line = app.front.getByRole('article').first()
  const count = app.front.getByPlaceholder('输入退货入库数量')
  await line.getByRole('button', { name: '更改' }).click()
  await count.fill('9999')
  await buttonWith(app, '确定').click()
  await expect(app.front.getByText('退货数量大于可退数量，输入无效')).toBeVisible()
  await count.fill('')
  await app.front.getByPlaceholder('输入退货备注').fill('包装破损')
  await buttonWith(app, '确定').click()
  await expect(line).toContainText(/数量\s*0.*包装破损/s)
  await line.getByRole('button', { name: '更改' }).click()
  await count.fill('1')
  await buttonWith(app, '确定').click()
  await chooseFrom(app, '选择退货入库库房', '成品常温库')
  await chooseFrom(app, '选择审核的财务人员', '陆文静')
  await buttonWith(app, '提交订单').click()
  await expect(page.getByRole('alertdialog')).toContainText(/以下产品退货不退款.*售价 ¥/s)
  await answer(app, '取消')
  await line.getByRole('button', { name: '更改' }).click()
  // A price that is low enough for any sale, as no more can be refunded than was paid.
  await app.front.getByPlaceholder('输入退货入库单价').fill('6')
  await buttonWith(app, '确定').click()
  await expect(line).toContainText('¥6.00')
  // Looking at the sales again keeps what was typed.
  await buttonWith(app, '重选销售单').click()
  await sheet(app).getByRole('radio').first().click()
  await answer(app, '取消')
  await buttonWith(app, '提交订单').click()
  await expect(page.getByText('登记退货申请单成功')).toBeVisible()
  const CREATE = '/api/bill/CreateProductStorageRevokeApplyBill'
  const [request] = await app.calls(CREATE)
  expect(request).not.toHaveProperty('TotalAmount')
  await expect(card(app, '待审核')).toHaveCount(1)
  // Nobody else refunds the same goods, not even users who may not see the request.
  const sale = `/pages/Sale/SaleBillRevoke?BillNo=${request.SaleBillNo}`
  const path = '/api/bill/QueryProductStorageRevokeApplyBillsIncludeItems'
  await app.injectFaults({ path, calls: 2, refuse: { code: -1, text: '暂无权限' } })
  await app.open(sale)
  await expect(app.front.getByText('未能读取本单的退货申请：暂无权限')).toBeVisible()
  await app.screenshot('unknownRequests')
  await app.open(sale)
  await expect(app.front.getByText('（¥6.00）尚未完成，请勿重复退款')).toBeVisible()
  await app.screenshot('requestedBefore')

  await app.open(LIST, 'caiwu')
  await card(app, '待审核').click()
  await choose(app, '审核')
  await chooseFrom(app, '选择内勤角色入库人')
  await app.front.getByLabel('付款折扣').fill('1')
  await app.front.getByLabel('挂账金额').fill('2')
  await buttonWith(app, '审核完成并结算').click()
  await card(app, '待入库').click()
  await app.front.getByRole('button', { name: '详情', exact: true }).click()
  await expect(app.front).toContainText(/审核人：\s*陆文静/)
  expect(await balance(app)).toBe(before - 3)
})

test('goods come back without their sale, at the price that was agreed on last', {
  tag: '@twice',
}, async ({ app, page, browser }) => {
  await app.control({ settings: { ProductRevokeSettlementOpportunity: '1' } })
  const before = await balance(app)
  const seller = await openOnOtherPhone(app, browser)
  const line = card(seller, '[禾溪谷]绿豆饼').filter({ hasText: '1箱' }).last()
  await seller.open('/pages/Sale/CreateRevokeApplyBill', 'xiaoshou')
  await seller.front.getByPlaceholder('关键字查询').fill('绿豆饼')
  await line.getByRole('spinbutton').fill('1')
  // The price of returned goods can't be negative or missing.
  await line.getByLabel('退货价').fill('-5')
  await buttonWith(seller, '核算').click()
  await buttonWith(seller, '提交订单').click()
  await expect(seller.page.getByText('请输入有效的退货价').last()).toBeVisible()
  await line.getByLabel('退货价').fill('120')
  await chooseFrom(seller, '选择客户')
  await chooseFrom(seller, '选择退货入库库房', '成品常温库')
  await chooseFrom(seller, '选择审核的财务人员', '陆文静')
  await buttonWith(seller, '提交订单').click()
  await expect(seller.page.getByText('登记退货申请单成功')).toBeVisible()

  const openAudit = async () => {
    await app.open(LIST)
    await card(app, '待审核').click()
    await choose(app, '审核')
    await chooseFrom(app, '选择内勤角色入库人')
  }
  await openAudit()
  await seller.open(LIST, 'xiaoshou')
  await card(seller, '待审核').click()
  await choose(seller, '编辑')
  await buttonWith(seller, '核算').click()
  await expect(line).toContainText('¥120.00')
  await line.getByLabel('退货价').fill('130')
  await buttonWith(seller, '提交订单').click()
  await expect(seller.page.getByText('编辑退货申请单成功')).toBeVisible()

  await buttonWith(app, '审核完成并结算').click()
  await expect(page.getByRole('alertdialog')).toContainText('单价：¥120 → ¥130')
  await answer(app, '知道了')
  expect(await app.calls(AUDIT)).toEqual([])
  await app.front.getByLabel('付款折扣').fill('30')
  await app.front.getByLabel('挂账金额').fill('40')
  await buttonWith(app, '审核完成并结算').click()
  await expect(card(app, '待入库')).toHaveCount(1)
  expect(await balance(app)).toBe(before - 60)
})

/** Takes back a carton for 120 yuan, of which the company still owes 40. */
async function takeBack(app: App) {
  const post = await otherDevice(app)
  const { ArrayData } = await post('/api/Product/QueryProductStoragesGroupByPackage', {
    Keyword: '绿豆饼',
    IsSale: 1,
  })
  const goods = ArrayData.find(({ PackageUnit }) => PackageUnit === '箱')
  const { ProductPackageID = '' } = goods ?? {}
  const [batch] = await post('/api/product/QueryProductStorageByProduceID', { ProductPackageID })
  const customers = await post('/api/Customer/QureyCustomers', { DealerLevel: 1 })
  const { ID: CustomerID, SalerName: Customer } = customers.ArrayData[0]
  const places = await post('/api/Storage/Warehouses', { Keyword: batch.Warehouse })
  const InItems = [{ StorageID: batch.StorageID, InCount: 1 }]
  await post('/api/bill/CreateProductStorageRevokeBill', {
    CustomerID,
    Customer,
    WarehouseID: places.ArrayData[0].ID,
    Items: [{ ...goods, RevokeCount: 1, RevokePrice: 120, InItems }],
    TotalAmount: 120,
    DebtAmount: 40,
    PaymentAmount: 80,
    StoreAccount: '清河农商银行基本户',
  } as unknown as Request<'/api/bill/CreateProductStorageRevokeBill'>)
  return async () => {
    const path = '/api/Bill/QueryProductStorageRevokeBillsIncludeItems'
    return (await post(path, {})).ArrayData[0].BillStatus
  }
}

test('the debt for returned goods is paid in parts, each once', async ({ app, browser }) => {
  const PAY = '/api/bill/CreateProductStorageRevokeDebtRefundBill'
  const returnState = await takeBack(app)
  expect(await returnState()).toBe(0)
  const before = await balance(app)
  const other = await openOnOtherPhone(app, browser)
  for (const phone of [app, other]) {
    await phone.open('/pages/Sale/RevokeSettlementBill?isdebt=1', 'caiwu')
    await card(phone, '¥120.00').click()
    await choose(phone, '欠账还款')
    await expect(phone.front).toContainText(/剩余挂账\s*¥40.00/)
  }
  await app.front.getByLabel('本次付款').fill('25')
  await app.front.getByLabel('付款优惠').fill('5')
  await app.injectFaults({ path: PAY, loseReply: true })
  await buttonWith(app, '提交付款信息').click()
  await chooseInNotice(app, '已生效')
  await expect(app.front.getByText('历史付款记录(1)')).toBeVisible()
  await expect(app.front.getByText('¥15.00')).toBeVisible()
  expect(await balance(app)).toBe(before - 20)

  await other.front.getByLabel('本次付款').fill('40')
  await buttonWith(other, '提交付款信息').click()
  await answer(other, '知道了')
  await expect(other.front.getByText('¥15.00').first()).toBeVisible()
  await other.front.getByLabel('本次付款').fill('15')
  await buttonWith(other, '提交付款信息').click()
  await expect(other.front.getByText('已全部还清')).toBeVisible()
  expect(await returnState()).toBe(2)
  await other.page.goBack()
  await expect(card(other, '¥120.00')).toHaveCount(0)
  await other.open('/pages/Sale/RevokeSettlementBill', 'caiwu')
  await expect(card(other, '¥120.00')).toContainText('已完结')
})
