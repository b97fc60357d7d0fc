import { demoCodes } from '../server/company/goods'
import { expect, test } from './harness'
import { customer, expectCount, takeBill } from './outCollect/steps'
import { answer, button, openEntry, openOnOtherPhone, scan } from './steps'

test('users who work for two organisations choose one, and can change it later', async ({
  app,
  page,
}) => {
  await app.control({ settings: { EnableStoreOrg: '1' } })
  const choice = app.front.getByText('请选择默认操作组织')
  const factory = app.front.getByRole('radio', { name: '清河生产基地' })
  const centre = app.front.getByRole('radio', { name: '南湖配货中心' })
  await app.login('liangdi')
  await expect(centre).toBeChecked()
  await page.goBack()
  await expect(choice).toBeHidden()

  // Nothing was chosen, so the app asks again.
  await page.reload()
  await factory.click()
  await expect(page.getByText('当前默认操作组织已配置为：禾溪谷食品清河生产基地')).toBeVisible()
  // Don't wait until everything is loaded, as the notice may have gone by then.
  await page.reload({ waitUntil: 'commit' })
  await expect(page.getByText('已选择默认操作组织:禾溪谷食品清河生产基地')).toBeVisible()
  await expect(choice).toBeHidden()

  await page.getByRole('button', { name: /我的$/ }).click()
  await app.front.getByRole('button', { name: '当前组织' }).click()
  await app.injectFaults({
    path: '/api/Store/SwitchAccountCurrentStore',
    refuse: { code: -1, text: '组织维护中' },
  })
  await centre.click()
  await expect(page.getByText('组织维护中')).toBeVisible()
  await expect(factory).toBeChecked()
  await centre.click()
  await expect(choice).toBeHidden()
  await expect(app.front.getByRole('button', { name: '当前组织' })).toContainText('南湖配货中心')
  expect(await app.calls('/api/Store/SwitchAccountCurrentStore')).toHaveLength(3)
})

test('organisations are asked for again if busy servers refused the settings at first', async ({
  app,
  page,
}) => {
  const refuse = { code: -1, text: '服务繁忙' }
  const path = '/api/store/StoreSettingByKeys'
  await app.injectFaults({ path, calls: 2, refuse })
  await app.login('jituan-caiwu')
  await expect.poll(async () => (await app.calls(path)).length).toBe(2)
  const [own, home] = [/我的$/, '首页'].map((name) => page.getByRole('button', { name }))
  await own.click()
  await expect(app.front.getByText('企业信息')).toBeVisible()
  await expect(app.front.getByText('当前组织')).toBeHidden()
  await home.click()
  await expect.poll(async () => (await app.calls(path)).length).toBe(3)
  await own.click()
  await expect(app.front.getByText('当前组织')).toBeVisible()
})

test('a phone asks again once its user works for another organisation', async ({
  app,
  browser,
}) => {
  await app.control({ settings: { EnableStoreOrg: '1' } })
  const choose = async (phone: typeof app, name: string) => {
    await phone.login('liangdi')
    await phone.front.getByRole('radio', { name }).click()
    await expect(phone.page.getByText('当前默认操作组织已配置为')).toBeVisible()
  }
  await choose(app, '清河生产基地')
  await choose(await openOnOtherPhone(app, browser), '南湖配货中心')

  await app.page.reload()
  await expect(app.front.getByText('请选择默认操作组织')).toBeVisible()
  await expect(app.front.getByRole('radio', { name: '南湖配货中心' })).toBeChecked()
})

test('tasks and scans wait for the organisation in which they were begun', async ({ app }) => {
  async function switchTo(name: string) {
    await app.page.getByRole('button', { name: /我的$/ }).click()
    await app.front.getByRole('button', { name: '当前组织' }).click()
    await app.front.getByRole('radio', { name }).click()
    await expect(app.front.getByRole('button', { name: '当前组织' })).toContainText(name)
  }
  await app.login('jituan')
  await app.front.getByRole('radio', { name: '清河生产基地' }).click()
  await openEntry(app, '混扫批量退')
  await scan(app, demoCodes.withDealers[1])
  await expect(app.front.getByText('扫码总数 1')).toBeVisible()
  await app.page.reload()
  await openEntry(app, '销售采集')
  await takeBill(app)
  await button(app, '精确采集').click()
  await expectCount(app, '0/2 盒')
  await scan(app, ...demoCodes.boxes)
  await answer(app, '知道了')
  for (const _ of ['scanning', 'list']) await app.page.goBack()

  await switchTo('南湖配货中心')
  await openEntry(app, '销售采集')
  const refusal = app.page.getByText('此任务属于禾溪谷食品清河生产基地，请先切换组织')
  for (const name of ['提交', '放弃']) {
    await button(app, name).click()
    await expect(refusal).toBeVisible()
    await app.screenshot(`elsewhere-${name}`)
    await expect(refusal).toBeHidden()
  }
  expect(await app.calls('/api/Collect/CheckProductSaleOutCollectTaskInfo')).toEqual([])
  await app.page.goBack()
  await openEntry(app, '混扫批量退')
  await scan(app, demoCodes.withDealers[0])
  await expect(app.front.getByText('扫码总数 1')).toBeVisible()

  await app.page.reload()
  await switchTo('清河生产基地')
  await openEntry(app, '混扫批量退')
  await expect(app.page.getByText(/已恢复.*的扫码记录/)).toBeVisible()
  await expect(app.front.getByText('扫码总数 1')).toBeVisible()
  await expect(app.front.getByText(demoCodes.withDealers[1])).toBeVisible()
  await app.page.reload()
  await openEntry(app, '销售采集')
  await button(app, '提交').click()
  await button(app, '核对无误,确认提交').click()
  await answer(app, '知道了')
  await expect(app.front.getByText('暂无未完成任务')).toBeVisible()
})

