import { type App, expect, test } from './harness'
import { answer, card, choose, chooseInNotice, openOnOtherPhone, unansweredNotice } from './steps'

const button = ({ front }: App, name: string) => front.getByRole('button', { name })

/** Opens a list of bills and the form for a new one. */
async function start(app: App, list: string, way: string) {
  await app.open(`/pages/${list}`)
  await button(app, '新增').click()
  await choose(app, way)
}

async function choosePlace(app: App, field: string, place: string) {
  await app.front.getByText(field, { exact: true }).click()
  await app.front.getByRole('radio', { name: place }).click()
}

async function add(app: App, name: string, count: string) {
  await button(app, '新增项目').click()
  await app.front.getByPlaceholder('关键字查询').last().fill(name)
  await button(app, '搜索').last().click()
  await app.front.getByRole('radio', { name }).first().click()
  await app.page.getByRole('alertdialog').getByRole('textbox').fill(count)
  await answer(app, '确定')
}

/** Divides a line among its first batches. */
async function share(app: App, name: string, ...counts: string[]) {
  await card(app, name)
    .getByRole('button', { name: /配置出库|[出入]库操作/ })
    .click()
  const fields = app.front.getByPlaceholder('输入数量')
  for (const [index, count] of counts.entries()) await fields.nth(index).fill(count)
  await button(app, '提交配置结果').click()
  await expect(app.page.getByText(`【${name}】配置完成`)).toBeVisible()
}

/** Opens the records of an item and returns their cards, newest first. */
async function records(app: App, list: string, name: string, records: string) {
  await app.open(`/pages/${list}`)
  await app.front.getByPlaceholder('关键字查询').fill(name)
  await button(app, '搜索').click()
  await card(app, name).first().click()
  await button(app, records).click()
  return app.front.getByRole('article')
}

test('thirds of a package are counted and written off as shown, down to exactly 0', async ({
  app,
}) => {
  const name = '糖桂花'
  await start(app, 'Storage/StorageCheck', '登记盘点')
  await add(app, name, '32.67')
  await expect(card(app, name)).toContainText('盘亏 0.67盒')
  await button(app, '提交盘点结果').click()
  await answer(app, '手动从采购项目列表中选择如何出库')
  await share(app, name, '0.33', '0.33')
  await app.doubleTap(button(app, '提交盘点结果'))
  await expect(card(app, name).first()).toContainText(/33\.33\s*32\.67\s*-0\.67\s*盒/)
  expect(await app.calls('/api/bill/CreateStorageCheckBill')).toHaveLength(1)

  await start(app, 'Storage/StorageBroken', '登记报损')
  await add(app, name, '32.67')
  await card(app, name).getByPlaceholder('输入信息').fill('受潮')
  await button(app, '提交报损结果').click()
  await answer(app, '手动从采购项目列表中选择如何出库')
  await button(app, '提交报损结果').click()
  await expect(card(app, name).first()).toContainText('32.67 盒')
  const [writtenOff] = await app.calls('/api/bill/CreateStorageBreakageBill')
  expect(writtenOff.Items[0].Remark).toBe('受潮')

  const batches = await records(app, 'Storage/StorageInfo', name, '批次库存')
  await expect(batches).toHaveCount(2)
  for (const batch of await batches.all()) await expect(batch).toContainText('0 盒')
  const log = await records(app, 'Storage/StorageInfo', name, '项目综合日志')
  await expect(log.filter({ hasText: '报损' })).toHaveCount(2)
  await expect(log.filter({ hasText: '盘点' })).toHaveCount(2)
})

test('goods that are lost and found go from and to the batches that the user names', {
  tag: '@twice',
}, async ({ app, page }) => {
  await start(app, 'Product/ProductStorageCheck', '登记盘点')
  await add(app, '全麦吐司', '20')
  await add(app, '绿豆饼', '17')
  await page.goBack()
  await answer(app, '继续填写')
  await button(app, '提交盘点结果').click()
  await expect(page.getByRole('alertdialog')).toContainText('【2】项是非【盘平】')
  await answer(app, '手动从生产计划列表中选择如何出库')
  // Until some batches are chosen, the way can be, too.
  await button(app, '提交盘点结果').click()
  await answer(app, '手动从生产计划列表中选择如何出库')
  await share(app, '全麦吐司', '4', '2')
  await button(app, '提交盘点结果').click()
  await expect(page.getByText(/请配置【绿豆饼】.*入库操作/)).toBeVisible()
  await share(app, '绿豆饼', '2')

  // After a change of the count, the batches have to be chosen again.
  await card(app, '全麦吐司').getByLabel('实际数量').fill('21')
  await button(app, '提交盘点结果').click()
  await expect(page.getByText(/请配置【全麦吐司】.*出库操作/)).toBeVisible()
  await card(app, '全麦吐司').getByLabel('实际数量').fill('20')

  await app.injectFaults({ path: '/api/bill/CreateProductStorageCheckBill', loseReply: true })
  await button(app, '提交盘点结果').click()
  await chooseInNotice(app, '去核对')
  await expect(card(app, '绿豆饼')).toContainText(/绿豆饼.*15\s*17\s*\+2\s*箱/)
  await page.goBack()
  await chooseInNotice(app, '已生效')
  await expect(card(app, '全麦吐司')).toContainText(/26\s*20\s*-6\s*袋/)
  expect(await app.calls('/api/bill/CreateProductStorageCheckBill')).toHaveLength(1)
  const log = await records(app, 'Product/ProductStorage', '全麦吐司', '产品综合日志')
  await expect(log.first()).toContainText('-2袋')
  await expect(log.nth(1)).toContainText('-4袋')
})

