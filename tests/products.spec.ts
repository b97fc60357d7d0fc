import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import type { Product } from '../src/records/catalogue'
import { type App, expect, test } from './harness'
import { answer, button, card, choose, openEntry, otherDevice } from './steps'

const name = '有机燕麦核桃蔓越莓低温慢烤无蔗糖高膳食纤维早餐代餐即食谷物脆片家庭分享装小礼包装'

async function addPackage(app: App, level: string, unit: string, fields: Record<string, string>) {
  await expect(app.front).toHaveAttribute('data-path', '/pages/Product/ProductPackages')
  await button(app, '新增').click()
  await button(app, level).click()
  if (level !== '1级') {
    await app.front.getByPlaceholder('选择上级包装').click()
    await app.front.getByRole('radio').click()
  }
  for (const [placeholder, text] of Object.entries(fields))
    await app.front.getByPlaceholder(placeholder).fill(text)
  await app.front.getByPlaceholder('包装单位').fill(unit)
  await button(app, '保存产品规格信息').click()
  await expect(app.page.getByText('规格创建成功')).toBeVisible()
}

test('a new product is packed, collected and corrected, and its code leads to its page', async ({
  app,
  page,
}) => {
  await app.login()
  await openEntry(app, '产品及库存', '产品信息')
  await button(app, '新增').click()
  await button(app, '保存产品信息').click()
  await expect(page.getByText('产品名称未填写')).toBeVisible()
  await app.front.getByPlaceholder('输入产品名称').fill(name)
  await app.front.getByPlaceholder('输入产品保质期').fill('-3')
  await button(app, '保存产品信息').click()
  await expect(app.front.getByText('不能小于0')).toBeVisible()
  await app.front.getByPlaceholder('输入产品保质期').fill('9')
  await button(app, '保存产品信息').click()
  const card = app.front.locator('.record-card')
  await expect(card.first()).toContainText(name)

  const open = async (way: string) => {
    await card.first().click()
    await button(app, way).click()
  }
  await open('产品规格管理')
  await addPackage(app, '1级', '袋', { 小包重量: '250' })
  await addPackage(app, '2级', '盒', { 输入上级包装的数量: '10' })
  await addPackage(app, '3级', '箱', { 输入上级包装的数量: '6' })
  await expect(card.last()).toContainText('3级 1箱:6盒:10袋(250g) 计量:15kg')
  await open('编辑规格')
  await app.front.getByPlaceholder('小包重量').fill('300')
  await button(app, '保存产品规格信息').click()
  await expect(card.last()).toContainText('计量:18kg')
  await page.goBack()

  await button(app, '产品二维码').first().click()
  const download = page.waitForEvent('download')
  await button(app, '保存并分享产品二维码').click()
  const wasm = createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm')
  prepareZXingModule({ overrides: { wasmBinary: readFileSync(wasm).buffer as ArrayBuffer } })
  const [{ text }] = await readBarcodes(readFileSync(await (await download).path()))
  const consumer = await page.context().newPage()
  await consumer.goto(text)
  await expect(consumer.getByRole('heading', { name })).toBeVisible()
  await consumer.close()
  await page.goBack()
  await expect(button(app, '保存并分享产品二维码')).toBeHidden()
  await page.goBack()

  await app.front.getByText('入出采集', { exact: true }).click()
  await app.front.getByText('生产采集', { exact: true }).click()
  await button(app, '本地采集任务').click()
  await app.front.getByPlaceholder('选择入库产品').click()
  await app.front.getByRole('radio', { name }).first().click()
  await app.front.getByRole('radio', { name: '3级' }).click()
  await page.goBack()
  await app.front.getByPlaceholder('输入计划采集数量').fill('1')
  await expect(app.front.getByText('总计采集数码量：67')).toBeVisible()
})

test('a product that a colleague has deleted is not reported as saved', async ({ app, page }) => {
  const post = await otherDevice(app)
  const [{ ProductID, Name }] = (await post('/api/Product/Products', {})).ArrayData
  await app.open('/pages/Product/Products')
  await card(app, Name).click()
  await choose(app, /^编辑产品$/)
  await app.front.getByPlaceholder('输入产品备注信息').fill('仅限门店')
  await post('/api/product/DelProduct', { ProductID })
  await button(app, '保存产品信息').click()
  await expect(page.getByText('可能已被删除')).toBeVisible()
  await page.goBack()
  await answer(app, '仍然离开')
  await expect(card(app, Name)).toHaveCount(0)
})

test("the tags of a product need different names, and a product can't be saved before it was loaded", async ({
  app,
  page,
}) => {
  const form = '/pages/Product/Product_AddOrEdit?Model=Edit&ProductID=P1001'
  await app.injectFaults({
    path: '/api/Product/QuerySigleProductInfo',
    refuse: { code: -1, text: '维护中' },
  })
  await app.open(form)
  await expect(app.front.getByText('加载失败')).toBeVisible()
  await expect(button(app, '保存产品信息')).toBeHidden()
  await button(app, '重新加载').click()

  const names = app.front.getByPlaceholder('标签名称')
  const contents = app.front.getByPlaceholder('标签内容')
  await expect(names).toHaveCount(3)
  await app.front.getByRole('button', { name: '新增标签' }).click()
  await contents.last().fill('浅烘')
  await button(app, '保存产品信息').click()
  await expect(page.getByText('请填写标签名称')).toBeVisible()
  await names.last().fill('口味')
  await button(app, '保存产品信息').click()
  await expect(page.getByText('标签“口味”重复')).toBeVisible()
  await names.last().fill('烘焙程度')
  await button(app, '保存产品信息').click()
  await expect(page.getByText('产品编辑成功')).toBeVisible()
  const [product] = (await app.control({ state: 'products' })).state as Product[]
  expect(JSON.parse(product.CustomTags)).toEqual({
    执行标准: 'GB/T 20977',
    储存条件: '阴凉干燥处',
    口味: '核桃',
    烘焙程度: '浅烘',
  })
})
