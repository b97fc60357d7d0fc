import { demoCodes, openingCode } from '../../server/company/goods'
import { type App, expect, test } from '../harness'
import { answer, button, chooseAction, openEntry, scan, scanAtOnce } from '../steps'
import { customer, expectCount, startShipping, takeBill } from './steps'

const [first, second] = demoCodes.boxes
const SHIP = '/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver'

const submitShipment = ({ page }: App) =>
  page.getByRole('button', { name: '核对无误,确认提交' }).click()

const expectSold = async ({ front }: App) => {
  await expect(front).toHaveAttribute('data-path', '/pages/Collect/CodeCheck')
  await expect(front.getByText(customer).first()).toBeVisible()
}

test('a sale bill is collected without a connection, checked, shipped and found again', {
  tag: ['@twice', '@handheld'],
}, async ({ app, page, context }) => {
  const dialog = page.getByRole('alertdialog')
  await startShipping(app)
  await context.setOffline(true)
  await scan(app, demoCodes.otherProduct)
  await expect(page.getByText('此二维码非当前任务产品码,无法录入！')).toBeVisible()
  await scan(app, first, demoCodes.bag)
  await expect(page.getByText('此二维码是[1级]码,无法录入！')).toBeVisible()
  await scan(app, first)
  await expect(dialog).toContainText('重复采集')
  await answer(app, '忽略')
  await expectCount(app, '1/2 盒')
  await chooseAction(app, '任务提交')
  await expect(dialog).toContainText('采集不满足任务需求数量')
  await answer(app, '知道了')
  await scan(app, second)
  await expect(dialog).toContainText('采集数量已满足发货需求')
  await answer(app, '知道了')
  await context.setOffline(false)

  await chooseAction(app, '任务提交')
  await expect(page.getByText('总:2盒')).toBeVisible()
  await scan(app, openingCode(0, 1, 2, 0))
  await submitShipment(app)
  await answer(app, '知道了')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Collect/OutCollect')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()

  await page.goBack()
  await openEntry(app, '溯源查询')
  await expect(app.front.getByText('历史记录')).toBeVisible()
  await scan(app, second)
  await expectSold(app)
})

test('a code that the servers refuse is looked at, taken out and replaced by another', {
  tag: '@phone',
}, async ({ app, page }) => {
  const dialog = page.getByRole('alertdialog')
  await startShipping(app)
  await scan(app, first, demoCodes.unknown)
  await answer(app, '知道了')
  await chooseAction(app, '任务提交')
  await expect(dialog).toContainText(demoCodes.unknown)
  await answer(app, '去看看')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Collect/CodeCheck')
  await scan(app, second)
  await expect(app.front.getByText('核桃桃酥').first()).toBeVisible()
  await page.goBack()
  await expect(app.front.getByText('2/2 盒')).toBeVisible()

  await chooseAction(app, '任务提交')
  await answer(app, '删除此码')
  await expect(app.front.getByText('1/2 盒')).toBeVisible()
  await scan(app, second)
  await answer(app, '知道了')
  await chooseAction(app, '任务提交')
  await submitShipment(app)
  await answer(app, '知道了')
  expect(await app.calls(SHIP)).toHaveLength(1)
})

test('a refused code that came with its package is named, and goes with it', async ({
  app,
  page,
}) => {
  const bag = openingCode(0, 0, 1, 0)
  const refuse = { code: -2, text: `追溯码 ${bag} 已报损`, data: { Code: bag } }
  await startShipping(app)
  await scan(app, first, second)
  await answer(app, '知道了')
  await app.injectFaults({ path: '/api/Collect/CheckProductSaleOutCollectTaskInfo', refuse })
  await chooseAction(app, '任务提交')
  await expect(page.getByRole('alertdialog')).toContainText(`随任务中的 ${first} 一起提交`)
  await answer(app, `删除 ${first}`)
  await expect(app.front.getByText('1/2 盒')).toBeVisible()
})

