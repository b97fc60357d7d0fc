import { expect, test } from '../harness'

test('a task is made from one choice after the other, and edited', { tag: '@twice' }, async ({
  app,
  page,
}) => {
  await app.login()
  await page.getByRole('button', { name: '应用' }).click()
  await app.front.getByText('生产采集', { exact: true }).click()
  await app.front.getByRole('button', { name: '本地采集任务' }).click()
  const choose = (row: string) => app.front.getByRole('radio', { name: row }).click()

  await app.front.getByRole('button', { name: '确认创建' }).click()
  await expect(page.getByText('请选择产品', { exact: true })).toBeVisible()
  await app.front.getByPlaceholder('关键字查询').fill('红枣糕')
  await app.front.getByRole('button', { name: '搜索' }).click()
  await choose('【晨麦】 红枣糕')
  await choose('3级 1箱:10盒:5袋')
  await choose('烘焙车间')
  await choose('桃酥一线')
  await choose('成品常温库')
  const product = app.front.getByPlaceholder('选择入库产品')
  await expect(product).toHaveValue('[晨麦]红枣糕')
  await product.click()
  await expect(app.front.getByRole('radio', { checked: true })).toHaveText('【晨麦】 红枣糕')
  await page.goBack()
  await app.front.getByPlaceholder('输入计划采集数量').fill('20')
  await expect(app.front.getByText('总计采集数码量：1220')).toBeVisible()
  await app.front.getByRole('button', { name: '确认创建' }).click()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Collect/InCollect')
  await expect(app.front.getByText('0/1220码')).toBeVisible()

  await app.front.getByRole('button', { name: '编辑' }).click()
  await app.front.getByPlaceholder('选择扫描二维码的类型').click()
  await choose('套标签码')
  await app.front.getByRole('button', { name: '确认编辑' }).click()
  await expect(app.front.getByText('0/20码')).toBeVisible()
})

test('warehouses of the same name are shown with their organisation', async ({ app }) => {
  await app.open('/pages/Collect/CreateInCollectTask', 'jituan')
  await app.front.getByPlaceholder('选择产品入库库房').click()
  await expect(app.front.getByRole('radio', { name: /^成品库/ })).toContainText([/清河/, /南湖/])
})
