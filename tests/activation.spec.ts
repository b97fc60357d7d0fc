import { packageOf } from '../server/company/products'
import { newWorld } from '../server/world'
import type { Request } from '../src/records'
import { type App, expect, test } from './harness'
import { answer, button, card, openEntry, openOnOtherPhone, otherDevice, scan } from './steps'

const CHECK = '/api/Collect/CheckPreCollectionMultiProductLevelCodes'
const DEBTS = '/pages/Sale/SaleBillCross'
const oats = '即食燕麦片'
const cakes = '绿豆饼'

/** Types the code of a large pack. Codes that are scanned next are taken for large packs, too. */
async function typePack({ page, front }: App, code: string) {
  await front.getByRole('button', { name: '手动录入', exact: true }).click()
  await page.getByPlaceholder('在此录入包装袋码或小包追溯码').fill(code)
  await page.getByRole('button', { name: '确认', exact: true }).click()
}

async function order(app: App) {
  const post = await otherDevice(app)
  const world = newWorld()
  const line = (number: number, level: number, DemandCount: number, Price: number) => {
    const { ProductPackageID } = packageOf(world, number, level)
    return { ProductPackageID, DemandCount, Price, PackageRemark: '' }
  }
  const [{ SalerName: Saler, ID: SalerID }] = (await post('/api/Customer/QureyCustomers', {}))
    .ArrayData
  await post('/api/Product/CreateProductDemandBill', {
    Bill: { Saler, SalerID, CreateTime: '2026-01-05', TotalAmount: 370 },
    Items: [line(1010, 1, 16, 15), line(1003, 2, 1, 130)],
  } as unknown as Request<'/api/Product/CreateProductDemandBill'>)
  const [{ BillNo }] = (await post('/api/product/QueryProductDemandBills', {})).ArrayData
  const verdict = { AuditStatus: 1, AuditResult: '', Consigner: '韩大海', ConsignerID: 1 } as const
  await post('/api/Product/ProductDemandBillAudit', { BillNo, ...verdict })
  const { ProductID } = packageOf(world, 1010, 1)
  const found = await post(CHECK, {
    ProductCodes: { [ProductID]: [{ Code: 'B12', CodeLevel: 3 }] },
  })
  const [{ Code: bag }] = Object.values(found)[0].TraceCodes as { Code: string }[]
  return { BillNo, Saler, bag }
}

const chooseWarehouse = async ({ front }: App, name: string) => {
  await front.getByPlaceholder('选择产品入库库房').click()
  await front.getByRole('radio', { name }).click()
}

test('an order gets the bags in its packs, and a phone with an old list can’t sell more', {
  tag: '@twice',
}, async ({ app, page, browser }) => {
  const { BillNo, Saler, bag } = await order(app)
  const other = await openOnOtherPhone(app, browser)
  const target = `/pages/Sale/ActivationPreCollectionToSaleFromDemandBill?BillNo=${BillNo}`
  await other.open(target)
  await expect(other.front.getByText(`${oats} 16袋`)).toBeVisible()

  await app.login()
  await openEntry(app, '销售信息', '码激活售出')
  await app.injectFaults({
    path: '/api/product/QueryProductDemandBillAndWaitSaleItemsByBillNo',
    loseRequest: true,
  })
  await card(app, BillNo).click()
  await button(app, '重新加载').click()
  await typePack(app, 'B12')
  await scan(app, bag, 'B12')
  await expect(page.getByText('重复扫码')).toBeVisible()
  await app.front.getByRole('button', { name: cakes }).click()
  await scan(app, 'B12')
  await expect(app.front.getByRole('listitem')).toHaveCount(3)
  await button(app, '核验').click()
  await app.front.getByRole('radio', { name: '成品冷藏库' }).click()
  await button(app, '核验').click()
  await expect(page.getByRole('alertdialog')).toContainText('请勿重复采集')
  await answer(app, '删除此码')
  await button(app, '核验').click()
  await expect(app.front.getByRole('dialog')).toContainText(/16袋\s*12袋.*1箱\s*1箱/s)
  await app.screenshot('activationFound')
  await scan(app, 'B13')
  await button(app, '提交激活销售任务').click()
  await answer(app, '确认激活')
  await answer(app, '知道了')
  await expect(card(app, BillNo)).toBeVisible()
  await app.open(DEBTS)
  await expect(card(app, Saler).first()).toContainText('310.00')

  await chooseWarehouse(other, '成品冷藏库')
  await typePack(other, 'B13')
  await button(other, '核验').click()
  await expect(other.front.getByRole('dialog')).toContainText(/订单4袋\s*12袋/)
  await button(other, '提交激活销售任务').click()
  await answer(other, '检查袋码重新核验')
  await expect(other.front.getByText(`${oats} 4袋`)).toBeVisible()

  await button(other, '删除此码').click()
  await typePack(other, 'B13-1')
  await button(other, '核验').click()
  await expect(other.front.getByRole('dialog')).toContainText(/订单4袋\s*4袋/)
  const submission = '/api/Collect/SubmitPreCollectionFromDemandBill'
  await app.injectFaults(
    { path: submission, loseReply: true },
    { path: '/api/TraceCode/QueryCodeInfo', loseRequest: true },
  )
  await button(other, '提交激活销售任务').click()
  await expect(other.page.getByText('未收到服务器答复')).toBeVisible()
  await button(other, '核验').click()
  await expect(other.page.getByRole('alertdialog')).toContainText(`货物已发往${Saler}，销售单`)
  await answer(other, '知道了')
  expect(await app.calls(submission)).toHaveLength(2)
  await other.open(target)
  await expect(other.front.getByText('此订单没有待发产品')).toBeVisible()
})

