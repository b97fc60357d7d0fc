import type { StockLine } from '../server/stock'
import { type App, expect, test } from './harness'
import { bags, boxes, carton, label, startCollecting } from './inCollect/steps'
import {
  answer,
  button,
  chooseAction,
  chooseInNotice,
  openOnOtherPhone,
  otherDevice,
  outwaitServers,
  scan,
  unansweredNotice,
} from './steps'

const card = ({ front }: App, name: string) =>
  front.getByRole('article').filter({ has: front.page().getByRole('heading', { name }) })
const way = ({ page }: App, name: string) =>
  page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
const step = ({ front }: App, name: string) => front.getByRole('listitem').filter({ hasText: name })
const choice = (app: App, name: string) => app.front.getByRole('radio', { name }).first().click()

/** Types a number into the dialog that asks for it. */
async function type({ page }: App, count: string) {
  const dialog = page.getByRole('alertdialog')
  await dialog.getByRole('textbox').fill(count)
  await dialog.getByRole('button', { name: '确定' }).click()
}

/** Creates a plan for 20 cartons of 3 kg, which becomes the first of the list. */
async function makePlan(app: App) {
  await app.open('/pages/Produce/Plans')
  await button(app, '新增').click()
  await app.front.getByLabel('生产产品').click()
  await choice(app, '【禾溪谷】 核桃桃酥')
  await choice(app, '3级 1箱')
  await choice(app, '烘焙车间')
  await choice(app, '桃酥一线')
  const weight = app.front.getByPlaceholder('生产计量')
  await weight.fill('10000')
  await expect(app.front.getByPlaceholder('生产数量')).toHaveValue('3.33')
  await expect(weight).toHaveValue('10000')
  await weight.fill('60000')
  await button(app, '确认创建').click()
  await expect(app.front.getByRole('article').first()).toContainText('20箱(60kg)')
}

async function flour(app: App) {
  const { state } = await app.control({ state: 'stock' })
  return (state as StockLine[])
    .filter(({ ItemID, SurplusCount }) => ItemID === 'M2001' && SurplusCount > 0)
    .map(({ SurplusCount }) => SurplusCount)
}

test('staff who may not read the settings can create plans', async ({ app }) => {
  const refuse = { code: -1, text: '暂无权限' }
  await app.injectFaults({ path: '/api/store/StoreSettingByKey', calls: 99, refuse })
  await makePlan(app)
})