test('a shipment whose answer was lost is found with its bill, and not booked again', async ({
  app,
  page,
}) => {
  const BILL = '/api/bill/ProductSaleBillAndItems'
  await startShipping(app)
  await scanAtOnce(app, first, second)
  await answer(app, '知道了')
  await app.injectFaults(
    { path: SHIP, loseReply: true },
    { path: BILL, calls: 3, loseRequest: true },
  )
  await chooseAction(app, '任务提交')
  await submitShipment(app)
  await expect(app.front.getByText('上次提交未收到答复')).toBeVisible()
  await expect(button(app, '继续采集')).toBeHidden()
  await button(app, '提交').click()
  await expect.poll(() => app.calls(BILL)).toHaveLength(3)
  await expect(button(app, '继续采集')).toBeHidden()
  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).toContainText(`货物已发往${customer}，销售单CPXS`)
  await answer(app, '知道了')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  expect(await app.calls(SHIP)).toHaveLength(1)
})

test('nothing empty is shipped, whatever the settings say', async ({ app, page }) => {
  await app.login()
  await openEntry(app, '采集配置')
  await app.front.getByRole('switch', { name: '数量严格匹配' }).click()
  await page.goBack()
  await openEntry(app, '销售采集')
  await takeBill(app)
  await button(app, '精确采集').click()
  await expectCount(app, '0/2 盒')
  await chooseAction(app, '任务提交')
  await expect(page.getByText('任务没有数码信息')).toBeVisible()
  await scan(app, first)
  await chooseAction(app, '任务提交')
  await expect(page.getByText('需求:2盒')).toBeVisible()
})

test('a shipment that never arrived is collected further', async ({ app, page }) => {
  await startShipping(app)
  await scanAtOnce(app, first, second)
  await answer(app, '知道了')
  await app.injectFaults({ path: SHIP, loseRequest: true })
  await chooseAction(app, '任务提交')
  await submitShipment(app)
  await button(app, '提交').click()
  await button(app, '关闭').click()
  await expect(button(app, '继续采集')).toBeHidden()
  // By now, no server can still be processing the request.
  await page.clock.setSystemTime(Date.now() + 3 * 60_000)
  await button(app, '提交').click()
  await button(app, '关闭').click()
  await expect(button(app, '继续采集')).toBeVisible()
})

test('a code that is still being checked goes with its task, or stops it', async ({
  app,
  page,
}) => {
  await app.control({ settings: { OutRealTimeCheck: '1' } })
  const delay = { path: '/api/Collect/RealTimeCheckCode', delay: 2000 } as const
  const isChecking = app.front.getByText('已开启实时校验')
  await startShipping(app)
  await expect(isChecking).toBeVisible()
  await scan(app, first)
  await expectCount(app, '1/2 盒')
  await app.injectFaults({ ...delay, refuse: { code: -1, text: '质检锁定' } })
  await scan(app, second)
  await page.goBack()
  await expect(page.getByRole('alertdialog')).toContainText(new RegExp(`质检锁定.*${second}`, 's'))
  await answer(app, '知道了')
  await page.goBack()
  await button(app, '继续采集').click()
  await expect(isChecking).toBeVisible()
  await app.injectFaults(delay)
  await scan(app, second)
  await chooseAction(app, '任务提交')
  await answer(app, '知道了')
  await submitShipment(app)
  await answer(app, '知道了')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  await button(app, '已完成任务').click()
  await expect(app.front.getByRole('article')).toContainText('2盒(码)')
})