test('a refused pack is taken out, and not that of another product with the same name', async ({
  app,
}) => {
  const { BillNo } = await order(app)
  await app.open(`/pages/Sale/ActivationPreCollectionToSaleFromDemandBill?BillNo=${BillNo}`)
  await typePack(app, 'B12')
  await button(app, '点击选中该产品扫码或手动录入').click()
  await scan(app, 'B12')
  await expect(app.front.getByRole('listitem')).toHaveCount(2)
  await chooseWarehouse(app, '成品冷藏库')
  const refuse = { code: -2, text: '追溯码 B12 已售出', data: { Code: 'B12' } }
  await app.injectFaults({ path: CHECK, calls: 2, refuse })
  await button(app, '核验').click()
  // The look-up doesn't know packs.
  await expect(app.page.getByRole('alertdialog').getByRole('button')).toHaveText([
    '知道了',
    '删除此码',
  ])
  await answer(app, '删除此码')
  await button(app, '核验').click()
  await expect(app.front.getByRole('dialog')).toContainText(/16袋\s*0袋.*1箱\s*1箱/s)
})

test('packs that were scanned for an order can be given up after a colleague has closed it', async ({
  app,
  page,
}) => {
  const { BillNo } = await order(app)
  await app.open(`/pages/Sale/ActivationPreCollectionToSaleFromDemandBill?BillNo=${BillNo}`)
  await typePack(app, 'B12')
  await expect(app.front.getByRole('listitem')).toHaveCount(1)
  const post = await otherDevice(app)
  await post('/api/Product/ModifyProductDemandBillStatus', { BillNo, Status: 4 })

  await app.open('/pages/Sale/ActivationPreCollectionFromDemandBill')
  const begun = app.front.getByRole('button', { name: BillNo })
  await expect(card(app, BillNo)).toBeHidden()
  await begun.click()
  await expect(app.front.getByRole('listitem')).toContainText('B12')
  await page.goBack()
  await answer(app, '放弃并退出')
  await expect(app.front.getByRole('article').first()).toBeVisible()
  await expect(begun).toBeHidden()
})

test('bags of a finished plan leave its batch, whatever warehouse was chosen before', {
  tag: '@twice',
}, async ({ app, page }) => {
  await app.open('/pages/Sale/ActivationPreCollectionToSale')
  await typePack(app, 'B12')
  await scan(app, 'B13')
  await expect(app.front.getByRole('listitem')).toHaveCount(2)
  await app.front.getByText('销售信息').click()
  await chooseWarehouse(app, '成品冷藏库')
  const plan = app.front.getByPlaceholder('选择已有任务')
  await plan.click()
  await app.front.getByRole('radio').first().click()
  await plan.click()
  await app.front.getByRole('radio', { name: '不选择' }).click()
  await expect(app.front.getByPlaceholder('选择入库产品')).toHaveValue('')
  await plan.click()
  await app.front.getByRole('radio', { name: /绿豆饼.*12箱.*成品常温库/s }).click()
  await button(app, '提交').click()
  await app.front.getByRole('radio').first().click()
  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).toContainText('2箱')
  await answer(app, '确认提交')
  await answer(app, '知道了')
  const [sent] = await app.calls('/api/Collect/SubmitPreCollectionSaleTask')
  expect(sent.Codes.map(({ Code }) => Code)).toEqual(['1003_B12', '1003_B13'])
  await app.open(DEBTS)
  await expect(card(app, sent.Saler).first()).toContainText('260.00')
  await app.open(`/pages/Product/BatchStorage?ProductID=${sent.ProductID}`)
  await expect(card(app, sent.BatchNo)).toContainText('10箱')
})