test('a plan takes its flour by hand, and ends as goods in stock', { tag: '@twice' }, async ({
  app,
  page,
}) => {
  await makePlan(app)
  const before = await flour(app)
  await app.front.getByRole('article').first().click()
  await way(app, '生产领料')
  const picked = (name: string) => card(app, name).getByLabel('实际领料')
  await picked('低筋小麦粉').waitFor()
  for (const count of await app.front.getByLabel('实际领料').all()) await count.fill('0')
  await button(app, '提交领料请求').click()
  await answer(app, '取消')
  // This plan only takes flour and cartons.
  await picked('低筋小麦粉').fill('2.4')
  await picked('五层瓦楞纸箱').fill('20')
  await button(app, '提交领料请求').click()
  await answer(app, '手动从采购项目列表')
  const share = async (name: string, ...counts: string[]) => {
    await card(app, name).getByRole('button', { name: '配置出库' }).click()
    const fields = app.front.getByPlaceholder('输入数量')
    for (const [index, count] of counts.entries()) await fields.nth(index + 1).fill(count)
    await button(app, '提交配置结果').click()
  }
  await share('低筋小麦粉', '1.1', '1.3')
  await button(app, '提交领料请求').click()
  await expect(page.getByText('请配置【五层瓦楞纸箱】出库批次')).toBeVisible()
  await share('五层瓦楞纸箱', '20')
  await button(app, '提交领料请求').click()
  await expect(app.front.getByRole('article').first()).toContainText('已领料')

  await app.front.getByRole('article').first().click()
  await way(app, '投料生产')
  await step(app, '包装').click()
  await expect(page.getByText('请先完成上一步【生产】操作！')).toBeVisible()
  await answer(app, '确')
  // A tap beside the steps opens the current one.
  await app.front.getByRole('article').getByRole('heading').click()
  await expect(button(app, '记录烘烤')).toHaveCount(0)
  await button(app, '记录配料').click()
  await card(app, '低筋小麦粉').getByRole('button').click()
  await type(app, '0.7')
  await button(app, '批量记录').click()
  await type(app, '4')
  await expect(page.getByText('【低筋小麦粉】投料数量超过领料余量')).toBeVisible()
  await button(app, '批量记录').click()
  await expect(page.getByRole('alertdialog').getByRole('textbox')).toHaveValue('4')
  await type(app, '3')
  await expect(app.front.getByText('第3次投料')).toBeVisible()
  // Sugar that wasn't picked was at the production line already.
  await expect(card(app, '白砂糖')).toHaveText(Array(3).fill(/白砂糖\s*0.04袋/))

  await button(app, '记录温湿度监测').click()
  await app.front.getByPlaceholder('输入监测位置').fill('和面间')
  await app.front.getByPlaceholder('输入监测温度').fill('0')
  await app.front.getByPlaceholder('输入监测湿度').fill('55')
  await app.front.getByRole('button', { name: '提交温湿度' }).click()
  await expect(card(app, '和面间')).toContainText('0°C')
  await button(app, '生产操作完成').click()
  await answer(app, '确')

  await step(app, '包装').click()
  await expect(card(app, '五层瓦楞纸箱')).toContainText('20只')
  // The step counts as done, even if the steps can't be read again right after it.
  await app.injectFaults({ path: '/api/produce/QueryProducePlanActions', loseRequest: true })
  await button(app, '包装耗材确认完成').click()
  await answer(app, '确')

  await step(app, '质检').click()
  await app.front.getByPlaceholder('输入报告编号').first().fill('ZJ-20')
  const picture = { name: '1.png', mimeType: 'image/png', buffer: Buffer.from('report') }
  await app.front.locator('input[type=file]').first().setInputFiles(picture)
  // An external report without a number isn't saved.
  await app.front.getByPlaceholder('输入检测机构名称').fill('东湖检测中心')
  await button(app, '质检完成').click()
  await answer(app, '确')

  await step(app, '核验入库').click()
  await app.front.getByPlaceholder('生产数量').fill('19')
  // The button leads to the missing warehouse, whose field is far above.
  await button(app, '生产核验完成').click()
  await choice(app, '成品常温库')
  await app.front.getByPlaceholder('输入数量').fill('1')
  await app.front.getByPlaceholder('输入存放期限').fill('6')
  await app.front.getByLabel('留样库房').click()
  await choice(app, '留样室')
  const left = card(app, '低筋小麦粉')
  await button(app, '生产核验完成').click()
  await answer(app, '手动从采购项目列表')
  await left.getByRole('button', { name: '归还配置' }).click()
  const returned = app.front.getByPlaceholder('输入数量').nth(1)
  await returned.fill('0.3')
  await button(app, '提交配置结果').click()
  await left.getByRole('button', { name: '结余:0.3袋' }).click()
  await type(app, '0.2')
  await left.getByRole('button', { name: '归还配置' }).click()
  await expect(returned).toHaveValue('0.3')
  await returned.fill('0.2')
  await button(app, '提交配置结果').click()
  await button(app, '生产核验完成').click()
  await expect(step(app, '核验入库')).toContainText('沈清和')

  const taken = [0, 1.1, 1.1, 0]
  expect(await flour(app)).toEqual(before.map((count, index) => count - taken[index]))
  await page.goBack()
  await expect(app.front.getByRole('article').first()).toContainText('实际产出：19箱(57kg)')
})

