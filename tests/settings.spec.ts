/*
 * Checks how the app works when it cannot read the company's settings. The reason counts: without
 * permission, defaults apply; with busy servers, values read before stay in force, and steps that
 * need an unknown value are stopped. `refuse` makes the faults for both cases, and they are
 * injected at the point from which reading is to fail.
 */
import { buttonWith } from './company/steps'
import { expect, test } from './harness'
import { answer, button, card, choose } from './steps'

const OPERATIONS = [
  '/api/store/StoreSettingByKey',
  '/api/store/StoreSettingByKeys',
  '/api/Store/StoreSettingObjByKeys',
] as const

/**
 * Makes one fault for each path, since pages may read the settings by any of them, with enough
 * calls to last for a whole test.
 */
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

  // The sale comes last because the next steps need its page. Its button shows the default: with
  // the setting at '1' it would be 登记发货单.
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

  // No default steps in here: the page shows the refusal and offers to load again.
  await app.open('/pages/TraceCode/CreateTraceCode')
  await expect(app.front.getByText('暂无权限')).toBeVisible()
  await expect(button(app, '重新加载')).toBeVisible()
  await app.screenshot('refusedTypes')
})

test('no account of a dealer is created without the prefix, and no weak password accepted', async ({
  app,
  page,
}) => {
  await app.injectFaults(...refuse('服务繁忙'))
  await app.open('/pages/Customer/Customers')
  await card(app, '江夏区王秀英食品商行').click()
  await choose(app, '维护')
  await choose(app, '启停登录账号')
  await app.front.getByPlaceholder('输入初始密码').fill('123456')
  await buttonWith(app, '完成添加').click()
  await expect(page.getByText('未能读取企业设置：服务繁忙')).toBeVisible()
  await app.screenshot('unknownPrefix')
  // The message alone would not prove that no account was created, so the calls are checked too.
  expect(await app.calls('/api/product/CreateSalerAccount')).toEqual([])

  await app.open('/pages/Tabbar/My')
  await app.front.getByText('修改密码').click()
  await page.getByPlaceholder('输入未修改的旧密码').fill('demo')
  await answer(app, '旧密码输入完成')
  await page.getByPlaceholder('输入修改后的新密码').fill('123456')
  await answer(app, '输入完成，确认修改')
  await expect(page.getByText('为了数据安全，请按照规范设置密码')).toBeVisible()
  await app.screenshot('unknownRule')
})

test('what the company has set still applies while its servers are busy', async ({ app }) => {
  await app.control({ settings: { SaleSettlementOpportunity: '1' } })
  await app.open('/pages/Sale/CreateSaleBill')
  // Waiting for this button makes sure that the setting has been read before the faults begin.
  await expect(button(app, '登记发货单')).toBeVisible()
  await app.injectFaults(...refuse('服务繁忙'))
  await app.open('/pages/Sale/CreateSaleBill')
  await expect(button(app, '登记发货单')).toBeVisible()
})