test('a bill whose answer was lost is in the list after leaving its form', async ({
  app,
  page,
}) => {
  await start(app, 'Product/ProductStorageBroken', '登记报损')
  await add(app, '全麦吐司', '2')
  await app.injectFaults({ path: '/api/bill/CreateProductStorageBreakageBill', loseReply: true })
  await button(app, '提交报损结果').click()
  await answer(app, '自动按照保质到期从旧到新依次出库')
  await expect(unansweredNotice(app)).toContainText('全麦吐司')
  await page.goBack()
  await answer(app, '仍然离开')
  await expect(card(app, '全麦吐司')).toContainText(/2\s*袋/)
})

test('an unfinished bill survives an expired login, but only for its own user', async ({
  app,
  page,
}) => {
  const submit = async () => {
    await button(app, '提交报损结果').click()
    await answer(app, '自动按照保质到期从旧到新依次出库')
  }
  /** Submits with an expired login, and signs in again. */
  const expireFor = async (account: string) => {
    await app.injectFaults({ path: '/api/bill/CreateProductStorageBreakageBill', expire: true })
    await submit()
    await answer(app, '好的')
    await signIn(account)
  }
  const signIn = async (account: string) => {
    await expect(app.front).toHaveAttribute('data-path', '/pages/Login')
    // For a second after the notice about an expired login, the app shows no other.
    await page.waitForTimeout(1000)
    await page.getByPlaceholder('请输入您的登录账号').fill(account)
    await page.getByPlaceholder('请输入您的登录密码').fill('demo')
    await button(app, '登录').click()
  }
  await start(app, 'Product/ProductStorageBroken', '登记报损')
  const goods = ['全麦吐司', '绿豆饼', '核桃桃酥']
  for (const name of goods) await add(app, name, '1')
  await expireFor('demo')
  for (const name of goods) await expect(card(app, name)).toBeVisible()
  await submit()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Home')
  await app.open('/pages/Product/ProductStorageBroken')
  for (const name of goods) await expect(card(app, name).first()).toContainText(/1\s*[袋箱盒]/)

  await button(app, '新增').click()
  await choose(app, '登记报损')
  await add(app, '全麦吐司', '2')
  // The colleague is sent back to the login, too.
  await app.injectFaults({ path: '/api/store/StoreSettingByKeys', expire: true })
  await expireFor('cangguan')
  await answer(app, '好的')
  await signIn('demo')
  await expect(card(app, '全麦吐司')).toBeVisible()
})

test('after a refused bill, its lines show the remaining stock', async ({ app }) => {
  await start(app, 'Product/ProductStorageBroken', '登记报损')
  await add(app, '全麦吐司', '20')
  // Send the request twice, as if a colleague had booked the goods first.
  await app.page.route('**/CreateProductStorageBreakageBill', async (route) => {
    await route.fetch()
    await route.continue()
  })
  await button(app, '提交报损结果').click()
  await answer(app, '自动按照保质到期从旧到新依次出库')
  await expect(app.page.getByText('库存不足')).toBeVisible()
  await expect(card(app, '全麦吐司')).toContainText('库存余量：6袋')
})

test('users have to count again if a colleague has written off some of the stock', async ({
  app,
  browser,
}) => {
  const name = '全麦吐司'
  await start(app, 'Product/ProductStorageCheck', '登记盘点')
  await add(app, name, '26')
  const other = await openOnOtherPhone(app, browser)
  await start(other, 'Product/ProductStorageBroken', '登记报损')
  await add(other, name, '10')
  await button(other, '提交报损结果').click()
  await answer(other, '自动按照采购日期从旧到新依次出库')
  await expect(card(other, name)).toContainText(/10\s*袋/)

  await button(app, '提交盘点结果').click()
  await expect(app.page.getByText(`【${name}】记录数量已变动`)).toBeVisible()
  await expect(card(app, name)).toContainText('记录数量：16袋')
  await card(app, name).getByLabel('实际数量').fill('16')
  await button(app, '提交盘点结果').click()
  await expect(card(app, name)).toContainText(/16\s*16\s*0\s*袋/)
})

