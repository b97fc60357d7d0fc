import type { Supplier } from '../src/records/supply'
import { type App, expect, test } from './harness'
import { answer, button, openOnOtherPhone } from './steps'

const field = (app: App, placeholder: string) => app.front.getByPlaceholder(placeholder)

test('a material is packed in three levels, tagged, and agreed with a supplier added on the way', async ({
  app,
  page,
}) => {
  await app.open('/pages/Supply/StorageItem')
  await button(app, '新增').click()
  await button(app, '选择').click()
  await button(app, '确认').click()
  await field(app, '输入项目名称').fill('高筋小麦粉')
  await field(app, '输入项目品牌').fill('麦香')
  await button(app, '3级').click()
  const units = field(app, '箱/袋')
  for (const [index, unit] of ['袋', '托', '柜'].entries()) await units.nth(index).fill(unit)
  await field(app, '重量').fill('25')
  await field(app, '单位(Kg)').fill('kg')
  await field(app, '数量').first().fill('40')
  await button(app, '保存').click()
  await expect(page.getByText('请输入有效规格')).toBeVisible()
  await field(app, '数量').last().fill('10')

  const add = app.front.getByRole('button', { name: '新增标签' })
  for (const [index, name] of ['蛋白质', '灰分'].entries()) {
    await add.click()
    await field(app, '标签名称').last().fill(name)
    await field(app, '标签内容')
      .last()
      .fill(`${index + 1}%`)
  }

  await field(app, '未配置').click()
  await button(app, '新增供应商').click()
  await field(app, '输入企业名称').fill('东岭第二面粉厂')
  await button(app, '提交').click()
  await app.front.getByRole('checkbox', { name: '东岭第二面粉厂' }).click()
  await button(app, '完成(1)').click()
  await button(app, '保存').click()

  const card = app.front.locator('.record-card', { hasText: '高筋小麦粉' })
  await expect(card).toContainText('3级 1柜:10托:40袋(25kg) 计量 10t')
  for (const fact of ['产地：未配置', '蛋白质：1%', '灰分：2%', '约定供应商：东岭第二面粉厂'])
    await expect(card).toContainText(fact)
})

test('a material without suppliers is saved with an empty list of them', async ({ app, page }) => {
  await app.open('/pages/Supply/StorageItem')
  await app.front.getByRole('article').filter({ hasNotText: '约定供应商' }).first().click()
  await page.getByRole('button', { name: '编辑' }).click()
  await button(app, '保存').click()
  await expect(page.getByText('编辑成功')).toBeVisible()
  expect(await app.calls('/api/storage/ModifyStorageItem')).toMatchObject([{ Suppliers: '[]' }])
})

test('a corrected package is only confirmed by the user who corrects it', async ({
  app,
  browser,
}) => {
  const colleague = await openOnOtherPhone(app, browser)
  for (const phone of [app, colleague]) {
    await phone.open('/pages/Supply/StorageItem')
    await phone.front.getByRole('article').filter({ hasText: '1托:40袋' }).first().click()
    await phone.page.getByRole('button', { name: '编辑' }).click()
    await field(phone, '数量').waitFor()
  }
  await field(colleague, '数量').fill('4')
  await field(colleague, '备注').fill('轻放')
  await button(colleague, '保存').click()
  await expect(colleague.page.getByRole('alertdialog')).toContainText('1托变为10托')
  await answer(colleague, '仍然保存')
  await expect(colleague.page.getByText('编辑成功')).toBeVisible()

  await field(app, '备注').fill('防潮')
  await button(app, '保存').click()
  await answer(app, '知道了')
  await button(app, '保存').click()
  await expect(app.page.getByText('编辑成功')).toBeVisible()
})

test('a new supplier gets an empty form, even if that of another is still loading', async ({
  app,
  page,
}) => {
  await app.open('/pages/Supply/Supplier')
  let load = () => {}
  const loading = new Promise<void>((resolve) => {
    load = resolve
  })
  const form = /CreateOrEditSupplier/
  await page.route(form, (route) => loading.then(() => route.continue()))
  const asked = page.waitForRequest(form)
  await app.front.getByRole('article').first().click()
  await page.getByRole('button', { name: '编辑' }).click()
  await asked
  await page.getByRole('button', { name: '新增', exact: true }).click()
  load()
  await expect(field(app, '输入企业名称')).toHaveValue('')
})

test('a supplier is filled from one company after the other, and keeps nothing of the first', async ({
  app,
  page,
}) => {
  await app.open('/pages/Supply/Supplier')
  await button(app, '新增').click()
  await field(app, '输入供应商联系电话').fill('13900000000')
  const fill = async (company: string) => {
    await button(app, '公共库选择').click()
    await app.front.getByRole('heading', { name: company }).click()
  }
  await fill('青禾面业有限公司')
  await expect(field(app, '输入生产许可证号')).toHaveValue('SC10000000000001')
  await fill('石桥包装材料厂')
  await expect(field(app, '输入企业名称')).toHaveValue('石桥包装材料厂')
  await expect(field(app, '输入生产许可证号')).toHaveValue('')

  const photograph = async (buffer: Buffer) => {
    await button(app, '营业执照识别').click()
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: '确定' }).click()
    await (await chooser).setFiles({ name: 'licence.png', mimeType: 'image/png', buffer })
  }
  const picture = await page.screenshot()
  await photograph(Buffer.from(picture.subarray(0, 100)))
  await expect(page.getByText('识别失败,请重新上传')).toBeVisible()
  await expect(field(app, '输入企业名称')).toHaveValue('石桥包装材料厂')
  await photograph(picture)
  await expect(field(app, '输入企业名称')).toHaveValue('北泉杂粮加工有限公司')
  await button(app, '提交').click()
  await expect(page.getByText('供应商新增成功')).toBeVisible()

  const saved = ((await app.control({ state: 'suppliers' })).state as Supplier[]).pop()
  expect(saved).toMatchObject({
    Contacter: '龚长河',
    Tel: '13900000000',
    Address: '北泉镇工业路27号',
    SCCertNo: '',
    BusinessLicenceExpireDate: '2035-03-04 00:00:00',
    BusinessLicenceImg: expect.stringContaining('/stand-in/files/'),
  })
})
