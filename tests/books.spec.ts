import type { StockLine } from '../server/stock'
import type { ClearningLog } from '../src/records/books'
import { type App, expect, test } from './harness'
import { answer, card, choose, chooseInNotice, openOnOtherPhone, unansweredNotice } from './steps'

const button = ({ front }: App, name: string) => front.getByRole('button', { name })
const field = ({ front }: App, name: string) => front.getByLabel(name, { exact: true })
const save = (app: App) => button(app, '登记保存').click()

async function chooseStaff(app: App, label: string, ...names: string[]) {
  await app.front.getByText(label, { exact: true }).click()
  for (const name of names) {
    const popup = app.front.getByRole('dialog').last()
    await popup.getByPlaceholder('关键字查询').fill(name)
    await popup.getByRole('button', { name: '搜索' }).click()
    await popup.getByText(name, { exact: true }).click()
  }
}

/** Chooses the current time, which pickers offer when they open. */
async function pickNow(app: App, label: string) {
  await field(app, label).click()
  const next = button(app, '下一步')
  await expect(next.or(button(app, '确认'))).toBeVisible()
  if (await next.isVisible()) await next.click()
  await button(app, '确认').click()
}

async function fill(app: App, texts: Record<string, string>) {
  for (const [placeholder, text] of Object.entries(texts))
    await app.front.getByPlaceholder(placeholder, { exact: true }).fill(text)
}

/** Fills in the record of a cleaning that has used some alcohol. */
async function clean(app: App, account: string, area: string, count: string) {
  await app.open('/pages/Report/CleaningLog', account)
  await button(app, '新增').click()
  await fill(app, { 输入清洁消杀区域: area })
  await chooseStaff(app, '执行员工', '石建军')
  await pickNow(app, '消杀时间')
  await save(app)
  await app.front.getByRole('radio', { name: '食品级酒精' }).click()
  await expect(app.page.getByRole('alertdialog')).toContainText('196桶')
  await app.page.getByRole('alertdialog').getByRole('textbox').fill(count)
  await answer(app, '确定')
}

/** Takes these counts from the oldest batches. */
async function share(app: App, ...counts: string[]) {
  await button(app, '配置出库').click()
  const fields = app.front.getByPlaceholder('输入数量')
  for (const [index, count] of counts.entries()) await fields.nth(index).fill(count)
  await button(app, '提交配置结果').click()
  await expect(fields).toHaveCount(0)
}

/** Returns the total stock of alcohol. */
async function alcohol(app: App) {
  const { state } = await app.control({ state: 'stock' })
  const lines = (state as StockLine[]).filter(({ ItemID }) => ItemID === 'M2018')
  return lines.reduce((sum, { SurplusCount }) => sum + SurplusCount, 0)
}

test('disinfectant is taken from its batches once, even if the answer is lost', async ({
  app,
  browser,
  page,
}) => {
  const other = await openOnOtherPhone(app, browser)
  await clean(other, 'demo', '成品库', '5')
  await share(other, '5')

  await clean(app, 'shengchan', '冷却间', '15')
  await share(app, '12', '3')
  await field(app, '使用数量').fill('')
  await save(app)
  await expect(card(app, '食品级酒精').last()).toContainText('请重新输入有效的使用数量')
  await field(app, '使用数量').fill('10')
  await save(app)
  await expect(page.getByText('请配置【食品级酒精】出库批次')).toBeVisible()
  // The batches for 15 are still there.
  await share(app, '10', '')
  await app.injectFaults({ path: '/api/Ledger/CreateClearningLog', loseReply: true })
  await save(app)
  await expect(unansweredNotice(app)).toContainText('冷却间')

  await button(app, '关闭').click()
  await button(app, '新增').click()
  await expect(field(app, '清洁区域')).toHaveValue('冷却间')
  await expect(field(app, '使用数量')).toHaveValue('10')
  await chooseInNotice(app, '已生效')
  await expect(card(app, '冷却间')).toContainText('食品级酒精 10桶')
  expect(await alcohol(app)).toBe(186)
  await button(app, '新增').click()
  await expect(field(app, '清洁区域')).toHaveValue('')
  await expect(app.front.getByText('请添加消杀剂')).toBeVisible()

  await save(other)
  await expect(other.page.getByText(/【食品级酒精】.*库存不足/)).toBeVisible()
  await share(other, '2', '3')
  await save(other)
  await expect(card(other, '成品库')).toContainText('食品级酒精 5桶')
  expect(await alcohol(app)).toBe(181)
  await app.open('/pages/Report/CleaningUseLog')
  for (const [index, count] of ['-3 桶', '-2 桶', '-10 桶'].entries())
    await expect(app.front.getByRole('article').nth(index)).toContainText(count)
  const { state } = await app.control({ state: 'cleanings' })
  expect((state as ClearningLog[]).filter(({ Area }) => Area === '冷却间')).toHaveLength(1)
})