test('a feeding whose answer was lost is in the history, and a late one is refused', async ({
  app,
  browser,
  page,
}) => {
  const feed = async (phone: App) => {
    await phone.open('/pages/Produce/Plans')
    await phone.front.getByPlaceholder('关键字查询').fill('红枣糕')
    await button(phone, '搜索').click()
    await phone.front
      .getByRole('article')
      .filter({ hasText: /红枣糕.*(已领料|生产中)/ })
      .first()
      .click()
    await phone.page
      .getByRole('dialog')
      .getByRole('button', { name: /投料生产|查看详情/ })
      .click()
    await step(phone, '生产').click()
    await button(phone, '记录打发').click()
  }
  await feed(app)
  await app.injectFaults({ path: '/api/produce/SaveProducePlanFormulas', loseReply: true })
  await button(app, '记录当前单次投料步骤').click()
  await chooseInNotice(app, '去核对')
  await expect(app.front.getByText('第1次投料')).toBeVisible()
  await page.goBack()
  await chooseInNotice(app, '已生效')

  await button(app, '记录打发').click()
  const other = await openOnOtherPhone(app, browser)
  await feed(other)
  await button(other, '全投').click()
  await answer(other, '确')
  await expect(other.front.getByText('第2次投料')).toBeVisible()
  await button(app, '记录当前单次投料步骤').click()
  await expect(page.getByText(/投料数量超过领料余量/)).toBeVisible()
  await expect(card(app, '去核红枣').last()).toContainText('领料余量：0')
})

test('users who end production are told which materials were never used', async ({ app, page }) => {
  await app.open('/pages/Produce/PlanInfo')
  const plan = app.front.getByRole('article').filter({ hasText: '红枣糕' })
  await plan.getByRole('listitem').filter({ hasText: '生产' }).click()
  await button(app, '生产操作完成').click()
  await expect(page.getByRole('alertdialog')).toContainText('退回库存：去核红枣、鲜鸡蛋')
  await answer(app, '取消')
  await button(app, '记录打发').click()
  const single = await card(app, '去核红枣').getByRole('button').innerText()
  await app.injectFaults({ path: '/api/produce/SaveProducePlanFormulas', loseRequest: true })
  await button(app, '全投').click()
  await answer(app, '确')
  await expect(unansweredNotice(app)).toBeVisible()
  await outwaitServers(app)
  await chooseInNotice(app, '未生效')
  await expect(card(app, '去核红枣').getByRole('button')).toHaveText(single)
  await button(app, '全投').click()
  await answer(app, '确')
  await expect(app.front.getByText('第1次投料')).toBeVisible()
  await button(app, '生产操作完成').click()
  await expect(page.getByRole('alertdialog')).not.toContainText('退回库存')
})

test('after a refused picking, users see the remaining stock', async ({ app, page }) => {
  await makePlan(app)
  await app.front.getByRole('article').first().click()
  await way(app, '生产领料')
  const sugar = card(app, '白砂糖')
  await expect(sugar).toContainText('库存可用')

  const post = await otherDevice(app)
  const { ArrayData } = await post('/api/produce/QueryProducePlans', { PlanStatus: '0' })
  const [{ ProducePlanID }, other] = ArrayData
  const lines = await post('/api/produce/CheckPicking', { ProducePlanID })
  const taken = lines.filter(({ ItemName }) => ItemName === '白砂糖')
  await post(
    '/api/produce/ProducePlanPicking',
    taken.map((line) => ({
      ...line,
      ...{ ProducePlanID: other.ProducePlanID, PickingCount: line.SurplusCount },
      ...{ DeductionModel: 'CreateTime', RecommendAcount: 0, OutItemJson: '' },
    })),
  )
  await button(app, '提交领料请求').click()
  await answer(app, '自动按照保质到期')
  await expect(page.getByText('【白砂糖】库存不足')).toBeVisible()
  await expect(sugar).toContainText('库存可用：0袋')
})

