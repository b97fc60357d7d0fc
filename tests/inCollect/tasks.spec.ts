import { type App, expect, test } from '../harness'
import { answer, button, chooseAction, openEntry, otherDevice, scan } from '../steps'
import {
  bags,
  choosePlan,
  collectedCodes,
  cookies,
  expectCount,
  label,
  startCollecting,
} from './steps'

test('a plan is taken, given up and taken again', async ({ app, page }) => {
  await app.login()
  await openEntry(app, '生产采集')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  await button(app, '同步线上任务').click()
  await choosePlan(app, '全麦吐司')
  await expect(page.getByText('无法采集')).toBeVisible()

  await choosePlan(app, cookies)
  await button(app, '确认创建').click()
  await answer(app, '继续选择同步')
  await choosePlan(app, cookies)
  await expect(page.getByText('此任务已同步过')).toBeVisible()
  await page.goBack()
  const task = app.front.getByRole('article').filter({ hasText: cookies })
  await expect(task).toContainText('0/9码')

  await button(app, '放弃').click()
  await answer(app, '取消')
  await expect(task).toBeVisible()
  await button(app, '放弃').click()
  await answer(app, '确定')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  const [{ PlanID, DeviceID }, ...others] = await app.calls('/api/collect/TaskMarkSync')
  expect(others).toEqual([])
  await expect.poll(() => app.calls('/api/collect/TaskCancleMarkSync')).toEqual([{ PlanID }])

  await button(app, '同步线上任务').click()
  await choosePlan(app, cookies)
  await button(app, '确认创建').click()
  await answer(app, '返回')
  await button(app, '开始采集').click()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Collect/DoNomalCodeTask')
  expect(await app.calls('/api/collect/TaskMarkSync')).toEqual([
    { PlanID, DeviceID },
    { PlanID, DeviceID },
  ])
})

test('a plan that another device has just taken is refused and left to it', async ({
  app,
  page,
}) => {
  await app.login()
  await openEntry(app, '同步采集任务')
  await choosePlan(app, cookies)
  const post = await otherDevice(app)
  const [plan] = (await post('/api/Collect/QueryProduceTasks', {})).ArrayData
  await post('/api/collect/TaskMarkSync', { PlanID: plan.PlanID, DeviceID: 'other' })

  await button(app, '确认创建').click()
  await expect(page.getByText('该计划已被其他设备同步')).toBeVisible()
  await page.goBack()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Collect/SyncInCollectTask')
  await expect(app.front.getByText(`[${plan.BatchNo}]`)).toBeHidden()
  await page.goBack()
  await app.front.getByText('生产采集', { exact: true }).click()
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  expect(await app.calls('/api/collect/TaskCancleMarkSync')).toEqual([])
})

test('a plan is taken as the office has changed it since the list was read', async ({ app }) => {
  const cake = '红枣糕'
  await app.login()
  await openEntry(app, '同步采集任务')
  await expect(app.front.getByRole('article').filter({ hasText: cake })).toContainText('20 箱')
  const post = await otherDevice(app)
  const [plan] = (await post('/api/produce/QueryProducePlans', { Keyword: cake })).ArrayData
  await post('/api/produce/ModifyProducePlan', { ...plan, PlanWeight: 25 })
  await choosePlan(app, cake)
  await expect(app.front.getByText('25箱')).toBeVisible()
})

test('a full device gives the plan back and can take it later', async ({ app, page, baseURL }) => {
  const browser = await page.context().newCDPSession(page)
  const limitStorage = (quotaSize?: number) =>
    browser.send('Storage.overrideQuotaForOrigin', { origin: baseURL ?? '', quotaSize })

  await app.login()
  await openEntry(app, '同步采集任务')
  await choosePlan(app, cookies)
  await limitStorage(1)
  await button(app, '确认创建').click()
  await expect(page.getByText('创建失败')).toBeVisible()
  await answer(app, '知道了')
  await expect
    .poll(() => app.calls('/api/collect/TaskCancleMarkSync'))
    .toEqual(await app.calls('/api/collect/TaskMarkSync'))

  await limitStorage()
  await button(app, '确认创建').click()
  await answer(app, '完成同步')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Collect/InCollect')
  await expect(app.front.getByRole('article')).toContainText(cookies)
})

test('settings apply immediately, and are kept for each company', async ({ app, page }) => {
  const pallets = app.front.getByRole('switch', { name: '采集启用托盘' })
  const lengths = app.front.getByPlaceholder('限制长度')
  await app.login()
  await openEntry(app, '采集配置')
  await pallets.click()
  await app.front.getByPlaceholder('每个托盘内大包的数量').fill('1')
  await lengths.fill('12， 15')
  await page.goBack()

  await openEntry(app, '生产采集')
  await button(app, '同步线上任务').click()
  await choosePlan(app, cookies)
  await button(app, '确认创建').click()
  await answer(app, '返回')
  await button(app, '开始采集').click()
  await expect(app.front.getByText('1箱/盘')).toBeVisible()
  await scan(app, 'ABCDEFGHIJKL')
  await expect(app.front.getByText('ABCDEFGHIJKL')).toBeVisible()
  await scan(app, 'ABCDEFGHIJKLMNOP')
  await expect(page.getByRole('alertdialog')).toContainText('长度 16 无效')
  await answer(app, '确定')
  await page.goBack()
  await expect(app.front.getByRole('article')).toContainText('1/9码')
  await page.goBack()

  await openEntry(app, '采集配置')
  await app.front.getByRole('radio', { name: '套标签码' }).click()
  await button(app, '保存').click()
  await openEntry(app, '采集配置')
  await expect(app.front.getByRole('radio', { name: '套标签码' })).toBeChecked()
  await expect(pallets).toBeChecked()
  await expect(lengths).toHaveValue('12,15')

  const company = '**/api/store/StoreAndAccountInfo'
  await page.route(company, async (route) => {
    const reply = await (await route.fetch()).json()
    reply.ResData.StoreInfo.StoreID = 2999
    await route.fulfill({ json: reply })
  })
  await page.reload()
  await openEntry(app, '采集配置')
  await expect(pallets).not.toBeChecked()
  await expect(lengths).toHaveValue('15,16')

  await lengths.fill('无')
  await page.goBack()
  await openEntry(app, '采集配置')
  await expect(app.front.getByRole('switch', { name: '是否限制' })).not.toBeChecked()
})

