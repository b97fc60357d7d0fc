import { type App, expect, test } from './harness'
import { button } from './steps'

const field = (app: App, placeholder: string) => app.front.getByPlaceholder(placeholder)

async function fill(app: App, fields: Record<string, string>) {
  for (const [placeholder, text] of Object.entries(fields)) await field(app, placeholder).fill(text)
}

async function act(app: App, record: string, way: string) {
  await app.front.locator('.record-card', { hasText: record }).click()
  await button(app, way).click()
}

async function remove(app: App, record: string) {
  await act(app, record, '删除')
  await app.page.getByRole('button', { name: '确定' }).click()
  await expect(app.front.locator('.record-card', { hasText: record })).toBeHidden()
}

const save = (app: App) => app.front.getByRole('button', { name: '保存' }).click()

test("a certificate needs all its fields, and can't end before it starts", async ({
  app,
  page,
}) => {
  await app.open('/pages/Product/StoreCertificate')
  await button(app, '新增').click()
  await fill(app, { 输入登记证号: 'PD00000999', 输入登记名称: '印楝素', 输入证号持有人: '禾溪谷' })
  await field(app, '证号不足6位,需从中国农药信息网查询').fill('000999')
  await save(app)
  await expect(page.getByText('请选择农药剂型')).toBeVisible()
  await field(app, '关键字查询').last().fill('se-')
  await app.front.getByRole('radio', { name: 'SE-喷射剂' }).click()
  await field(app, '输入总含量').fill('0.3%')
  await save(app)
  await app.front.getByRole('radio', { name: 'WP-卫生用药正式登记' }).click()
  await save(app)
  await app.front.getByRole('radio', { name: '低毒' }).click()
  await save(app)
  await button(app, '确认').click()
  await save(app)
  await button(app, '2020').dispatchEvent('click')
  await button(app, '确认').click()
  await save(app)
  await expect(page.getByText('有效截止日不能早于有效起始日')).toBeVisible()
  await button(app, '2099').dispatchEvent('click')
  await button(app, '确认').click()
  await save(app)
  const card = app.front.locator('.record-card', { hasText: '【PD00000999】印楝素' })
  await expect(card).toContainText('农药剂型：SE-喷射剂')
  await expect(card).toContainText('登记类别：WP')
  await remove(app, '印楝素')
})

test('a specification code is changed and deleted; a refused one stays as typed', async ({
  app,
  page,
}) => {
  await app.open('/pages/Product/StandardCode')
  await button(app, '新增').click()
  await fill(app, { '输入规格码(三位)': '1000', 输入规格描述: '5升桶装' })
  await save(app)
  await expect(page.getByText('输入规格码无效')).toBeVisible()
  await field(app, '输入规格码(三位)').fill('101')
  await save(app)
  await expect(page.getByText('规格码已存在')).toBeVisible()
  await expect(field(app, '输入规格描述')).toHaveValue('5升桶装')
  await field(app, '输入规格码(三位)').fill('301')
  await save(app)
  await act(app, '301', '编辑')
  await expect(field(app, '备注信息')).toBeDisabled()
  await field(app, '输入规格描述').fill('10升桶装')
  await save(app)
  await expect(app.front.locator('.record-card', { hasText: '301' })).toContainText('10升桶装')
  await remove(app, '301')
})

test('an entrusted producer is registered, changed and deleted', async ({ app, page }) => {
  await app.open('/pages/Product/DelegationCompanys')
  await button(app, '新增').click()
  await fill(app, { 输入企业名称: '东岭植保厂', 输入生产许可证号: '农药生许(00)0009' })
  await save(app)
  await expect(page.getByText('选择许可证号过期时间')).toBeVisible()
  await button(app, '确认').click()
  await save(app)
  await act(app, '东岭植保厂', '编辑')
  await field(app, '输入企业名称').fill('东岭第一植保厂')
  await save(app)
  await remove(app, '东岭第一植保厂')
})
