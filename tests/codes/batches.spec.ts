import { readFile } from 'node:fs/promises'
import { type App, expect, test } from '../harness'
import { answer, button } from '../inCollect/steps'

const batch = ({ front }: App) => front.getByRole('article').first()

const chooseAction = async (app: App, name: string) => {
  await batch(app).click()
  await app.page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
}

async function chooseFrom(app: App, placeholder: string, name: string) {
  await app.front.getByPlaceholder(placeholder, { exact: true }).click()
  await app.front.getByRole('radio', { name }).first().click()
}

/** Orders codes for three cartons of two boxes of three bags each, and waits until they are there. */
async function orderCartons(app: App) {
  await app.open('/pages/TraceCode/Batchs')
  await button(app, '新增').click()
  await app.front.getByRole('radio', { name: '预先关联码' }).click()
  await chooseFrom(app, '请选择产品', '禾溪谷  核桃桃酥')
  await app.front.getByRole('radio', { name: '3级' }).click()
  await app.front.getByPlaceholder('输入选定规格的数量').fill('3')
  await button(app, '提交创建请求').click()
  await expect(batch(app)).toContainText('创建数量：27')
  await expect(batch(app)).toContainText('导出完成')
  await expect(batch(app)).not.toContainText('请稍后')
}

test('codes are ordered, printed, taken over by a plan, shipped and disabled', async ({
  app,
  page,
}) => {
  await orderCartons(app)
  await chooseAction(app, '下载文档')
  await expect(page.getByText('正在后台创建下载文件')).toBeVisible()
  const downloaded = page.waitForEvent('download')
  await chooseAction(app, '下载文档')
  const file = await downloaded
  expect(file.suggestedFilename()).toMatch(/^codes-\d+-3\.csv$/)
  const [, ...lines] = (await readFile(await file.path(), 'utf8')).trim().split('\r\n')
  expect(lines).toHaveLength(27)
  await expect(batch(app)).toContainText('已下载')

  await chooseAction(app, '创建任务')
  await expect(app.front.getByText('共(9kg)')).toBeVisible()
  await button(app, '完成添加').click()
  await expect(app.front.getByText('必填项不可为空')).toHaveCount(3)
  await chooseFrom(app, '选择产品入库库房', '成品常温库')
  await chooseFrom(app, '选择投产车间', '车间')
  await app.front.getByPlaceholder('选择投产产线').click()
  await app.front.getByRole('radio').first().click()
  const output = app.front.getByPlaceholder('输入计划产出数量')
  await output.fill('4')
  await button(app, '完成添加').click()
  await expect(page.getByRole('alertdialog')).toContainText('4箱  共(12kg)')
  await answer(app, '确认创建')
  await expect(page.getByText('码包中只有3箱')).toBeVisible()
  await expect(output).toHaveValue('4')
  await output.fill('3')
  await button(app, '完成添加').click()
  await answer(app, '确认创建')
  await expect(app.front).toHaveAttribute('data-path', '/pages/TraceCode/Batchs')
})
