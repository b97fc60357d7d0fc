import { demoCodes, openingCode } from '../server/company/goods'
import { buttonWith } from './company/steps'
import { type App, expect, test } from './harness'
import { answer, card, choose, leaveComparison, openGranted, scan } from './steps'

const LIST = '/pages/Product/ProductStorageTransferApply'
const AUDIT = '/api/bill/SubmitStoreBillAuditInfo'

async function choosePlace({ front }: App, field: string, place: RegExp) {
  await front.getByText(field, { exact: true }).click()
  await front.getByRole('radio', { name: place }).click()
}

/** The card of the cookies whose package has this text. */
const cookies = (app: App, level: string) => card(app, '核桃桃酥').filter({ hasText: level })

const line = (app: App) => card(app, '1. 核桃桃酥')

async function changeCount(app: App, count: string) {
  await line(app).click()
  await app.front.getByLabel('调拨数量').fill(count)
  await buttonWith(app, '保存更改').click()
}

async function submitAudit(app: App) {
  await buttonWith(app, '提交审核结果').click()
  await expect(app.page.getByRole('alertdialog')).toContainText('审核完成')
  await answer(app, '知道了')
}

test('goods that two roles have passed are scanned and go to the organisation that asked', async ({
  app,
}) => {
  await app.open(LIST, 'jituan-liangdi')
  await buttonWith(app, '新增申请').click()
  await choosePlace(app, '调出库房', /^成品库/)
  await choosePlace(app, '调入库房', /^成品库/)
  await cookies(app, '2级').getByRole('spinbutton').fill('2.5')
  await buttonWith(app, '提交申请').click()
  await expect(app.page.getByText('【核桃桃酥】不是整件')).toBeVisible()
  await cookies(app, '2级').getByRole('spinbutton').fill('3')
  // The last count is sent, however soon after it the user submits.
  await cookies(app, '3级').getByRole('spinbutton').fill('1')
  await buttonWith(app, '提交申请').click()
  const application = card(app, '核桃桃酥').first()
  await expect(application).toContainText(/等待审核.*清河.*成品库.*南湖.*成品库.*调拨总量：4/)
  await application.click()
  await expect(app.page.getByRole('dialog')).toContainText(/撤销申请.*申请单详情/)

  await app.open(LIST, 'jituan-cangguan')
  await card(app, '核桃桃酥').first().click()
  await choose(app, '申请单审核')
  await buttonWith(app, '立即审核').click()
  await changeCount(app, '1.5')
  await expect(app.front.getByText('请输入整件数量')).toBeVisible()
  await app.front.getByLabel('调拨数量').fill('2')
  await buttonWith(app, '保存更改').click()
  await expect(line(app)).toContainText(/核桃桃酥\s*2盒/)
  await submitAudit(app)
  await expect(app.front).toContainText(/正在审核.*仓管韩大海.*审核通过/)
  await expect(buttonWith(app, '立即审核')).toBeHidden()

  await app.open('/pages/Tabbar/StoreNotic', 'jituan-caiwu')
  await card(app, '产品调拨申请待处理').first().click()
  await buttonWith(app, '立即审核').click()
  await expect(line(app)).toContainText(/核桃桃酥\s*2盒/)
  await submitAudit(app)
  await expect(card(app, 'CPDBSQ')).toContainText(/审核通过.*调拨总量：3/)
  const [first, second] = await app.calls(AUDIT)
  expect(first.EditItems?.map(({ Count }) => Count).sort()).toEqual([1, 2])
  expect(second.EditItems).toBeUndefined()

  await app.open(LIST, 'jituan-cangguan')
  await card(app, '调拨总量：3').first().click()
  await choose(app, '扫码调拨')
  await expect(app.front.getByText('采集需求')).toBeVisible()
  const [box, otherBox, carton] = demoCodes.inNamesake
  await scan(app, box, carton)
  await buttonWith(app, '提交').click()
  await expect(card(app, '1盒/2盒')).toBeVisible()
  await leaveComparison(app)
  await scan(app, otherBox)
  await expect(app.front.getByRole('listitem')).toHaveCount(3)
  await buttonWith(app, '提交').click()
  await app.injectFaults({ path: '/api/Collect/SubmitProductStorageScanTransfer', loseReply: true })
  await buttonWith(app, '核对无误').click()
  await expect(app.page.getByRole('alertdialog')).toContainText(/货物已调入.*南湖.*成品库/)
  await answer(app, '知道了')
  await expect(application).toContainText('调拨完结')

  await app.open('/pages/Product/ProductStorageTransfer', 'jituan-cangguan')
  await expect(card(app, '调拨总量').first()).toContainText(/清河.*成品库.*南湖.*成品库/)
  // Another application is still waiting.
  await expect(app.front.getByText(/^CPDBSQ/)).toHaveCount(1)
  await app.open('/pages/Product/WarehouseStorage?ProductID=P1001', 'jituan')
  await expect(app.front.getByRole('article').filter({ hasText: /^成品库/ })).toContainText([
    '0箱',
    '2箱',
  ])
})

