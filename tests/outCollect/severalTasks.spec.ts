import { openingCode } from '../../server/company/goods'
import { expect, test } from '../harness'
import { answer, button, chooseAction, scan } from '../steps'
import { customer, expectCount, otherCustomer, startSeveral } from './steps'

const CHECK = '/api/Collect/CheckProductSaleOutCollectTaskInfo'

const box = (number: number) => openingCode(0, Math.floor(number / 2), 2, number % 2)
const bag = (number: number) => openingCode(3, 0, 1, number)

test('three tasks are scanned at once, corrected, and submitted each with its own codes', async ({
  app,
  page,
}) => {
  const goods = (name: string) => app.front.getByRole('button', { name })
  const selected = app.front.locator('.customer[aria-pressed="true"]')
  const row = (code: string) => app.front.getByRole('listitem').filter({ hasText: code })
  await startSeveral(app)

  await app.doubleTap(goods('核桃桃酥'))
  await expectCount(app, '0/4 盒')
  await scan(app, box(0), box(1))
  await expect(selected).toContainText(otherCustomer)
  await scan(app, box(0))
  await expect(page.getByText('该码已在当前任务中扫描过')).toBeVisible()
  await expectCount(app, '2/4 盒')

  await app.screenshot('severalTasks')
  await chooseAction(app, '扫描替换数码')
  await answer(app, '开始扫描替换')
  await scan(app, box(1), box(2))
  await expect(row(box(2))).toBeVisible()
  await selected.click()
  await scan(app, box(3), box(4))
  await expect(page.getByRole('alertdialog')).toContainText('接下来采集 禾溪谷 绿豆饼')
  await answer(app, '知道了')
  // It is open already, which a tap doesn't change.
  await goods('绿豆饼').click()
  await scan(app, bag(0))
  await goods('核桃桃酥').click()
  await row(box(0)).getByRole('button', { name: '删除此码' }).click()
  await answer(app, '确定删除')
  await expect(selected).toContainText(customer)
  await scan(app, bag(1))
  await expect(page.getByText('非当前任务产品码')).toBeVisible()
  await scan(app, box(5))
  await answer(app, '知道了')
  await scan(app, bag(1))
  await answer(app, '返回任务列表')

  const tasks = app.front.getByRole('article')
  await expect(tasks).toHaveCount(3)
  for (const left of [2, 1, 0]) {
    await button(app, '提交').first().click()
    await button(app, '核对无误,确认提交').click()
    await answer(app, '知道了')
    await expect(tasks).toHaveCount(left)
  }
  const sent = (await app.calls(CHECK)).map(({ Saler, Products }) => [
    Saler.slice(0, 3),
    ...Products.flatMap(({ Codes }) => Codes.map(({ Code }) => Code)),
  ])
  expect(sent).toEqual([
    [customer.slice(0, 3), box(2), box(5)],
    [otherCustomer, box(3)],
    [otherCustomer, box(4), bag(0), bag(1)],
  ])
})