test('a typed code that is refused can be corrected, or sent again as it is', async ({
  app,
  page,
}) => {
  await app.control({ settings: { OutRealTimeCheck: '1' } })
  await startShipping(app)
  await expect(app.front.getByText('已开启实时校验')).toBeVisible()
  await chooseAction(app, '手动录入')
  const typed = page.getByRole('alertdialog').getByRole('textbox')
  await typed.fill(`${first}0`)
  await answer(app, '确定')
  await expect(page.getByText('长度 17 无效')).toBeVisible()
  await answer(app, '确定')
  await chooseAction(app, '手动录入')
  await expect(typed).toHaveValue(`${first}0`)
  await typed.fill(first)
  const refuse = { code: -1, text: '服务繁忙' }
  await app.injectFaults({ path: '/api/Collect/RealTimeCheckCode', refuse })
  await answer(app, '确定')
  await answer(app, '知道了')
  await chooseAction(app, '手动录入')
  await expect(typed).toHaveValue(first)
  await answer(app, '确定')
  await expectCount(app, '1/2 盒')
  await chooseAction(app, '手动录入')
  await expect(typed).toHaveValue('')
})

test('a check without an answer loses no other code, and users can leave', async ({
  app,
  page,
}) => {
  await app.control({ settings: { OutRealTimeCheck: '1' } })
  await startShipping(app)
  await expect(app.front.getByText('已开启实时校验')).toBeVisible()
  await app.injectFaults({ path: '/api/Collect/RealTimeCheckCode', delay: 60_000 })
  await scan(app, first, second, first)
  await expect(app.front.getByText('2个码还在处理')).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: '不再等待' }).click()
  const notice = page.getByRole('alertdialog')
  await expect(notice).toContainText(new RegExp(`网络错误.*${first}`, 's'))
  await expect(notice).not.toContainText(second)
  await expect(notice).toContainText('启停实时校验')
  await app.screenshot('unchecked')
  await answer(app, '知道了')
  await button(app, '继续采集').click()
  await expectCount(app, '1/2 盒')
})

test('servers that answer one check after the other lose no code of many quick scans', async ({
  app,
}) => {
  const path = '/api/Collect/RealTimeCheckCode'
  const codes = Array.from({ length: 12 }, (_, bag) => openingCode(0, bag % 4, 1, bag >> 2))
  await app.control({ settings: { OutRealTimeCheck: '1' } })
  await app.open('/pages/Collect/OutCollect')
  await button(app, '混扫出库').click()
  await app.front.getByRole('radio', { name: customer }).click()
  await expect(app.front.getByText('已开启实时校验')).toBeVisible()
  // Each takes 1.5 s, and browsers send six at a time.
  await app.injectFaults(
    ...codes.map((_, index) => ({ path, delay: 1500 * Math.min(index + 1, 6) }) as const),
  )
  await scanAtOnce(app, ...codes)
  await expect(app.front.getByText('个码还在处理')).toBeVisible()
  await expect(app.front.getByText('个码还在处理')).toBeHidden({ timeout: 60_000 })
  await expect(app.front.getByRole('heading', { name: '12' })).toBeVisible()
})

test('pallets, deletions and replacements keep the count of a line true', async ({ app, page }) => {
  const row = (code: string) => app.front.getByRole('listitem').filter({ hasText: code })
  await startShipping(app)
  await scan(app, first)
  await row(first).getByRole('button', { name: '托盘标记' }).click()
  await answer(app, '确定将此码标记为托盘出库')
  await expectCount(app, '10/2 盒')
  await expect(app.front.getByText('比任务多8盒，请删除多出的码')).toBeVisible()
  await scan(app, first)
  await answer(app, '忽略')
  await scan(app, second)
  await expect(page.getByRole('alertdialog')).toContainText('比任务多8盒')
  await answer(app, '知道了')
  await chooseAction(app, '扫码替换')
  await scan(app, first, second)
  await expect(row(second)).toBeVisible()
  await expectCount(app, '10/2 盒')
  await chooseAction(app, '扫码删除')
  await scan(app, second)
  await expectCount(app, '0/2 盒')

  // The line closes when it is full, but takes the next code once one of its codes is deleted.
  await scan(app, first, second)
  await answer(app, '知道了')
  await chooseAction(app, '扫码删除')
  await scan(app, second)
  await expectCount(app, '1/2 盒')
})
