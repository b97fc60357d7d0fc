/*
 * Follows sold bags of mung bean cakes back from a customer. The first test fills a return of two
 * bags with wrong, repeated and right codes, books it, and shows that a returned bag can go out
 * again. The second creates a return by hand and loses the answer to its booking. Both submit with
 * a button that is there only after the last code is in.
 */
import { demoCodes, openingCode } from '../server/company/goods'
import { type App, expect, test } from './harness'
import { addProduct, expectCount, startReturn } from './outCollect/steps'
import { answer, button, chooseAction, openEntry, scan } from './steps'

/** Bags of a sold carton, and then of cartons in stock. */
const [first, second] = demoCodes.soldBags
const neverSold = openingCode(3, 0, 1, 0)
const otherProduct = openingCode(0, 1, 1, 0)

/** Uses the button that appears once a task is complete. */
const submitComplete = (app: App) => button(app, '任务提交').click()

test('goods come back by a return bill, lie in stock and can be shipped again', {
  tag: '@twice',
}, async ({ app, page }) => {
  await startReturn(app)

  // The first code is accepted because its product is right; that it was never sold comes out at
  // the submission. The second belongs to another product and is refused at once.
  await scan(app, neverSold, otherProduct)
  await expect(page.getByText('非当前任务产品码')).toBeVisible()
  await scan(app, neverSold)
  await expect(page.getByText('该码已在当前任务中扫描过')).toBeVisible()
  // With 1 of 2 bags the button for complete tasks is not there yet, so the menu is used, and it
  // has to refuse.
  await chooseAction(app, '任务提交')
  await expect(page.getByRole('alertdialog')).toContainText('采集不满足任务需求数量')
  await answer(app, '知道了')
  await scan(app, first)
  await answer(app, '知道了')
  await submitComplete(app)
  await expect(page.getByRole('alertdialog')).toContainText(`${neverSold} 没有销售记录`)
  // Deleting the code takes the count back from 2 to 1, so another sold bag has to be scanned
  // before the next submission.
  await answer(app, '删除此码')
  await expect(page.getByText('绿豆饼还缺1袋，请继续采集')).toBeVisible()
  await expectCount(app, '1/2 袋')
  await scan(app, second)
  await answer(app, '知道了')
  await submitComplete(app)
  await expect(page.getByText('总:2袋')).toBeVisible()
  await page.getByRole('button', { name: '核对无误,确认提交' }).click()
  await answer(app, '知道了')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  await button(app, '已完成任务').click()
  await expect(app.front.getByRole('article')).toContainText('2袋(码)')
  await page.goBack()

  await openEntry(app, '溯源查询')
  await expect(app.front.getByText('历史记录')).toBeVisible()
  // After its return the bag is traced as produced, no longer as sold.
  await scan(app, first)
  await expect(app.front.getByText('已生产采集')).toBeVisible()
  await page.goBack()

  await openEntry(app, '销售采集')
  await button(app, '本地任务').click()
  await app.front.getByPlaceholder('选择销售客户').click()
  await app.front.getByRole('radio', { name: '江夏区王秀英食品商行' }).click()
  await app.front.getByText('添加产品').click()
  await addProduct(app, ['绿豆饼', '1级', '1'])
  await answer(app, '添加完成,核对清单')
  await button(app, '创建精确采集').click()
  await button(app, '精确采集').click()
  await expectCount(app, '0/1 袋')
  await scan(app, first)
  await answer(app, '知道了')
  await submitComplete(app)
  // The total appears after the submission, so the returned bag was accepted for a new sale, which
  // is not confirmed here.
  await expect(page.getByText('总:1袋')).toBeVisible()
})

test('a return is registered by hand, and its lost answer books nothing twice', {
  tag: '@twice',
}, async ({ app, page }) => {
  const SUBMIT = '/api/Collect/SubmitProductStorageRevokeCollectTask'
  await app.login()
  await openEntry(app, '退货采集')
  await button(app, '本地任务').click()
  await app.front.getByPlaceholder('选择退货客户').click()
  await app.front.getByRole('radio', { name: '江夏区王秀英食品商行' }).click()
  await button(app, '创建精确采集').click()
  await expect(page.getByText('请选择入库库房信息')).toBeVisible()
  await app.front.getByRole('radio', { name: '成品常温库' }).click()
  await app.front.getByText('添加产品').click()
  await addProduct(app, ['绿豆饼', '1级', '1'])
  await answer(app, '添加完成,核对清单')
  await button(app, '创建精确采集').click()
  await button(app, '精确采集').click()
  await expectCount(app, '0/1 袋')
  await scan(app, first)
  await answer(app, '知道了')
  // The booking takes effect but its answer is lost, so the app has to find out the result instead
  // of sending the booking again.
  await app.injectFaults({ path: SUBMIT, loseReply: true })
  await submitComplete(app)
  await page.getByRole('button', { name: '核对无误,确认提交' }).click()
  await expect(page.getByRole('alertdialog')).toContainText('货物已退回成品常温库，单据CPTH')
  await answer(app, '知道了')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  expect(await app.calls(SUBMIT)).toHaveLength(1)
})
