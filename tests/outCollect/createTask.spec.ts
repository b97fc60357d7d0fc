import { demoCodes } from '../../server/company/goods'
import { expect, test } from '../harness'
import { answer, button, scan } from '../steps'
import { addProduct, openTasks } from './steps'

test('a task is made for a customer and edited; a product put back keeps its codes', {
  tag: '@twice',
}, async ({ app, page }) => {
  const goods = (name: string) => app.front.getByRole('button', { name })
  await openTasks(app)
  await button(app, '本地任务').click()
  await button(app, '创建精确采集').click()
  await expect(page.getByText('请选择客户信息')).toBeVisible()
  await app.front.getByRole('radio', { name: '江夏区王秀英食品商行' }).click()
  await expect(app.front.getByPlaceholder('联系地址')).toHaveValue(/^湖北省武汉市江夏区/)

  await app.front.getByText('添加产品').click()
  await addProduct(app, ['核桃桃酥', '1级', '5'])
  await answer(app, '继续添加')
  await addProduct(app, ['核桃桃酥', '2级', '0'])
  await expect(page.getByText('请录入有效的出库数量')).toBeVisible()
  await app.front.getByPlaceholder('填入数量').fill('2.7')
  await button(app, '确定').click()
  await answer(app, '继续添加')
  await addProduct(app, ['红枣糕', '2级', '1'])
  await answer(app, '添加完成,核对清单')
  await button(app, '创建精确采集').click()

  await button(app, '精确采集').click()
  await app.front.getByRole('button', { name: '红枣糕' }).click()
  await scan(app, demoCodes.otherProduct)
  await answer(app, '知道了')
  await app.front.getByRole('button', { name: '1盒:3袋' }).click()
  await scan(app, demoCodes.boxes[0])
  await expect(app.front.getByText('1/2 盒')).toBeVisible()
  await page.goBack()

  await button(app, '编辑').click()
  await goods('红枣糕').click()
  await page.getByRole('button', { name: '删除' }).click()
  await answer(app, '确定')
  await app.front.getByText('添加产品').click()
  await addProduct(app, ['红枣糕', '2级', '3'])
  await answer(app, '添加完成,核对清单')
  await goods('2盒').click()
  await page.getByRole('button', { name: '修改数量' }).click()
  await app.front.getByPlaceholder('填入数量').fill('1')
  await button(app, '确定').click()
  await button(app, '创建精确采集').click()
  const task = app.front.getByRole('article')
  await expect(task).toContainText('1/3 盒')
  await expect(task).toContainText('1/1 盒')
  await expect(task).toContainText('0/5 袋')

  await button(app, '继续采集').click()
  await app.front.getByRole('button', { name: '1袋(500g)' }).click()
  await scan(app, demoCodes.otherProduct)
  await expect(page.getByText('非当前任务产品码')).toBeVisible()
  await page.goBack()

  await button(app, '编辑').click()
  await button(app, '创建批次采集').click()
  await expect(page.getByText('已扫描的数码不用于批次采集')).toBeVisible()
  await app.screenshot('byBatchesNow')
  await answer(app, '改为批次采集')
  await expect(task).toContainText('0/3 盒')
})
