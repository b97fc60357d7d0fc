import { readFile } from 'node:fs/promises'
import { type App, expect, test } from '../harness'
import { addProduct, expectCount } from '../outCollect/steps'
import { answer, button, chooseInNotice, openEntry, returnAt, scan } from '../steps'
import { chooseOnPage } from './steps'

const batch = ({ front }: App) => front.getByRole('article').first()

const chooseAction = async (app: App, name: string) => {
  await batch(app).click()
  await app.page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
}

/** Opens a page and reloads it, as its address may differ from the last one only by the hash. */
async function open(app: App, address: string) {
  await app.open(address)
  await app.page.reload()
}

/** Orders codes for three cartons of two boxes of three bags each, and waits until they are created. */
async function orderCartons(app: App) {
  await open(app, '/pages/TraceCode/Batchs')
  await button(app, '新增').click()
  await app.front.getByRole('radio', { name: '预先关联码' }).click()
  await chooseOnPage(app, '请选择产品', '禾溪谷  核桃桃酥')
  await app.front.getByRole('radio', { name: '3级' }).click()
  await app.front.getByPlaceholder('输入选定规格的数量').fill('3')
  await button(app, '提交创建请求').click()
  await expect(batch(app)).toContainText('创建数量：27')
  await expect(batch(app)).toContainText('导出完成')
  await expect(batch(app)).not.toContainText('请稍后')
}

/** Fills in where the goods of the batch are produced and stored. */
async function planCartons(app: App) {
  await chooseAction(app, '创建任务')
  await expect(app.front.getByText('共(9kg)')).toBeVisible()
  await chooseOnPage(app, '选择产品入库库房', '成品常温库')
  await chooseOnPage(app, '选择投产车间', '车间')
  await app.front.getByRole('radio').first().click()
}

const submitPlan = async (app: App) => {
  await button(app, '完成添加').click()
  await answer(app, '确认创建')
}

/** Collects one carton for a customer and has it checked. */
async function sell(app: App, carton: string) {
  await openEntry(app, '销售采集')
  await button(app, '本地任务').click()
  await chooseOnPage(app, '选择销售客户', '江夏区王秀英食品商行')
  await app.front.getByText('添加产品').click()
  await addProduct(app, ['核桃桃酥', '3级', '1'])
  await answer(app, '添加完成,核对清单')
  await button(app, '创建精确采集').click()
  await button(app, '精确采集').click()
  await expectCount(app, '0/1 箱')
  await scan(app, carton)
  await answer(app, '知道了')
  await button(app, '任务提交').click()
}

test('codes are ordered, printed, taken over by a plan, shipped and disabled', {
  tag: '@twice',
}, async ({ app, page }) => {
  await orderCartons(app)
  await chooseAction(app, '下载文档')
  await expect(page.getByText('正在后台创建下载文件')).toBeVisible()
  const downloaded = page.waitForEvent('download')
  await chooseAction(app, '下载文档')
  const file = await downloaded
  expect(file.suggestedFilename()).toMatch(/^codes-\d+-3\.csv$/)
  const [, ...lines] = (await readFile(await file.path(), 'utf8')).trim().split('\r\n')
  const codes = lines.map((line) => line.split(','))
  const cartons = codes.flatMap(([level, code]) => (level === '3' ? code : []))
  const [, bag, , address] = codes.find(([level]) => level === '1') ?? []
  expect([codes.length, cartons.length]).toEqual([27, 3])
  await expect(batch(app)).toContainText('已下载')
  await page.request.get(address)

  await planCartons(app)
  const output = app.front.getByPlaceholder('输入计划产出数量')
  await output.fill('2.5')
  await button(app, '完成添加').click()
  await expect(app.front.getByText('计划产出须为整箱')).toBeVisible()
  await output.fill('4')
  await submitPlan(app)
  await expect(page.getByText('码包中只有3箱')).toBeVisible()
  await expect(output).toHaveValue('4')
  await expect(app.front.getByPlaceholder('选择产品入库库房')).toHaveValue('成品常温库')
  await output.fill('3')
  await submitPlan(app)

  await batch(app).getByRole('button', { name: '1条' }).click()
  await expect(app.front).toHaveAttribute('data-path', '/pages/TraceCode/TraceCodeDetail')
  await expect(app.front.getByRole('article')).toContainText('已生产采集')
  await button(app, '1 次').click()
  await expect(app.front.getByRole('dialog')).toContainText('西安市')

  await app.login()
  await sell(app, cartons[0])
  await page.getByRole('button', { name: '核对无误,确认提交' }).click()
  await answer(app, '知道了')
  await open(app, `/pages/Collect/CodeCheck?Code=${bag}`)
  await expect(app.front.getByRole('article')).toContainText('已销售')
  await app.front.getByRole('button', { name: '销售追溯' }).click()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Collect/ScanCodeSaleInfo')
  await expect(app.front.getByRole('article')).toContainText('江夏区王秀英食品商行')
  await button(app, '返回').click()
  await app.front.getByRole('button', { name: '同批销售清单' }).click()
  await expect(app.front.getByRole('article')).toContainText('1 箱')

  await open(app, '/pages/TraceCode/Batchs')
  await chooseAction(app, '禁用')
  await answer(app, '确定')
  await expect(batch(app)).toContainText('[禁用] 已下载')
  await page.goto('/')
  await sell(app, cartons[1])
  await expect(page.getByRole('alertdialog')).toContainText('所在的码包已禁用')
})

test('a plan whose answer was lost is not created twice', async ({ app, page }) => {
  const CREATE = '/api/produce/CreateProducePlanFromCodeBatch'
  await orderCartons(app)
  await planCartons(app)
  await app.injectFaults({ path: CREATE, loseReply: true })
  await submitPlan(app)
  await chooseInNotice(app, '去核对')
  await expect(app.front.getByRole('article').first()).toContainText('已生产采集')
  await app.screenshot('plannedCodes')
  await page.goBack()
  await chooseInNotice(app, '已生效')
  await expect(app.front).toHaveAttribute('data-path', '/pages/TraceCode/Batchs')
  await chooseAction(app, '创建任务')
  await answer(app, '确定')
  expect(await app.calls(CREATE)).toHaveLength(1)
})

test('a plan that was begun before midnight is of that day, with its batch number', async ({
  app,
}) => {
  await orderCartons(app)
  await planCartons(app)
  const time = app.front.getByLabel('生产时间')
  const shown = await time.inputValue()
  await returnAt(app, '2027-03-02T00:10')
  await expect(time).toHaveValue(shown)
  await submitPlan(app)
  await expect(app.front).toHaveAttribute('data-path', '/pages/TraceCode/Batchs')
  const [{ Plan }] = await app.calls('/api/produce/CreateProducePlanFromCodeBatch')
  expect(Plan.CreateTime.slice(0, 16)).toBe(shown)
  expect(Plan.BatchNo).toBe(shown.slice(0, 10).replaceAll('-', ''))
})
