import { buttonWith } from './company/steps'
import { type App, expect, test } from './harness'
import { answer, card, choose } from './steps'

async function addStep(app: App, name: string, number: string) {
  await buttonWith(app, '新增步骤').click()
  await app.front.getByPlaceholder('输入工艺步骤名称').fill(name)
  await app.front.getByPlaceholder('输入工艺步骤编号').fill(number)
  await buttonWith(app, '保存步骤配置').click()
  await expect(app.front.getByRole('heading', { name })).toBeVisible()
}

async function addItem(app: App, kind: string, name: string, field: string, amount: string) {
  await buttonWith(app, kind).click()
  await app.front.getByRole('radio', { name }).click()
  if (kind === '生产产品') await choose(app, '1级')
  await app.front.getByPlaceholder(field).fill(amount)
  await buttonWith(app, '保存步骤项目').click()
  await expect(buttonWith(app, '保存步骤项目')).toBeHidden()
}

test('a recipe gets its steps, their materials, and its bill of materials @twice', async ({
  app,
  page,
}) => {
  const { front } = app
  await app.open('/pages/Product/Workmanship')
  await buttonWith(app, '新增').click()
  await buttonWith(app, '新增步骤').click()
  await expect(page.getByText('请先保存工艺基本信息')).toBeVisible()
  await front.getByPlaceholder('输入工艺名称').fill('黑豆桃酥工艺')
  await buttonWith(app, '保存工艺基本信息').click()
  await expect(front.getByLabel('基准重量')).toHaveValue('1')

  await addStep(app, '装盒', '10')
  await addStep(app, '烘烤', '2')
  await addStep(app, '和面', '1')
  await expect(front.locator('h3')).toHaveText(['和面', '烘烤', '装盒'])

  await buttonWith(app, '新增项目').first().click()
  await addItem(app, '库存原料', '低筋小麦粉', '输入使用数量', '2')
  await addItem(app, '其它', '一级饮用水', '输入使用数量', '5')
  await addItem(app, '生产产品', '黑豆豆浆', '输入使用计量', '10')
  await buttonWith(app, '关闭').click()
  await expect(front.getByText('2袋(50kg)')).toBeVisible()
  await expect(front.getByText('5升(5L)')).toBeVisible()

  await buttonWith(app, '同步工艺物料').click()
  await answer(app, '确定')
  const lines = front.getByRole('article')
  await expect(lines).toHaveCount(3)
  await expect(front.getByText('按照产出【1Kg】')).toBeVisible()
  await card(app, '低筋小麦粉').click()
  await choose(app, '编辑')
  await front.getByRole('textbox', { name: '输入使用计量' }).fill('10')
  await buttonWith(app, '保存工艺物料').click()
  await expect(lines.first()).toContainText('0.4袋(10kg)')

  await page.goBack()
  await card(app, '黑豆桃酥工艺').click()
  await choose(app, '复制工艺')
  await page.getByRole('button', { name: '确认新建' }).click()
  await card(app, '黑豆桃酥工艺_Copy').click()
  await choose(app, '浏览工艺步骤')
  await expect(app.front.locator('h3')).toContainText(['和面', '烘烤', '装盒'])
})