test('users are told if a colleague on the same handheld collects for the same plan', async ({
  app,
  page,
}) => {
  await startCollecting(app)
  await scan(app, bags[0])
  await expectCount(app, '1/9')
  await page.evaluate(() => localStorage.removeItem('AuthToken'))
  await app.login('cangguan')
  await openEntry(app, '生产采集')
  await button(app, '同步线上任务').click()
  await choosePlan(app, cookies)
  await expect(page.getByRole('alertdialog')).toContainText(
    '沈清和在本机为此计划采集的数码尚未提交',
  )
  await app.screenshot('samePlan')
  await answer(app, '继续同步')
  await app.injectFaults({ path: '/api/collect/TaskMarkSync', loseReply: true })
  await button(app, '确认创建').click()
  await expect(page.getByText('未收到服务器答复')).toBeVisible()
  await button(app, '确认创建').click()
  await answer(app, '返回')

  // Giving up one's own task doesn't release the plan, as a colleague still collects for it.
  await button(app, '放弃').click()
  await answer(app, '确定')
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  await page.evaluate(() => localStorage.removeItem('AuthToken'))
  await app.login()
  await openEntry(app, '生产采集')
  await button(app, '放弃').click()
  expect(await app.calls('/api/collect/TaskCancleMarkSync')).toEqual([])
  await answer(app, '确定')
  await expect.poll(() => app.calls('/api/collect/TaskCancleMarkSync')).toHaveLength(1)
})

/** Creates a task with set labels and opens its scanning screen. */
async function startLabels(app: App) {
  await app.front.getByPlaceholder('选择扫描二维码的类型').click()
  await app.front.getByRole('radio', { name: '套标签码' }).click()
  await button(app, '确认创建').click()
  await answer(app, '返回')
  await button(app, '开始采集').click()
}

async function collectLabel(app: App, serial: number) {
  await scan(app, label(2, serial, 1003))
  await expectCount(app, '1/60')
}

async function submitLabels(app: App) {
  await chooseAction(app, '任务提交')
  await expect(app.page.getByRole('alertdialog')).toContainText('提交成功')
  await answer(app, '知道了')
}

async function signIn(app: App, account?: string) {
  await app.page.evaluate(() => localStorage.removeItem('AuthToken'))
  await app.login(account)
  await openEntry(app, '生产采集')
}

/** Lets two shifts collect for the same plan on one handheld, each with a task of its own. */
async function workInShifts(app: App) {
  await app.login()
  await openEntry(app, '生产采集')
  await button(app, '同步线上任务').click()
  await choosePlan(app, '绿豆饼')
  await startLabels(app)
  await collectLabel(app, 1)
  await signIn(app, 'cangguan')
  await button(app, '同步线上任务').click()
  await choosePlan(app, '绿豆饼')
  await answer(app, '继续同步')
  await startLabels(app)
  await collectLabel(app, 2)
}

test('the first shift can submit its codes after the second one', async ({ app }) => {
  await workInShifts(app)
  await submitLabels(app)
  await expect.poll(() => app.calls('/api/collect/TaskMarkSync')).toHaveLength(3)
  const [{ PlanID }] = await app.calls('/api/collect/TaskMarkSync')
  const post = await otherDevice(app)
  const { ArrayData } = await post('/api/Collect/QueryProduceTasks', { DeviceID: 'other' })
  expect(ArrayData.map((plan) => plan.PlanID)).not.toContain(PlanID)
  await signIn(app)
  await button(app, '提交').click()
  await answer(app, '知道了')
  await expect(app.front.getByText('暂无未完成任务')).toBeVisible()
  expect(Object.keys(await collectedCodes(app))).toHaveLength(2)
})

test('a task shows that another phone has taken its plan', async ({ app, page }) => {
  await workInShifts(app)
  const text = '该计划已被其他设备同步'
  await app.injectFaults({ path: '/api/collect/TaskMarkSync', refuse: { code: -1, text } })
  const isRefused = page.waitForResponse(/TaskMarkSync/i)
  await submitLabels(app)
  await isRefused
  await signIn(app)
  await expect(app.front.getByRole('article')).toContainText(`${text}，请先核对`)
  await app.screenshot('planTakenAway')
  // Just looking at the tasks doesn't claim their plans.
  expect(await app.calls('/api/collect/TaskMarkSync')).toHaveLength(3)
})

test('a phone can collect the rest of a plan later', async ({ app, page }) => {
  await app.login()
  await openEntry(app, '生产采集')
  await button(app, '同步线上任务').click()
  await choosePlan(app, '绿豆饼')
  await startLabels(app)
  await collectLabel(app, 1)
  await submitLabels(app)

  await button(app, '同步线上任务').click()
  await choosePlan(app, '绿豆饼')
  await expect(page.getByRole('alertdialog')).toContainText('本机已为此计划提交1码')
  await app.screenshot('goOn')
  await answer(app, '继续采集')
  await startLabels(app)
  await collectLabel(app, 2)
  await submitLabels(app)
  expect(Object.keys(await collectedCodes(app))).toHaveLength(2)
})
