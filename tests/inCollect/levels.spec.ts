import { expect, test } from '../harness'
import { answer, button, chooseAction, openEntry, scan, scanAtOnce } from '../steps'
import { bags, boxes, carton, expectCount, expectPacked, label, startCollecting } from './steps'

test('a carton is collected from its bags up, and arrives as it was packed', {
  tag: ['@twice', '@phone'],
}, async ({ app, page }) => {
  const tip = app.front.getByRole('status')
  await startCollecting(app)
  await expect(tip).toHaveText('请开始扫描1级包装码')
  await scan(app, ...bags.slice(0, 3))
  await expect(tip).toHaveText('1级码已采足3袋，请采集2级包装码')
  await scan(app, boxes[0])
  await expect(tip).toHaveText('请继续采集1级包装码')
  await scan(app, ...bags.slice(3), boxes[1])
  await expect(tip).toHaveText('2级码已采足2盒，请采集3级包装码')
  await scan(app, carton)
  await expect(page.getByRole('alertdialog')).toContainText('已达到任务需求数量')
  await answer(app, '知道了')
  await expectCount(app, '9/9')

  await chooseAction(app, '任务提交')
  await expect(page.getByRole('alertdialog')).toContainText('入库采集任务提交成功!')
  await answer(app, '知道了')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  await expectPacked(app)
})

test("codes that don't belong to the task are refused, and a restart continues at the right level", {
  tag: '@handheld',
}, async ({ app, page }) => {
  const refusal = page.getByRole('alertdialog')
  await startCollecting(app)
  await chooseAction(app, '手动录码')
  await page.getByPlaceholder('在此输入追溯码').fill(` ${bags[0]} `)
  await page.keyboard.press('Enter')
  await expectCount(app, '1/9')
  await scan(app, 'is.200000001000')
  await expect(page.getByText('此码不是产品包装码')).toBeVisible()
  await scan(app, label(1, 1, 1002))
  await expect(refusal).toContainText('此二维码非当前任务产品码')
  await scan(app, bags[1])
  await answer(app, '知道了')
  await expectCount(app, '1/9')
  await scan(app, bags[0])
  await expect(refusal).toContainText('该码已在当前任务中扫描过')
  await answer(app, '知道了')
  await scanAtOnce(app, bags[1], bags[2], bags[3])
  await expect(refusal).toContainText('此二维码是1级码,无法录入！')
  await expect(refusal).toContainText('您需要扫描2级码')
  await answer(app, '知道了')
  await chooseAction(app, '启停托盘模式')
  await answer(app, '全部不用托盘')
  await expect(button(app, '10箱/盘')).toBeHidden()

  await page.reload()
  await openEntry(app, '生产采集')
  await expect(app.front.getByRole('article')).toContainText('3/9码')
  await button(app, '继续采集').click()
  await expect(app.front.getByRole('status')).toHaveText('请继续扫描2级包装码')
  await expect(button(app, '10箱/盘')).toBeHidden()
  await scan(app, boxes[0])
  await expectCount(app, '4/9')

  await chooseAction(app, '任务提交')
  await expect(page.getByRole('alertdialog')).toContainText(`中小码:${boxes[0]}，您需要剔除或补录`)
  await answer(app, '知道了')
  expect(await app.calls('/api/Collect/SubmitProductInCollectTaskInfo')).toEqual([])
})

test('collected codes are deleted with all they hold, and replaced', async ({ app, page }) => {
  const dialog = page.getByRole('alertdialog')
  const tip = app.front.getByRole('status')
  const row = (code: string) => app.front.getByRole('listitem').filter({ hasText: code })
  await startCollecting(app)
  await scanAtOnce(app, ...bags.slice(0, 3), boxes[0], label(1, 99))
  await expectCount(app, '5/9')
  await row(bags[0]).getByRole('button').click()
  await answer(app, '确定删除')
  await expect(dialog).toContainText(`此1级码已归属2级码${boxes[0]}下，不可中途删除`)
  await answer(app, '知道了')

  await chooseAction(app, '扫码删除')
  await scan(app, boxes[0])
  await expect(dialog).toContainText('会同时删除此包装下的所有包装码')
  await answer(app, '确定删除')
  await expectCount(app, '1/9')

  await chooseAction(app, '扫码替换')
  const typed = dialog.getByRole('textbox')
  await typed.fill(label(1, 98))
  await answer(app, '手动录入旧码')
  await expect(dialog).toContainText('当前任务没有此码的扫描记录')
  await expect(typed).toHaveValue(label(1, 98))
  await typed.fill(label(1, 99))
  await page.keyboard.press('Enter')
  await expect(dialog).toContainText('旧码扫描成功')
  await expect(typed).toHaveValue('')
  await scan(app, bags[0])
  await expect(row(bags[0])).toBeVisible()
  await expectCount(app, '1/9')

  await scanAtOnce(app, ...bags.slice(1, 3), boxes[0], ...bags.slice(3), boxes[1])
  await expect(tip).toContainText('请采集3级包装码')
  await row(boxes[1]).getByRole('button').click()
  await answer(app, '确定删除')
  await answer(app, '确定删除')
  await expect(tip).toHaveText('请继续采集1级包装码')
  await scanAtOnce(app, ...bags.slice(3), boxes[1], carton)
  await answer(app, '知道了')
  await chooseAction(app, '任务提交')
  await answer(app, '知道了')
  await expectPacked(app)
})

test('codes that are scanned while others are stored are neither lost nor judged too early', async ({
  app,
  page,
}) => {
  await startCollecting(app)
  await scanAtOnce(app, ...bags.slice(0, 4), boxes[0])
  await expect(page.getByRole('alertdialog')).toContainText(
    new RegExp(`您需要扫描2级码.*${bags[3]}`, 's'),
  )
  await answer(app, '知道了')
  await expectCount(app, '4/9')
  await scanAtOnce(app, ...bags.slice(3), boxes[1], carton)
  await answer(app, '知道了')
  await chooseAction(app, '任务提交')
  await answer(app, '知道了')
  await expectPacked(app)
})