test('one book has the readings of plans and rooms, and a plan only shows its own', async ({
  app,
  page,
}) => {
  await app.open('/pages/Produce/Plans', 'shengchan')
  await app.front.getByPlaceholder('关键字查询').fill('红枣糕')
  await button(app, '搜索').click()
  await card(app, '红枣糕').filter({ hasText: '已领料' }).click()
  await choose(app, '投料生产')
  await app.front.getByRole('listitem').filter({ hasText: '生产' }).first().click()
  await button(app, '记录温湿度监测').click()
  await fill(app, { 输入监测位置: '蒸制间', 输入监测温度: '0', 输入监测湿度: '60' })
  await app.front.getByRole('radio', { name: '其它' }).click()
  await button(app, '提交温湿度监测记录').click()
  await expect(card(app, '蒸制间').last()).toContainText('0°C')

  await app.open('/pages/Report/TAndHLog', 'shengchan')
  await button(app, '新增').click()
  await save(app)
  await expect(app.front.getByText('必填项不可为空')).toHaveCount(5)
  await chooseStaff(app, '检查员工', '石建军')
  await pickNow(app, '检查日期')
  await fill(app, { 输入检查区域: '速冻库', 输入摄氏温度: '-18', 输入相对湿度RH: '0' })
  await app.front.getByRole('radio', { name: '其他' }).click()
  await save(app)
  await expect(page.getByText('检测结果非【正常】情况下需输入备注信息记录情况')).toBeVisible()
  await fill(app, { 输入备注信息: '除霜中' })
  await save(app)
  await expect(card(app, '速冻库')).toContainText(/-18°C.*0%/)
  for (const [name, batch] of [
    ['速冻库', /^((?!生产批次).)*$/],
    ['蒸制间', /生产批次：\w{10}/],
  ] as const) {
    await expect(card(app, name)).toContainText(batch)
    await expect(card(app, name).locator('.tone-bad')).toHaveText('其他')
  }
})

test('a training takes over its plan, and names its participants in order', async ({ app }) => {
  await app.open('/pages/Report/StaffTrainingPlan')
  await button(app, '新增').click()
  await chooseStaff(app, '负责人', '石建军')
  await fill(app, {
    输入培训课题名称: '异物防控',
    输入大致课程内容: '金属检测与筛网点检',
    '输入培训对象(相关人员)': '包装班',
    输入培训地点: '培训室',
  })
  await pickNow(app, '计划日期')
  await save(app)
  await expect(card(app, '异物防控')).toBeVisible()

  await app.open('/pages/Report/StaffTrainingLog')
  await button(app, '新增').click()
  await chooseStaff(app, '负责人', '石建军')
  await field(app, '培训课题').click()
  await app.front.getByRole('radio', { name: '异物防控' }).click()
  await chooseStaff(app, '培训对象', '方晓梅', '石建军', '韩大海')
  await button(app, '完成(3)').click()
  await fill(app, { 输入培训地点: '培训室' })
  await pickNow(app, '培训日期')
  await save(app)
  await expect(card(app, '异物防控')).toContainText('方晓梅,石建军,韩大海')
  await button(app, '筛选').click()
  await app.front.getByPlaceholder('检索时间范围').first().click()
  await button(app, '确认').click()
  await expect(app.front.getByText('选择结束时间')).toBeVisible()
  await button(app, '确认').click()
  await expect(app.front.getByRole('article')).toHaveCount(1)
  await expect(card(app, '异物防控')).toContainText('金属检测与筛网点检')
})

test('a check stays with its equipment, whatever type either has', async ({ app, page }) => {
  await app.open('/pages/Company/Equipment')
  await card(app, '叉车').click()
  await choose(app, '维保检修')
  await field(app, '设备类型').last().fill('搬运设备')
  await field(app, '维检人员').fill('赵师傅')
  await app.front.getByRole('radio', { name: '异常' }).click()
  await button(app, '保存').last().click()
  await expect(page.getByText('维保检修记录登记成功')).toBeVisible()
  await card(app, '叉车').click()
  await choose(app, '编辑')
  await field(app, '设备类型').filter({ visible: true }).fill('仓储设备')
  await button(app, '保存').first().click()
  await expect(card(app, '叉车')).toContainText('仓储设备')

  await card(app, '叉车').click()
  await choose(app, '维检记录')
  await expect(app.front.getByRole('article')).toHaveCount(1)
  await expect(card(app, '叉车')).toContainText(/异常.*搬运设备/)
  await app.open('/pages/Company/Pipeline')
  await card(app, '桃酥一线').click()
  await choose(app, '维检记录')
  await expect(app.front.getByText('查无数据')).toBeVisible()
})