test('a plan that was increased during its picking gets all its materials', async ({
  app,
  page,
}) => {
  await makePlan(app)
  await app.front.getByRole('article').first().click()
  await way(app, '生产领料')
  const cartons = card(app, '五层瓦楞纸箱').getByLabel('实际领料')
  await expect(cartons).toHaveValue('20')
  await card(app, '白砂糖').getByLabel('备注信息').fill('已备好')

  const post = await otherDevice(app)
  const [plan] = (await post('/api/produce/QueryProducePlans', { PlanStatus: '0' })).ArrayData
  await post('/api/produce/ModifyProducePlan', { ...plan, PlanWeight: 40 })
  await button(app, '提交领料请求').click()
  await expect(page.getByText('生产任务刚刚被修改')).toBeVisible()
  await answer(app, '知道了')
  await expect(cartons).toHaveValue('40')
  await expect(card(app, '白砂糖').getByLabel('备注信息')).toHaveValue('已备好')
  await button(app, '提交领料请求').click()
  await answer(app, '自动按照保质到期')
  await expect(app.front.getByRole('article').first()).toContainText('已领料')
})

test('an abolished plan gives everything back', async ({ app, page }) => {
  await makePlan(app)
  const before = await flour(app)
  const plan = app.front.getByRole('article').first()
  await plan.click()
  await way(app, '生产领料')
  await button(app, '提交领料请求').click()
  await answer(app, '自动按照保质到期')
  await expect(plan).toContainText('已领料')
  expect(await flour(app)).not.toEqual(before)
  await plan.click()
  await way(app, '任务作废')
  await answer(app, '确')
  await expect(page.getByText('作废成功')).toBeVisible()
  expect(await flour(app)).toEqual(before)
})

test('collected goods are in stock once, however their plan is verified', async ({ app, page }) => {
  await startCollecting(app)
  await scan(app, ...bags.slice(0, 3), boxes[0], ...bags.slice(3), boxes[1], carton)
  await answer(app, '知道了')
  await chooseAction(app, '任务提交')
  await expect(page.getByText('入库采集任务提交成功!')).toBeVisible()

  await app.open('/pages/Produce/PlanInfo')
  await step(app, '核验入库').first().click()
  await expect(app.front.getByPlaceholder('生产数量')).toHaveCount(0)
  await app.front.getByPlaceholder('输入数量').fill('1')
  await app.front.getByPlaceholder('输入存放期限').fill('6')
  await app.front.getByLabel('留样库房').click()
  await choice(app, '留样室')
  await button(app, '生产核验完成').click()
  await expect(step(app, '核验入库').first()).toContainText('沈清和')
  const { state } = await app.control({ state: 'stock' })
  const made = (state as StockLine[]).filter(({ BillNo }) => /^PP\d{6}1001$/.test(BillNo))
  expect(made.map(({ SurplusCount }) => SurplusCount)).toEqual([6])
})

/** Submits the first code of a plan without any pickings, and shows its steps. */
async function collectFirst(app: App) {
  const post = await otherDevice(app)
  const [plan] = (await post('/api/Collect/QueryProduceTasks', { Keyword: '红枣' })).ArrayData
  await post('/api/Collect/SubmitProductInCollectTaskInfo', {
    ...{ ...plan, TaskID: plan.PlanID, PlanCreateTime: plan.CreateTime, PipelineOut: 1 },
    ...{ PlanRealOutPut: 1, PlanOutPut: 1, CodeType: '单标签码', IsCloudTask: 1 },
    ...{ IsSyncDevice: 1, SyncDeviceID: '', Codes: [{ Code: label(3, 1, plan.ProductNum) }] },
  })
  await app.open('/pages/Produce/Plans')
  const row = app.front.getByRole('article').filter({ hasText: plan.BatchNo })
  await expect(row).toContainText('生产中')
  await row.click()
  await way(app, '查看详情')
  return { post, ProducePlanID: plan.PlanID }
}

test('materials can be picked after the codes of a plan were collected', async ({ app }) => {
  await collectFirst(app)
  await step(app, '领料').click()
  await button(app, '提交领料请求').click()
  await answer(app, '自动按照保质到期')
  await expect(step(app, '领料')).toContainText('沈清和')
  await step(app, '领料').click()
  await expect(card(app, '去核红枣')).toContainText('领料人：沈清和')
})

