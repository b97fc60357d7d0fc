import { randomUUID } from 'node:crypto'
import { demoCodes } from '../../server/company/goods'
import { expect, test } from '../harness'
import { answer, button, chooseAction, scan } from '../steps'
import {
  chooseBill,
  expectCount,
  freeBill,
  openBills,
  openTasks,
  shipBoxes,
  startShipping,
  takeBill,
} from './steps'

const RELEASE = '/api/collect/ProductSaleTaskCancleMarkSync'

test('a task that was taken is scanned without a connection, from the first tap on', async ({
  app,
  page,
  context,
}) => {
  await openTasks(app)
  await takeBill(app)
  await context.setOffline(true)
  await button(app, '本地任务').click()
  await expect(page.getByText('页面加载失败，请检查网络后重试')).toBeVisible()
  await button(app, '精确采集').click()
  await expectCount(app, '0/2 盒')
})

test('a bill is taken once, given up together with others, and can be taken again', async ({
  app,
  page,
}) => {
  const choice = app.front.getByRole('checkbox')
  await openTasks(app)
  await takeBill(app)
  await openBills(app)
  await chooseBill(app)
  await expect(page.getByText('此任务已同步过')).toBeVisible()
  await chooseBill(app, '批次', '中原区刘丽娜便利店')
  await answer(app, '返回')

  await button(app, '批量操作').click()
  await button(app, '批量放弃').click()
  await expect(page.getByText('没有选中的任务可删除！')).toBeVisible()
  await app.front.getByText('全选').click()
  await expect(choice.nth(1)).toBeChecked()
  await expect(choice.nth(0)).not.toBeChecked()
  await button(app, '批量采集').click()
  await expect(page.getByText('请选择多条任务！')).toBeVisible()
  await button(app, '批量放弃').click()
  await answer(app, '取消')
  await button(app, '批量放弃').click()
  await answer(app, '确定')
  await expect(app.front.getByRole('article')).toHaveCount(1)
  await expect.poll(() => app.calls(RELEASE)).toHaveLength(1)

  await button(app, '批量操作').click()
  await takeBill(app)
  await expect(app.front.getByRole('article')).toHaveCount(2)
})

test('a bill of the previous shift can be taken on the same handheld after the office has released it', async ({
  app,
  page,
}) => {
  await startShipping(app)
  await scan(app, demoCodes.boxes[0])
  await page.goBack()
  await page.evaluate(() => localStorage.removeItem('AuthToken'))
  await openTasks(app, 'cangguan')
  await openBills(app)
  await chooseBill(app)
  await expect(page.getByText('此任务已由本机其他用户同步：沈清和')).toBeVisible()

  await freeBill(app)
  await chooseBill(app)
  await expect(page.getByRole('alertdialog')).toContainText('沈清和在本机为此单采集的数码')
  await app.screenshot('lastShift')
  await answer(app, '清除并同步')
  await answer(app, '返回')
  await expect(app.front.getByRole('article')).toContainText('0/2')
  await page.evaluate(() => localStorage.removeItem('AuthToken'))
  await openTasks(app)
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
})

test('a user can take a released bill again, and keep the scanned codes', async ({ app, page }) => {
  await startShipping(app)
  await scan(app, demoCodes.boxes[0])
  await page.goBack()
  await freeBill(app)
  await openBills(app)
  await chooseBill(app)
  await expect(page.getByRole('alertdialog')).toContainText('本机已采集的内容仍在')
  await app.screenshot('takenAgain')
  await answer(app, '继续采集')
  await answer(app, '返回')
  await expect(app.front.getByRole('article')).toContainText('1/2')
  await expect(app.front.getByText('此单已被收回')).toBeHidden()

  // Shipping the bill by batches doesn't use the scanned codes.
  await freeBill(app)
  await openBills(app)
  await chooseBill(app, '批次')
  await expect(page.getByRole('alertdialog')).toContainText('已扫描的数码不用于批次采集')
  await answer(app, '重新采集')
  await answer(app, '返回')
  await expect(app.front.getByRole('article')).toContainText('0/2')

  // The office has changed the goods of the bill meanwhile.
  await page.route('**/QueryProductSaleTasks', async (route) => {
    const reply = await (await route.fetch()).json()
    for (const { Items } of reply.ResData.ArrayData) Items[0].ProductNum = 999
    await route.fulfill({ json: reply })
  })
  await freeBill(app)
  await openBills(app)
  await chooseBill(app)
  await expect(page.getByRole('alertdialog')).toContainText(/不再包含.*核桃桃酥 1盒/s)
  await app.screenshot('takenWithoutLine')
  await answer(app, '清除并同步')
  await answer(app, '返回')
  await expect(app.front.getByRole('article')).toContainText('0/2')
  await page.unrouteAll({ behavior: 'wait' })
})

