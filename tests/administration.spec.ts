import type { Warehouse } from '../src/records/company'
import { type App, expect, test } from './harness'
import { card, choose, openOnOtherPhone, otherDevice } from './steps'

const menu = async ({ front }: App, ...taps: string[]) => {
  for (const tap of taps) await front.getByText(tap, { exact: true }).click()
}

test('collection tasks offer a new warehouse immediately, and a deletion skips no row of the list', {
  tag: '@twice',
}, async ({ app, page }) => {
  await app.login()
  await page.getByRole('button', { name: '应用' }).click()
  await menu(app, '企业资料', '库房管理')
  const cards = app.front.locator('.record-card')
  await expect(cards).toHaveCount(10)

  await app.front.getByRole('button', { name: '新增' }).click()
  await app.front.getByPlaceholder('输入库房名称').fill('东区新库')
  await app.front.getByRole('button', { name: '保存信息' }).click()
  await expect(page.getByText('库房地址不可为空')).toBeVisible()
  await app.front.getByPlaceholder('输入库房位置').fill('清河基地东区4栋')
  await app.front.getByPlaceholder('选择负责人').click()
  await app.front.getByRole('radio', { name: '韩大海' }).click()
  await app.front.getByRole('button', { name: '保存信息' }).click()
  await expect(page.getByText('库房信息新增成功')).toBeVisible()
  await expect(cards.first()).toContainText('东区新库')

  await menu(app, '半成品周转库', '删除')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(app.front.getByText('半成品周转库')).toBeHidden()
  await app.front.getByRole('button', { name: '加载更多' }).click()
  const { state } = await app.control({ state: 'warehouses' })
  const names = (state as Warehouse[]).map(({ Name }) => Name)
  expect(names.pop()).toBe('东区新库')
  await expect(cards.getByRole('heading')).toHaveText(['东区新库', ...names])

  await page.goBack()
  await menu(app, '入出采集', '生产采集', '本地采集任务')
  await app.front.getByPlaceholder('选择产品入库库房').click()
  await expect(app.front.getByRole('radio', { name: '东区新库' })).toBeVisible()
})

test('after a refused change, the list no longer shows what a colleague has deleted', async ({
  app,
  page,
}) => {
  await app.open('/pages/Company/Warehouse')
  // Send the request twice, as if a colleague had deleted it first.
  await page.route('**/api/Storage/DelWarehouse', async (route) => {
    await route.fetch()
    await route.continue()
  })
  await menu(app, '配料间', '删除')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('可能已被删除')).toBeVisible()
  await expect(app.front.getByText('配料间')).toBeHidden()
})

test('what a colleague deletes while it is edited is gone from the list', async ({ app, page }) => {
  await app.open('/pages/Company/Warehouse')
  await card(app, '半成品周转库').click()
  await choose(app, '编辑')
  await app.front.getByPlaceholder('库房备注信息').fill('周一盘点')
  const post = await otherDevice(app)
  const { ArrayData } = await post('/api/Storage/Warehouses', { Keyword: '半成品周转库' })
  await post('/api/Storage/DelWarehouse', { ID: ArrayData[0].ID })
  await app.front.getByRole('button', { name: '保存信息' }).click()
  await expect(page.getByText('可能已被删除')).toBeVisible()
  await expect(card(app, '半成品周转库')).toHaveCount(0)
})

test('two people who edit the same warehouse at once both keep their changes', async ({
  app,
  browser,
}) => {
  const phone = await openOnOtherPhone(app, browser)
  const change = async (who: App, field: string, text: string) => {
    await who.open('/pages/Company/Warehouse')
    await card(who, '配料间').click()
    await choose(who, '编辑')
    await who.front.getByPlaceholder(field).fill(text)
  }
  const save = async (who: App) => {
    await who.front.getByRole('button', { name: '保存信息' }).click()
    await expect(who.page.getByText('库房信息编辑成功')).toBeVisible()
  }
  await change(app, '输入库房位置', '东区2栋')
  await change(phone, '库房备注信息', '周一盘点')
  await save(app)
  await save(phone)
  await expect(card(phone, '配料间')).toContainText('东区2栋')
  await expect(card(phone, '配料间')).toContainText('周一盘点')
})

test('empty fields of a record are sent back as they came', { tag: '@twice' }, async ({
  app,
  page,
}) => {
  await app.open('/pages/Company/Pipeline')
  await card(app, '桃酥一线').click()
  const read = page.waitForResponse('**/api/Produce/QueryPipelines')
  await choose(app, '编辑')
  const { ResData } = await (await read).json()
  const sent = page.waitForRequest('**/api/produce/ModifyPipeline')
  await app.front.getByRole('button', { name: '保存信息' }).click()
  expect((await sent).postDataJSON()).toEqual(ResData.ArrayData[0])
  await expect(page.getByText('产线信息编辑成功')).toBeVisible()
})

test('a device keeps the name that it was given', async ({ app, page }) => {
  const reports = () => app.calls('/api/store/SubmitStoreCollectDeviceInfo')
  await app.login()
  await expect.poll(reports).toHaveLength(1)
  const device = app.front.locator('.record-card').first()
  const open = async () => {
    await page.getByRole('button', { name: '应用' }).click()
    await menu(app, '企业资料', '采集设备')
  }
  await open()
  await device.click()
  await menu(app, '修改名称')
  await page.getByLabel('请输入修改后的设备名称').fill('成品库手持机')
  const path = '/api/Store/ModifyStoreCollectDeviceName'
  await app.injectFaults({ path, delay: 500, refuse: { code: -1, text: '服务繁忙' } })
  const confirm = page.getByRole('button', { name: '确认修改' })
  await confirm.click()
  // Must not press the button again, which would report a success.
  await page.keyboard.press('Enter')
  await expect(page.getByText('服务繁忙')).toBeVisible()
  await confirm.click()
  await expect(device.getByRole('heading')).toHaveText('成品库手持机')

  await page.reload()
  await expect.poll(reports).toHaveLength(2)
  await open()
  await expect(device.getByRole('heading')).toHaveText('成品库手持机')
})
