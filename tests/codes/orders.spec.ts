import { type App, expect, test } from '../harness'
import { startCollecting } from '../inCollect/steps'
import { answer, button, chooseAction, scan } from '../steps'
import { chooseOnPage } from './steps'

const submitOrder = async (app: App, name: string) => {
  await button(app, name).click()
  await expect(app.page.getByText('创建请求已提交')).toBeVisible()
}

test('one scan collects a carton of set labels with all that is in it', async ({ app, page }) => {
  await app.open('/pages/TraceCode/CreateTraceCode')
  await app.front.getByRole('radio', { name: '通用套标码' }).click()
  await app.front.getByPlaceholder('列如 1:4:5').fill('1:2:3')
  await app.front.getByPlaceholder('输入最大级别的数量').fill('1')
  await submitOrder(app, '提交创建请求')
  const codes = await (await page.request.get('/stand-in/codes')).text()
  const [, carton] = /3级码 <code>(\w+)/.exec(codes) ?? []

  await startCollecting(app, '套标签码')
  await scan(app, carton)
  await answer(app, '知道了')
  await chooseAction(app, '任务提交')
  await expect(page.getByRole('alertdialog')).toContainText('入库采集任务提交成功!')

  await app.open(`/pages/Collect/CodeCheck?Code=${carton}`)
  const inside = app.front.locator('section', { hasText: '子码列表' }).getByRole('button')
  await expect(inside).toHaveCount(2)
  await inside.first().click()
  await expect(inside).toHaveCount(3)
})

test('pesticide codes name no standard of another product, and no company that is hidden', async ({
  app,
  page,
}) => {
  const ORDER = '/api/TraceCode/CreateTraceCodeBatchFromPesticide'
  await app.open('/pages/TraceCode/CreatePesticideTraceCode')
  await chooseOnPage(app, '请选择产品', '禾溪谷  核桃桃酥')
  await app.front.getByRole('radio', { name: '3级' }).click()
  await app.front.getByRole('radio', { name: '核桃桃酥企业标准' }).click()
  await app.front.getByPlaceholder('输入选择规格的数量').fill('0012')
  const name = app.front.getByPlaceholder('输入本批次创建的名称')
  await expect(name).toHaveValue(/^\d{8}_禾溪谷__核桃桃酥3级_.*_12$/)
  await app.front.getByRole('radio', { name: '委托加工' }).click()
  await chooseOnPage(app, '选择被委托单位', '清河生物制剂有限公司')
  await app.front.getByRole('radio', { name: '持有人生产' }).click()

  await chooseOnPage(app, '请选择产品', '禾溪谷  红枣糕')
  await app.front.getByRole('radio', { name: '3级' }).click()
  await page.goBack()
  await expect(name).toHaveValue(/红枣糕/)
  await submitOrder(app, '开始创建')
  const [order] = await app.calls(ORDER)
  expect(order).toMatchObject({ Type: 5, ProductNum: 1002, CodeCount: 12 })
  expect(Object.keys(order)).not.toContain('CarriedStandardNo')
  expect(Object.keys(order)).not.toContain('DelegationComplany')
})