test('a shipped bill can be shipped again after the demo was restarted', async ({
  app,
  page,
  baseURL,
}) => {
  const ship = async () => {
    await shipBoxes(app)
    await expect(page.getByText('暂无未完成任务')).toBeVisible()
  }
  await openTasks(app)
  await takeBill(app)
  await ship()
  await page.context().addCookies([{ name: 'world', value: randomUUID(), url: baseURL }])
  await page.evaluate(() => localStorage.removeItem('AuthToken'))
  await openTasks(app)
  await openBills(app)
  await chooseBill(app)
  await expect(page.getByRole('alertdialog')).toContainText('本机已完成此单')
  await answer(app, '重新采集')
  await answer(app, '返回')
  await ship()
  await button(app, '已完成任务').click()
  await expect(app.front.getByRole('article')).toHaveCount(1)
})

test('codes that are held back are kept, and sent again once the reason is gone', async ({
  app,
  page,
}) => {
  await startShipping(app)
  await scan(app, demoCodes.boxes[0], demoCodes.locked)
  await answer(app, '知道了')
  await chooseAction(app, '任务提交')
  await expect(page.getByText('采集存在异常码(1)')).toBeVisible()
  await button(app, '先提交,后处理异常码').click()
  await answer(app, '知道了')

  await button(app, '销售异常码(1)').click()
  const held = app.front.getByRole('article')
  await expect(held).toContainText(demoCodes.locked)
  await button(app, '问题已解决,再次提交').click()
  await expect(page.getByText('采集存在异常码(1)')).toBeVisible()
  await expect(button(app, '先提交,后处理异常码')).toBeHidden()
  await button(app, '暂不提交,检查一下').click()
  await app.control({ settings: { QualityLock: '0' } })
  await button(app, '问题已解决,再次提交').click()
  await button(app, '核对无误,确认提交').click()
  await answer(app, '知道了')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  await button(app, '已完成任务').click()
  await expect(held).toHaveCount(2)
  await expect(held.first()).toContainText('1盒(码)')
})

test('a bill that is given up without a connection is free for others once there is one', async ({
  app,
  context,
}) => {
  await openTasks(app)
  await takeBill(app)
  await context.setOffline(true)
  await button(app, '放弃').click()
  await answer(app, '确定')
  await expect(app.page.getByText('联网后自动释放任务')).toBeVisible()
  await context.setOffline(false)
  await expect.poll(() => app.calls(RELEASE)).toHaveLength(1)

  // A bill that is taken again isn't released, although the servers never knew that it was given up.
  await takeBill(app)
  await app.injectFaults({ path: RELEASE, loseRequest: true, calls: 9 })
  await button(app, '放弃').click()
  await answer(app, '确定')
  await expect(app.page.getByText('联网后自动释放任务')).toBeVisible()
  await takeBill(app)
  const before = await app.calls(RELEASE)
  await button(app, '未完成任务').click()
  await expect(app.front.getByRole('article')).toContainText('0/2')
  expect(await app.calls(RELEASE)).toEqual(before)

  // If the app ends before there is a connection, its next start releases the bill.
  await button(app, '放弃').click()
  await answer(app, '确定')
  await expect(app.page.getByText('联网后自动释放任务')).toBeVisible()
  await app.page.reload()
  await expect.poll(() => app.calls(RELEASE)).toHaveLength(before.length + 2)
})
