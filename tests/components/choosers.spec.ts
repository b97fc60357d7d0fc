import { type App, expect, test } from '../harness'

test.beforeEach(({ app }) => app.page.goto('/tests/gallery/#Choosers'))

const field = ({ front, page }: App, label: string) =>
  front.locator('.van-cell', { has: page.getByText(label, { exact: true }) })

test('a search that failed keeps the rows, can be tried again and leaves the form around it alone', async ({
  app,
  page,
}) => {
  const path = '/api/store/SearchStoreStaffs'
  const refuse = { code: -1, text: '员工查询失败' }
  await app.injectFaults({ path, refuse })
  await field(app, '客户经理').tap()
  await page.getByRole('button', { name: '重新查询' }).tap()
  await expect(page.getByRole('radio', { name: '秦小雨' })).toBeVisible()

  await app.injectFaults({ path, refuse })
  await page.getByRole('searchbox').fill('欧阳')
  await page.getByRole('searchbox').press('Enter')
  await expect(page.getByText(refuse.text)).toBeVisible()
  await expect(page.getByRole('radio', { name: '秦小雨' })).toBeVisible()
  await page.getByRole('button', { name: '搜索' }).tap()
  await expect(page.getByRole('radio')).toHaveCount(1)
  await page.getByRole('radio', { name: '欧阳慧敏' }).tap()

  await expect(field(app, '客户经理').getByRole('textbox')).toHaveValue('欧阳慧敏')
  await expect(app.front.getByText('提交0次')).toBeVisible()
  expect((await app.calls(path)).at(-1)).toMatchObject({ RoleName: '销售', StoreID: 2001 })
})

test('choosing the chosen warehouse again clears it', async ({ app, page }) => {
  const name = field(app, '入库库房').getByRole('textbox')
  await field(app, '入库库房').tap()
  await page.getByRole('radio', { name: '成品常温库' }).tap()
  await expect(name).toHaveValue('成品常温库')
  await field(app, '打开库房选择').tap()
  await page.getByRole('radio', { name: '成品常温库', checked: true }).tap()
  await expect(name).toHaveValue('')
  await expect(app.front.getByText('"WarehouseID": null')).toBeVisible()
})

test('several quick taps open a chooser, and only the first one hits anything', async ({
  app,
  page,
}) => {
  await app.doubleTap(field(app, '供应商'), 3)
  await page.waitForTimeout(400)
  await expect(page.getByRole('radio', { name: '清河面粉厂', checked: true })).toBeVisible()
  await expect(field(app, '供应商')).toContainText('清河面粉厂')
})

test('several people are ticked over several pages', async ({ app, page }) => {
  const members = field(app, '参加人员').locator('.van-tag')
  await field(app, '参加人员').tap()
  await page.getByRole('checkbox', { name: '石建军' }).tap()
  await page.getByRole('button', { name: '下一页' }).tap()
  await expect(page.getByRole('checkbox', { name: '石建军' })).toBeHidden()
  await page.getByRole('checkbox').first().tap()
  await expect(members).toHaveCount(2)
  await page.getByRole('button', { name: '上一页' }).tap()
  await page.getByRole('checkbox', { name: '石建军', checked: true }).tap()
  await expect(members).toHaveCount(1)
  await expect(members).not.toHaveText('石建军')
  await page.getByRole('button', { name: '完成(1)' }).tap()
  await expect(page.getByRole('checkbox')).toHaveCount(0)
})

test('a dealer is chosen below a customer', async ({ app, page }) => {
  const keyword = page.getByRole('searchbox')
  await field(app, '收货方').tap()
  await keyword.fill('江夏区')
  await page.getByRole('button', { name: '搜索' }).tap()
  await page.getByRole('button', { name: '查看下级' }).first().tap()
  await expect(page.getByRole('radio', { name: 'L2' }).first()).toBeVisible()
  await expect(keyword).toHaveCount(1)
  await expect(keyword).toHaveValue('')
  await page.getByRole('dialog').getByRole('button', { name: '返回' }).tap()
  await expect(keyword).toHaveCount(1)
  await expect(keyword).toHaveValue('江夏区')
  await page.getByRole('button', { name: '查看下级' }).first().tap()
  await page.getByRole('radio', { name: 'L2' }).first().tap()
  await expect(app.front.getByText('"DealerLevel": 2')).toBeVisible()
  await expect(keyword).toHaveCount(0)
  expect((await app.calls('/api/Product/QuerySalers')).at(-1)?.Keyword).toBe('江夏区')
})

test('popups opened by the page pass on the ticked rows', async ({ app, page }) => {
  await field(app, '供应商').tap()
  await page.getByRole('radio', { name: '清河面粉厂', checked: true }).tap()
  await expect(field(app, '供应商')).toHaveText('供应商')

  await field(app, '产线').tap()
  await page.getByRole('radio', { name: '桃酥一线' }).tap()
  await page.getByRole('radio', { name: '桃酥二线' }).tap()
  await expect(page.getByRole('radio', { checked: true })).toHaveCount(1)
  await expect(field(app, '产线')).toContainText('桃酥二线')
  await page.getByRole('button', { name: '关闭' }).tap()

  await field(app, '包装规格').tap()
  await page.getByRole('radio', { name: '中包装' }).tap()
  await page.getByRole('radio', { name: '托盘' }).tap()
  await page.getByRole('button', { name: '确认选中' }).tap()
  await expect(field(app, '包装规格')).toContainText('托盘')
  await expect(page.getByRole('radio')).toHaveCount(0)
})

test('a chooser opens over its whole page, wherever it is written, and Back closes the topmost', async ({
  app,
  page,
}) => {
  await page.goto('/tests/gallery/#Layers')
  const popups = page.getByRole('dialog')
  const reachesAllEdges = () =>
    expect.poll(() => popups.last().boundingBox()).toMatchObject({ x: 0, width: 390 })
  for (const inTabsOrFoot of ['生产日期', '选择库房']) {
    await app.front.getByText(inTabsOrFoot).tap()
    await reachesAllEdges()
    await expect(popups.last()).toBeInViewport({ ratio: 1 })
    await page.goBack()
    await expect(popups).toHaveCount(0)
  }
  await app.front.getByText('新增车间').tap()
  await app.front.getByText('负责人').tap()
  await reachesAllEdges()
  await page.getByRole('radio', { name: '秦小雨' }).tap({ trial: true })
  await page.goBack()
  await expect(popups).toHaveCount(1)
  await page.goBack()
  await expect(popups).toHaveCount(0)
  await expect(app.front).toHaveAttribute('data-path', '/Layers')
})