test('materials picked during the verification of a plan go back to stock', async ({
  app,
  page,
}) => {
  const { post, ProducePlanID } = await collectFirst(app)
  await step(app, '核验入库').click()
  await expect(page.getByRole('alertdialog')).toContainText('【领料】【生产】【包装】尚未完成')
  await answer(app, '仍然核验')
  await app.front.getByPlaceholder('输入数量').fill('1')
  await app.front.getByPlaceholder('输入存放期限').fill('6')
  await app.front.getByLabel('留样库房').click()
  await choice(app, '留样室')

  const lines = await post('/api/produce/CheckPicking', { ProducePlanID })
  const taken = { ProducePlanID, DeductionModel: 'CreateTime', OutItemJson: '' } as const
  const picked = lines.map((line) => ({ ...line, ...taken, RecommendAcount: line.PickingCount }))
  await post('/api/produce/ProducePlanPicking', picked)
  await button(app, '生产核验完成').click()
  await expect(page.getByText('领料或投料刚刚有变动')).toBeVisible()
  await answer(app, '知道了')
  await expect(card(app, '去核红枣')).toContainText('结余:12箱')
  await button(app, '生产核验完成').click()
  await answer(app, '自动按照保质到期')
  await step(app, '领料').click()
  await expect(card(app, '去核红枣')).toContainText(/损耗量：\s*0箱\s*归还量：\s*12箱/)
})

test('two people who edit the same quality report at once both keep their changes', async ({
  app,
}) => {
  await app.open('/pages/Produce/PlanCheck')
  const report = app.front.getByRole('article').filter({ hasText: '即食燕麦片' })
  await report.click()
  await way(app, '编辑')
  const number = app.front.getByPlaceholder('输入报告编号').first()
  await expect(number).toHaveValue(/^ZJ/)

  const post = await otherDevice(app)
  const query = { Keyword: '燕麦' }
  const [{ ProducePlanID }] = (await post('/api/Produce/QueryProduceDetections', query)).ArrayData
  const found = await post('/api/produce/QuerySingleProduceDetection', { ProducePlanID })
  await post('/api/produce/SaveProduceDetection', {
    ...found,
    ...{ DetectionID: found.ID, StepName: '质检', FactoryReportDocs: '/img/a.png' },
    ...{ ThirdPartyReportNo: 'DH-1', ThirdPartyName: '东湖检测中心' },
    ...{ ThirdPartyReportDate: '2026-01-05', ThirdPartyReportResult: '合格' },
  })
  await number.fill('ZJ-21')
  const picture = { name: '1.png', mimeType: 'image/png', buffer: Buffer.from('report') }
  await app.front.locator('input[type=file]').first().setInputFiles(picture)
  await button(app, '质检完成').click()
  await expect(report).toContainText(/工厂检测报告：ZJ-21.*第三方检测报告：DH-1/s)
  const saved = (await app.calls('/api/produce/SaveProduceDetection')).at(-1)
  expect(saved?.FactoryReportDocs).toMatch(/^\/img\/a\.png,./)
})

test('another organisation only looks at a plan', async ({ app, page }) => {
  await app.control({ settings: { EnableStoreOrg: '1' } })
  await app.login()
  await app.front.getByRole('radio', { name: '南湖配货中心' }).click()
  await page.getByRole('button', { name: '应用' }).click()
  await button(app, '生产信息').click()
  await app.front.getByText('生产任务列表').click()
  const ways = page.getByRole('dialog').getByRole('button')
  const plan = (state: string) => app.front.getByRole('article').filter({ hasText: state }).first()
  await plan('已创建').click()
  await expect(ways).toHaveCount(0)
  await app.front.getByPlaceholder('关键字查询').fill('红枣糕')
  await button(app, '搜索').click()
  await plan('已领料').click()
  await expect(ways).toHaveText(['领料记录', '查看详情', '取消操作'])
  await way(app, '查看详情')
  await step(app, '生产').click()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Produce/PlanInfo')
})
