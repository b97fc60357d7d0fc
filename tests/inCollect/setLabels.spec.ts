import { expect, test } from '../harness'
import { answer, button, chooseAction, scan } from '../steps'
import { carton, collectedCodes, expectCount, label, startCollecting } from './steps'

const SUBMISSION = '/api/Collect/SubmitProductInCollectTaskInfo'

test('set labels are collected on pallets without a connection, and submitted when it is back', async ({
  app,
  page,
  context,
}) => {
  await startCollecting(app, '套标签码')
  await expect(app.front.getByRole('status')).toHaveText('请扫描3级包装码')
  await context.setOffline(true)
  await scan(app, label(2, 1))
  await expect(page.getByRole('alertdialog')).toContainText('您需要扫描[3级]码')
  await answer(app, '知道了')

  await chooseAction(app, '启停托盘模式')
  await button(app, '10箱/盘').click()
  await app.front.getByPlaceholder('填入数量').fill('1')
  await button(app, '确定').click()
  await expect(button(app, '确定')).toBeHidden()
  await scan(app, carton)
  await answer(app, '知道了')
  await expect(app.front.getByRole('status')).toHaveText('采集目标已完成')
  await scan(app, label(3, 2))
  await expectCount(app, '2/1')
  await expect(app.front.getByText('比采集目标多1箱')).toBeVisible()
  await app.screenshot('tooManyCartons')
  const codes = app.front.getByRole('listitem')
  await expect(codes).toContainText(['[2号托盘]', '[1号托盘]'])
  await chooseAction(app, '启停托盘模式')
  await app.screenshot('stopPallets')
  await answer(app, '保留托盘')
  await scan(app, label(3, 3))
  await expect(codes).toContainText([label(3, 3), '[2号托盘]', '[1号托盘]'])
  await chooseAction(app, '任务提交')
  await expect(page.getByText('未收到服务器答复')).toBeVisible()

  await context.setOffline(false)
  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).toContainText('入库采集任务提交成功!')
  // Every task has a first pallet, so the servers need names that are unique.
  const { [carton]: one, [label(3, 2)]: other, [label(3, 3)]: loose } = await collectedCodes(app)
  expect(one.Stack).toMatch(/^\w{9,}$/)
  expect(other.Stack).toMatch(/^\w{9,}$/)
  expect(other.Stack).not.toBe(one.Stack)
  expect(loose.Stack).toBe('')
})

test("a task without an answer can't be changed, as its goods may be in stock", async ({
  app,
  page,
}) => {
  await startCollecting(app, '套标签码')
  await scan(app, carton)
  await answer(app, '知道了')
  await app.injectFaults({ path: SUBMISSION, loseRequest: true })
  await chooseAction(app, '任务提交')
  await expect(page.getByText('操作可能已生效')).toBeVisible()
  await expect(button(app, '提交')).toBeVisible()
  await expect(button(app, '继续采集')).toBeHidden()

  await app.injectFaults({ path: SUBMISSION, refuse: { code: -1, text: '车间已停用' } })
  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).toContainText('提交失败')
  await answer(app, '知道了')
  await expect(button(app, '继续采集')).toBeVisible()

  await app.injectFaults({ path: SUBMISSION, loseReply: true })
  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).toContainText('数码已入库，生产批次')
  await answer(app, '知道了')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  expect(Object.keys(await collectedCodes(app))).toEqual([carton])
})