test('input is booked in its organisation, even if the user has switched on another phone', async ({
  app,
  browser,
}) => {
  const tablet = await openOnOtherPhone(app, browser)
  for (const phone of [app, tablet]) {
    await phone.login('jituan')
    await phone.front.getByRole('radio', { name: '清河生产基地' }).click()
    await expect(phone.page.getByText('当前默认操作组织已配置为')).toBeVisible()
  }
  const switchTo = async (phone: typeof app, name: string) => {
    await phone.page.getByRole('button', { name: /我的$/ }).click()
    await phone.front.getByRole('button', { name: '当前组织' }).click()
    await phone.front.getByRole('radio', { name }).click()
    await expect(phone.page.getByText(`当前默认操作组织已配置为:`)).toBeVisible()
  }
  const submit = () => button(app, '完成添加').click()
  const name = app.front.getByPlaceholder('输入承运人名称')
  const driver = { 承运人名称: '孟师傅', 运输方式: '冷藏车', 运输牌照: '豫A12345' }

  await app.page.route('**/api/**', (route) => route.abort())
  await app.page.reload()
  await button(app, '离线继续使用').click()
  await openEntry(app, '销售信息', '承运人信息')
  await button(app, '新增').click()
  for (const [label, text] of Object.entries(driver))
    await app.front.getByPlaceholder(`输入${label}`).fill(text)
  for (const phone of await app.front.getByPlaceholder('输入固话或手机号').all())
    await phone.fill('13800000000')
  await app.front.getByPlaceholder('输入企业名称').fill('个人')

  await switchTo(tablet, '南湖配货中心')
  await app.page.unroute('**/api/**')
  const isOnline = app.page.waitForResponse('**/api/store/StaffMenuActions')
  await app.page.evaluate(() => dispatchEvent(new Event('online')))
  await isOnline
  // Busy servers refuse to tell the organisation, but would book the record a moment later.
  const refuse = { code: -1, text: '服务繁忙' }
  await app.injectFaults({ path: '/api/store/StoreAndAccountInfo', refuse })
  await submit()
  await expect(app.page.getByText('服务繁忙')).toBeVisible()
  await submit()
  await app.screenshot('switched-elsewhere')
  await answer(app, '转到【禾溪谷食品南湖配货中心】')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Home')
  expect(await app.calls('/api/product/CreateDriver')).toEqual([])

  await switchTo(app, '清河生产基地')
  await expect(name).toHaveValue('孟师傅')
  await switchTo(tablet, '南湖配货中心')
  await app.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await answer(app, '切回【禾溪谷食品清河生产基地】')
  await submit()
  await expect(app.page.getByText('创建成功')).toBeVisible()
  expect(await app.calls('/api/product/CreateDriver')).toHaveLength(1)
})

test('what was typed comes along if its user has been moved to another organisation', async ({
  app,
  page,
}) => {
  await app.control({ settings: { EnableStoreOrg: '1' } })
  await app.login('liangdi')
  await app.front.getByRole('radio', { name: '清河生产基地' }).click()
  await openEntry(app, '销售信息', '承运人信息')
  await button(app, '新增').click()
  const name = app.front.getByPlaceholder('输入承运人名称')
  await name.fill('孟师傅')

  // The second time, they only work for one.
  for (const [index, org] of [
    [1, '南湖配货中心'],
    [0, '清河生产基地'],
  ] as const) {
    await page.route('**/api/store/StoreAndAccountInfo', async (route) => {
      const reply = await (await route.fetch()).json()
      const account = reply.ResData.AccountInfo
      const StoreID = account.OrgIDs[index]
      Object.assign(account, { OrgIDs: [StoreID], CurrentStoreID: StoreID })
      await route.fulfill({ json: reply })
    })
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await answer(app, `转到【禾溪谷食品${org}】`)
    await answer(app, '知道了')
    await expect(name).toHaveValue('孟师傅')
  }
})

test('a bill that was given up waits for its release until its user is back in its organisation', async ({
  app,
  browser,
  context,
}) => {
  const RELEASE = '/api/collect/ProductSaleTaskCancleMarkSync'
  await app.login('jituan')
  await app.front.getByRole('radio', { name: '清河生产基地' }).click()
  await openEntry(app, '销售采集')
  await takeBill(app)
  await context.setOffline(true)
  await button(app, '放弃').click()
  await answer(app, '确定')
  await expect(app.page.getByText('联网后自动释放任务')).toBeVisible()

  const tablet = await openOnOtherPhone(app, browser)
  await tablet.login('jituan')
  await tablet.front.getByRole('radio', { name: '南湖配货中心' }).click()
  await expect(tablet.page.getByText('当前默认操作组织已配置为')).toBeVisible()
  await context.setOffline(false)
  await expect.poll(() => app.calls(RELEASE)).toHaveLength(1)

  await app.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await answer(app, '切回【禾溪谷食品清河生产基地】')
  await expect.poll(() => app.calls(RELEASE)).toHaveLength(2)
  await button(app, '线上任务').click()
  await expect(app.front.getByText(customer)).toBeVisible()
})
