import type { Path, Request } from '../src/records'
import { buttonWith } from './company/steps'
import { type App, expect, test } from './harness'
import { card, choose, chooseFrom, otherDevice } from './steps'

const RIGHTS = '/api/store/StaffMenuActions'

interface Form {
  /** Returns the address of the form, for a new record. */
  find: (app: App) => Promise<string>
  fill: (app: App) => Promise<unknown>
  send: (app: App) => Promise<unknown>
  success: string
  path: Path
  /** What must be sent, whatever was refused. */
  sent: Record<string, unknown>
}

/** Sells a box for ¥100, which are paid at once. */
async function sell(app: App) {
  const post = await otherDevice(app)
  const [buyer] = (await post('/api/Customer/QureyCustomers', { Keyword: '周立新' })).ArrayData
  const goods = await post('/api/Product/QueryProductStoragesGroupByPackage', {
    Keyword: '黑豆豆浆',
    HaveSurplus: 1,
  })
  const [{ ProductPackageID }] = goods.ArrayData
  const where = { ProductPackageID, HaveSurplus: 1, IsSale: 1 } as const
  const [{ StorageID }] = await post('/api/product/QueryProductStorageByProduceID', where)
  const OutItems = [{ StorageID, OutCount: 1 }]
  await post('/api/bill/CreateSaleBill', {
    ...{ SalerID: buyer.ID, BillTime: '', TotalAmount: 100, PaymentAmount: 100 },
    StoreAccount: '清河农商银行基本户',
    Items: [{ ProductPackageID, SaleCount: 1, SingleAmount: 100, OutItems }],
  } as unknown as Request<'/api/bill/CreateSaleBill'>)
  return (await post('/api/Bill/ProductStorageSaleBills', {})).ArrayData[0].BillNo
}

const forms: Record<string, Form> = {
  sale: {
    find: async () => '/pages/Sale/CreateSaleBill',
    async fill(app) {
      await chooseFrom(app, '选择客户')
      await buttonWith(app, '添加产品').click()
      await app.front.getByRole('radio', { name: '黑豆豆浆' }).first().click()
      await card(app, '所在库房').first().getByPlaceholder('输入数量').fill('1')
      await buttonWith(app, '提交配置结果').click()
    },
    send: (app) => buttonWith(app, '登记并结算').click(),
    success: '发货单信息登记成功',
    path: '/api/bill/CreateSaleBill',
    sent: { AccountID: expect.anything() },
  },
  purchase: {
    find: async () => '/pages/Supply/CreatePurchasebill',
    async fill(app) {
      await buttonWith(app, '添加产品').click()
      await choose(app, '检索库存项目')
      await app.front.getByRole('radio').first().click()
      await app.front.getByLabel('采购数量').fill('1')
      await app.front.getByLabel('采购单价').fill('100')
      await app.front.getByLabel('生产日期').click()
      await buttonWith(app, '确认').click()
      await buttonWith(app, '保存编辑').click()
      for (const field of ['供应商', '入库库房']) {
        await app.front.getByText(field, { exact: true }).click()
        await app.front.getByRole('radio').first().click()
      }
    },
    async send(app) {
      await buttonWith(app, '完成采购').click()
      await buttonWith(app, '检查无误 立即保存').click()
    },
    success: '创建采购记录成功',
    path: '/api/bill/CreatePurchaseBill',
    sent: { AccountID: expect.anything(), PaymentAmount: 100 },
  },
  repayment: {
    async find(app) {
      const post = await otherDevice(app)
      const debts = await post('/api/Bill/QuerySaleSettlementBills', { IsDebt: 1 })
      return `/pages/Sale/SaleBillRepayment?BillNo=${debts.ArrayData[0].BillNo}`
    },
    fill: (app) => app.front.getByLabel('本次收款').fill('1'),
    send: (app) => buttonWith(app, '提交收款信息').click(),
    success: '创建收款记录成功',
    path: '/api/bill/CreateSaleDebtRefundBill',
    sent: { AccountID: expect.anything(), DebtRefundPaymentAmount: 1 },
  },
  return: {
    find: async (app) => `/pages/Sale/SaleBillRevoke?BillNo=${await sell(app)}`,
    fill: (app) => app.front.getByLabel('本次退货').fill('1'),
    send: (app) => buttonWith(app, '登记销售退货').click(),
    success: '创建退货记录成功',
    path: '/api/bill/CreateSaleRevokeBill',
    sent: { AccountID: expect.anything(), RevokeInComeAmount: 100 },
  },
}

/** Opens a form. After the user's rights, which are read first, calls of `refused` are refused. */
async function open(app: App, { find }: Form, refused?: Path, calls = 0) {
  const address = await find(app)
  await app.page.route(
    `**${RIGHTS}`,
    async (route) => {
      if (refused)
        await app.injectFaults({ path: refused, calls, refuse: { code: -1, text: '服务繁忙' } })
      await route.continue()
    },
    { times: 1 },
  )
  await app.open(address)
  const again = buttonWith(app, '重新加载')
  await expect(async () => {
    if (await again.isVisible()) await again.click()
    await expect(app.front.locator('.van-field').first()).toBeVisible({ timeout: 1500 })
  }).toPass()
}

async function send(app: App, { send, success, path, sent }: Form) {
  const before = (await app.calls(path)).length
  const read = app.page.getByRole('alertdialog').getByRole('button', { name: '知道了' })
  await expect(async () => {
    if (await read.isVisible()) await read.click()
    await send(app)
    await expect(app.page.getByText(success)).toBeVisible({ timeout: 3000 })
  }).toPass()
  const [last, ...others] = (await app.calls(path)).slice(before)
  expect(others).toEqual([])
  expect(last).toMatchObject(sent)
}

for (const [name, form] of Object.entries(forms)) {
  test(`a ${name} can be sent, whatever was refused while its form opened`, async ({ app }) => {
    await open(app, form)
    await app.page.waitForLoadState('networkidle')
    const { calls } = await app.control({})
    const paths = calls.map(({ path }) => path as Path)
    const readings = new Set(paths.slice(paths.lastIndexOf(RIGHTS) + 1))
    expect(readings).toContain('/api/Store/QueryStoreAccounts')

    for (const reading of readings)
      for (const refusals of [1, 3])
        await test.step(`${reading}, refused ${refusals} times`, async () => {
          await open(app, form, reading, refusals)
          await form.fill(app)
          await send(app, form)
        })
  })
}