test('an auditor loses no work by Back, and a refusal changes no count', async ({ app, page }) => {
  await app.open(LIST)
  await card(app, '等待审核').click()
  await choose(app, '申请单审核')
  await buttonWith(app, '立即审核').click()
  await changeCount(app, '1')
  await page.goBack()
  await answer(app, '继续填写')
  await app.front.getByRole('radio', { name: '未通过' }).click()
  await app.front.getByPlaceholder('输入审核描述信息').fill('月底再发')
  await submitAudit(app)
  await expect(app.front).toContainText(/审核被拒绝.*调拨总量：5.*月底再发/)
  expect((await app.calls(AUDIT))[0].EditItems).toBeUndefined()
})

test('an auditor who was too late sees the decision of their colleague after going back', async ({
  app,
  page,
}) => {
  await app.open(LIST)
  await card(app, '等待审核').click()
  await choose(app, '申请单审核')
  await buttonWith(app, '立即审核').click()
  // Send the request twice, as if a colleague had decided first.
  await page.route(`**${AUDIT}`, async (route) => {
    await route.fetch()
    await route.continue()
  })
  await buttonWith(app, '提交审核结果').click()
  await expect(page.getByText('该步骤已审核')).toBeVisible()
  await page.goBack()
  await expect(app.front).toContainText(/正在审核.*审核通过/)
})

test('goods chosen from another organisation are only kept if the user agrees', async ({ app }) => {
  await app.open('/pages/Product/CreateProductStorageTransferApply')
  await choosePlace(app, '调出库房', /^成品常温库/)
  await cookies(app, '3级').getByRole('spinbutton').fill('2')
  await choosePlace(app, '调出库房', /^南湖成品周转库/)
  await answer(app, '保留已选产品')
  await expect(cookies(app, '3级').getByRole('spinbutton')).toHaveValue('2')
  await choosePlace(app, '调出库房', /^成品冷藏库/)
  await answer(app, '清空已选产品')
  await expect(cookies(app, '3级').getByRole('spinbutton')).toHaveValue('0')
  await buttonWith(app, '提交申请').click()
  await expect(app.page.getByText('请选择产品并填入调拨数量')).toBeVisible()
})

test('goods for an application are scanned on without a connection', async ({ app }) => {
  const path = '/api/Bill/QueryProductStorageTransferApplyBillsIncludeItemsFromBillNo'
  const scanned = app.front.getByRole('listitem')
  await openGranted(app)
  await expect(app.front.getByText('采集需求')).toBeVisible()
  await scan(app, openingCode(0, 0, 3))
  await expect(scanned).toHaveCount(1)
  await app.injectFaults({ path, loseRequest: true })
  await app.open('/pages/Product/ProductStorageScanTransferTask')
  await buttonWith(app, '采集或提交').click()
  await expect(app.front).toContainText(/南湖成品周转库.*核桃桃酥.*2\s*箱/s)
  await scan(app, openingCode(0, 1, 3))
  await expect(scanned).toHaveCount(2)
})
