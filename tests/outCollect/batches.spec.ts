import { demoCodes, openingCode } from '../../server/company/goods'
import type { StockLine } from '../../server/stock'
import { type App, expect, test } from '../harness'
import { answer, button, openEntry, outwaitServers, scan } from '../steps'
import {
  addProduct,
  chooseBill,
  customer,
  expectCount,
  freeBill,
  openBills,
  openTasks,
  startBatches,
  takeBoxes,
} from './steps'

const SHIP = '/api/Collect/SubmitProductOutFuzzyCollectTaskInfo'
const [box] = demoCodes.boxes

/** Returns the stock of cookies in smallest units. */
async function cookiesLeft(app: App) {
  const stock = (await app.control({ state: 'stock' })).state as StockLine[]
  return stock
    .filter(({ ItemID }) => ItemID.startsWith('G1001'))
    .reduce((sum, { SurplusCount }) => sum + SurplusCount, 0)
}

test('boxes are shipped as bags from three stocks, once, despite a restart and a lost answer', {
  tag: '@twice',
}, async ({ app, page }) => {
  const bags = app.front.getByPlaceholder('1级数量')
  await app.control({ settings: { QualityLock: '0' } })
  // These batches were produced without a plan.
  await page.route('**/CheckAndQueryWaitOutItems', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    if (reply.ResCode === 0) for (const stock of reply.ResData) stock.ProducePlanID = null
    await route.fulfill({ json: reply })
  })
  await startBatches(app)
  await scan(app, demoCodes.otherProduct)
  await expect(page.getByText('不是所选产品的数码')).toBeVisible()
  await scan(app, box)
  await bags.first().fill('7')
  await expect(page.getByText('出库数量大于剩余需求数量')).toBeVisible()
  await expect(bags.first()).toHaveValue('')
  await bags.first().fill('0.2')
  await button(app, '提交配置').click()
  await expect(page.getByText('出库数量只能填整数')).toBeVisible()
  await bags.first().fill('4')
  await bags.last().fill('1')
  await button(app, '提交配置').click()
  await expectCount(app, '1.6667/2 盒')
  await button(app, '提交采集结果').click()
  await expect(page.getByText('未采集配置出库数量与任务不匹配')).toBeVisible()
  await page.goBack()
  await answer(app, '取消')

  await app.front.getByText('修改').click()
  await expect(bags.first()).toHaveValue('4')
  await bags.first().fill('5')
  await page.goBack()
  await scan(app, openingCode(0, 1, 2, 0))
  await expect(page.getByText('此产品生产批次已采集！')).toBeVisible()
  await scan(app, demoCodes.locked)
  await bags.fill('1')
  await button(app, '提交配置').click()
  await expectCount(app, '2/2 盒')
  await app.screenshot('batch2')
  await page.reload()
  await openEntry(app, '销售采集')
  await button(app, '批次采集').click()
  await expectCount(app, '2/2 盒')

  const before = await cookiesLeft(app)
  await app.injectFaults({ path: SHIP, loseReply: true })
  await button(app, '提交采集结果').click()
  await expect(page.getByRole('alertdialog')).toContainText(`货物已发往${customer}`)
  await answer(app, '知道了')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  await button(app, '已完成任务').click()
  await expect(app.front.getByRole('article')).toContainText('2盒(码)')
  expect(await app.calls(SHIP)).toHaveLength(1)
  expect(await cookiesLeft(app)).toBe(before - 6)
})

test("users who take a colleague's bill on the same handheld choose its batches again", async ({
  app,
  page,
}) => {
  await startBatches(app)
  await takeBoxes(app)
  const restart = () => page.evaluate(() => localStorage.removeItem('AuthToken'))
  await restart()
  await openTasks(app)
  await button(app, '批次采集').click()
  await expectCount(app, '2/2 盒')
  await restart()
  await freeBill(app)
  await openTasks(app, 'cangguan')
  await openBills(app)
  await chooseBill(app, '批次')
  await answer(app, '清除并同步')
  await answer(app, '返回')
  await button(app, '批次采集').click()
  await takeBoxes(app)
  await expect(app.front.getByText('修改')).toHaveCount(1)
})

test('a shipment by batches that never arrived is made again', async ({ app, page }) => {
  await startBatches(app)
  await takeBoxes(app)
  // The box was locked meanwhile.
  const refuse = { code: -2, text: '质检锁定', data: { Code: box } }
  await app.injectFaults({ path: '/api/Collect/CheckAndQueryWaitOutItems', refuse })
  await app.front.getByText('修改').click()
  await takeBoxes(app)
  await app.injectFaults({ path: SHIP, loseRequest: true })
  await button(app, '提交采集结果').click()
  for (const _ of ['opened', 'opened again']) {
    await button(app, '提交').click()
    await expectCount(app, '2/2 盒')
    await page.goBack()
  }
  await button(app, '提交').click()
  await button(app, '提交采集结果').click()
  await answer(app, '知道了')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
})

test('users who wrongly call a shipment not booked are corrected by the next refusal', async ({
  app,
  page,
}) => {
  // Otherwise the next scan would seem to come before the last one.
  await page.clock.install()
  await openTasks(app)
  await button(app, '本地任务').click()
  await app.front.getByPlaceholder('选择销售客户').click()
  await app.front.getByRole('radio', { name: customer }).click()
  await app.front.getByText('添加产品').click()
  await addProduct(app, ['核桃桃酥', '2级', '2'])
  await answer(app, '添加完成,核对清单')
  await button(app, '创建批次采集').click()
  await button(app, '批次采集').click()
  await takeBoxes(app)
  const before = await cookiesLeft(app)
  await app.injectFaults({ path: SHIP, loseReply: true })
  await button(app, '提交采集结果').click()
  await expect(page.getByText('未收到服务器答复')).toBeVisible()

  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).not.toContainText('未生效，重新提交')
  await answer(app, '取消')
  await outwaitServers(app)
  await button(app, '提交').click()
  await answer(app, '未生效，重新提交')
  await expectCount(app, '2/2 盒')
  await button(app, '提交采集结果').click()
  await expect(page.getByRole('alertdialog')).toContainText('该任务已提交，不能重复提交')
  await app.screenshot('denied')
  await answer(app, '已生效，标记为已提交')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  expect(await cookiesLeft(app)).toBe(before - 6)
})

test('a task without goods ships nothing', async ({ app, page }) => {
  await openTasks(app)
  await button(app, '本地任务').click()
  await app.front.getByPlaceholder('选择销售客户').click()
  await app.front.getByRole('radio', { name: customer }).click()
  await button(app, '创建批次采集').click()
  await button(app, '批次采集').click()
  await button(app, '提交采集结果').click()
  await expect(page.getByText('任务没有产品，请先编辑任务')).toHaveCount(2)
  expect(await app.calls(SHIP)).toEqual([])
})

test('half a box has no code to scan: its bill is shipped by batches', async ({ app, page }) => {
  await page.route('**/QueryProductSaleTasks', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    for (const { Items } of reply.ResData.ArrayData) Items[0].SaleCount = 1.5
    await route.fulfill({ json: reply })
  })
  await openTasks(app)
  await openBills(app)
  await app.front.getByText(customer).click()
  await page.getByRole('button', { name: '同步为精确采集任务' }).click()
  await expect(page.getByText('需发货1.5盒，不是整件')).toBeVisible()
  await chooseBill(app, '批次')
})
