import { expect, test } from './harness'
import { button } from './steps'

const OPERATIONS = [
  '/api/store/StoreSettingByKey',
  '/api/store/StoreSettingByKeys',
  '/api/Store/StoreSettingObjByKeys',
] as const

const refuse = (text: string) =>
  OPERATIONS.map((path) => ({ path, calls: 99, refuse: { code: -1, text } }))

test('for staff who may not read the settings, defaults apply', async ({ app, page }) => {
  // If it could be read, the sale would ask for no payment.
  await app.control({ settings: { SaleSettlementOpportunity: '1' } })
  await app.injectFaults(...refuse('暂无权限'))

  await app.login()
  await page.getByRole('button', { name: '应用' }).click()
  await expect(button(app, '使用手册')).toBeVisible()
  await expect(app.front.getByText('菜单或企业配置载入失败')).toBeHidden()

  for (const [address, submit] of [
    ['Sale/CreateDemandBill', '核算'],
    ['Sale/CreateRevokeInBill', '登记并结算'],
    ['Supply/CreatePurchasebill', '完成采购'],
    ['Supply/CreateOrEditStorageItem', '保存'],
    ['Product/Product_AddOrEdit', '保存产品信息'],
    ['Sale/CreateSaleBill', '登记并结算'],
  ]) {
    await app.open(`/pages/${address}`)
    await expect(button(app, submit), address).toBeVisible()
  }
  await app.front.getByLabel('客户名称').click()
  await app.front.getByRole('radio', { name: '蜀山区' }).first().click()
  await expect(app.front.getByLabel('客户名称')).toHaveValue(/蜀山区/)

  await app.open('/pages/TraceCode/CreateTraceCode')
  await expect(page.getByText('您无权查看企业可创建的溯码类型')).toBeVisible()
})

test('what the company has set still applies while its servers are busy', async ({ app }) => {
  await app.control({ settings: { SaleSettlementOpportunity: '1' } })
  await app.open('/pages/Sale/CreateSaleBill')
  await expect(button(app, '登记发货单')).toBeVisible()
  await app.injectFaults(...refuse('服务繁忙'))
  await app.open('/pages/Sale/CreateSaleBill')
  await expect(button(app, '登记发货单')).toBeVisible()
})