test('each item to count is looked for where the last one was found', async ({ app }) => {
  await start(app, 'Product/ProductStorageCheck', '登记盘点')
  await button(app, '新增项目').click()
  await button(app, '下一页').click()
  const last = app.front.getByRole('radio', { name: '库存' }).last()
  await expect(last).toContainText('晨麦')
  await last.click()
  await app.page.getByRole('alertdialog').getByRole('textbox').fill('1')
  await answer(app, '确定')
  await button(app, '新增项目').click()
  await expect(last).toContainText('晨麦')
  await expect(last).toBeInViewport()
})

test('a count that is emptied or mistyped stays in sight, and books nothing', async ({
  app,
  page,
}) => {
  const name = '全麦吐司'
  await start(app, 'Product/ProductStorageBroken', '登记报损')
  await add(app, name, '2')
  const count = card(app, name).getByLabel('报损数量')
  await count.fill('')
  await button(app, '提交报损结果').click()
  await expect(card(app, name)).toContainText('请重新输入有效的报损数量')
  await expect(page.getByRole('alertdialog')).toBeHidden()
  await count.fill('99999')
  await count.blur()
  await expect(card(app, name)).toContainText('报损数量不能大于库存余量')
  await count.fill('3')
  await button(app, '提交报损结果').click()
  await answer(app, '手动从采购项目列表中选择如何出库')

  await card(app, name).getByRole('button', { name: '配置出库' }).click()
  const shares = app.front.getByPlaceholder('输入数量')
  await shares.first().fill('11')
  await shares.nth(1).fill('1.9')
  await button(app, '提交配置结果').click()
  await expect(page.getByText('报损数量不能大于需配置总数')).toBeVisible()
  await expect(app.front.getByText('多分配了 9.9袋')).toBeVisible()
  await page.goBack()
  await answer(app, '继续填写')
  await shares.first().fill('1.1')
  await button(app, '提交配置结果').click()
  await button(app, '提交报损结果').click()
  await expect(card(app, name)).toContainText(/3\s*袋/)
  const [{ Items }, ...others] = await app.calls('/api/bill/CreateProductStorageBreakageBill')
  expect(others).toEqual([])
  expect(
    JSON.parse(Items[0].OutItemJson ?? '').map(({ OutCount }: { OutCount: number }) => OutCount),
  ).toEqual([1.1, 1.9])
})

for (const { name, kind, places, path, left } of [
  {
    name: '全麦吐司',
    kind: 'Product/ProductStorage',
    places: ['成品常温库', '清河基地西区3栋', '南湖配货中心C区'],
    path: '/api/bill/CreateProductStorageTransferBill',
    left: /^成品库\s*2袋/,
  },
  {
    name: '糖桂花',
    kind: 'Storage/Storage',
    places: ['一号原料库', '清河基地东区4栋', '南湖配货中心D区'],
    path: '/api/bill/CreateStorageTransferBill',
    left: /^原料库\s*2 盒/,
  },
] as const)
  test(`${name} goes to the other organisation's warehouse of the same name, and some is picked`, {
    tag: '@twice',
  }, async ({ app, page }) => {
    await app.control({ settings: { EnableStoreOrg: '1' } })
    const [first, own, other] = places
    await start(app, `${kind}Transfer`, '登记调拨')
    await choosePlace(app, '调出库房', first)
    await choosePlace(app, '调入库房', own)
    await add(app, name, '5')
    await button(app, '提交调拨结果').click()
    await answer(app, '自动按照采购日期从旧到新依次出库')
    await expect(card(app, name).first()).toContainText('调拨总量')

    await start(app, `${kind}Transfer`, '登记调拨')
    await choosePlace(app, '调出库房', own)
    await choosePlace(app, '调入库房', other)
    await add(app, name, '3')
    await app.injectFaults({ path, refuse: { code: -1, text: '系统繁忙' } })
    for (const _ of [1, 2]) {
      await button(app, '提交调拨结果').click()
      await answer(app, '自动按照采购日期从旧到新依次出库')
    }
    await expect(card(app, name).first()).toContainText(/清河.*南湖/)
    const [, refused, sent] = await app.calls(path)
    expect(sent).toEqual(refused)

    await start(app, `${kind}Picking`, /Product/.test(kind) ? '登记领料' : '自由领料')
    await add(app, name, '1')
    await button(app, /Product/.test(kind) ? '提交领料结果' : '提交自由领料记录').click()
    await expect(page.getByText(`请配置【${name}】出库批次数量`)).toBeVisible()
    await share(app, name, '1')
    await button(app, /Product/.test(kind) ? '提交领料结果' : '提交自由领料记录').click()
    await expect(card(app, name).first()).toContainText(/1.*自由领料/)
    const overview = /Product/.test(kind) ? 'Product/ProductStorage' : 'Storage/StorageInfo'
    const warehouses = await records(app, overview, name, '库房库存')
    await expect(warehouses.filter({ hasText: left })).toHaveCount(1)
  })
