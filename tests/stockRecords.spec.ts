import { expect, test } from './harness'
import { answer, button, openEntry } from './steps'

test('the stock list shows one organisation, and choosing another clears the warehouse', async ({
  app,
  page,
}) => {
  await app.login('jituan')
  await button(app, '关闭').click()
  await openEntry(app, '产品及库存', '产品库存')
  const org = app.front.getByPlaceholder('选择组织')
  const warehouse = app.front.getByPlaceholder('选择库房')
  const card = app.front.getByRole('article').first()
  await expect(org).toHaveValue('禾溪谷食品清河生产基地')
  await warehouse.click()
  await app.front.getByText('成品常温库').click()
  await expect(warehouse).toHaveValue('成品常温库')
  await org.click()
  await app.front.getByText('禾溪谷食品南湖配货中心').click()
  await expect(warehouse).toHaveValue('')
  await card.click()
  await button(app, '库房库存').click()
  await expect(card).toContainText('南湖')
  await page.goBack()
  await expect(org).toHaveValue('禾溪谷食品南湖配货中心')
})

test('an alarm count is kept to the unit, however it is shown', async ({ app, page }) => {
  await app.open('/pages/Storage/StorageInfo')
  await button(app, '辅料').click()
  const card = app.front.getByRole('article').filter({ hasText: '糖桂花' })
  await card.getByRole('button', { name: '33.33' }).click()
  const path = '/api/storage/ModifyStorageItemAlarmCount'
  for (const [typed, units] of [
    ['66.67', 200],
    ['0.33', 1],
  ] as const) {
    await card.getByText('预警数量').click()
    await page.getByRole('alertdialog').getByRole('textbox').fill(typed)
    await app.injectFaults({ path, refuse: { code: -1, text: '服务繁忙' } })
    await answer(app, '确定')
    await expect(page.getByText('服务繁忙')).toBeVisible()
    await answer(app, '确定')
    await expect(card).toContainText(`预警数量${typed}`)
    const [call] = (await app.calls(path)).slice(-1)
    expect(call.AlarmCount).toBe(units)
  }
})

test('Back closes the range of dates before it leaves the bills', async ({ app, page }) => {
  const bills = '/pages/Product/ProductStorageBroken'
  await app.open(bills)
  const range = app.front.getByPlaceholder('检索时间范围')
  await button(app, '筛选').click()
  await expect(range).toBeVisible()
  await page.goBack()
  await expect(range).toBeHidden()
  await expect(app.front).toHaveAttribute('data-path', bills)
})

test('records of a product or a bill are requested with the fields that the servers expect', async ({
  app,
}) => {
  const page = { PageNum: 1, PageSize: 10 }
  const ofBill = { ...page, BillNo: 'PD1' }
  const ofProduct = { ...page, Keyword: '', ProductID: 'P1', StoreID: '' }
  await app.open('/pages/Product/ProductCheckRecord?BillNo=PD1')
  await expect(app.front.getByText('查无数据')).toBeVisible()
  await app.open('/pages/Product/CheckBillItems?ProductID=P1&StoreID=')
  await expect(app.front.getByText('查无数据')).toBeVisible()
  expect(await app.calls('/api/Bill/QueryProductStorageCheckBillItems')).toEqual([
    { ...ofBill, ItemID: '' },
    ofProduct,
  ])
})
