import { strFromU8, unzipSync } from 'fflate'
import { type App, expect, test } from './harness'
import { startCollecting } from './inCollect/steps'
import { openEntry } from './steps'

const openMy = ({ page }: App) => page.getByRole('button', { name: /我的$/ }).click()
const row = ({ front }: App, title: string) => front.getByRole('button', { name: title })
const answer = ({ page }: App, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).click()

async function logOut(app: App) {
  await openMy(app)
  await row(app, '退出登录').click()
  await answer(app, '确定')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Login')
}

test('users of the same device only see their own tasks', async ({ app, page }) => {
  const task = () => app.front.getByRole('article')
  const none = () => app.front.getByText('暂无未完成任务')
  await startCollecting(app)
  await page.goBack()
  await expect(task()).toHaveCount(1)
  await page.goBack()
  await logOut(app)
  const left = await page.evaluate(() => Object.keys(localStorage))
  for (const key of ['AuthToken', 'ServerHost', 'AccountInfo', 'StoreInfo', 'AppActions']) {
    expect(left).not.toContain(key)
  }

  await app.login('liangdi')
  await openEntry(app, '生产采集')
  await expect(none()).toBeVisible()
  await page.goBack()
  await logOut(app)

  await app.login()
  await openEntry(app, '生产采集')
  await expect(task()).toHaveCount(1)
  await page.goBack()
  await openMy(app)
  await row(app, '重置缓存').click()
  await answer(app, '确认')
  await expect(page.getByText('追溯码缓存数据已重置')).toBeVisible()
  await openEntry(app, '生产采集')
  await expect(none()).toBeVisible()
})

test('users can edit their own record, and see their own log and notices', async ({
  app,
  page,
}) => {
  await app.login()
  await openMy(app)
  await row(app, '个人信息').click()
  await app.front.getByPlaceholder('请输入员工姓名').fill('沈清河')
  await row(app, '保存编辑').click()
  await expect(app.front.getByRole('heading', { name: '沈清河' })).toBeVisible()
  await app.screenshot('my')

  await row(app, '操作记录').click()
  await expect(app.front.getByPlaceholder('关键字查询')).toHaveValue('沈清河')
  await expect(app.front.getByRole('article').first()).toContainText('沈清河')
  await page.goBack()
  await row(app, '我的待办').click()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/StoreNotic')
})

test('a new password follows the rule of the company, and opens the next login', async ({
  app,
  page,
}) => {
  await app.control({ settings: { PwdSecurityLevel: '2' } })
  await app.login('xiaoshou')
  await openMy(app)
  await row(app, '修改密码').click()
  const old = page.getByPlaceholder('输入未修改的旧密码')
  await old.fill('dmeo')
  await answer(app, '旧密码输入完成')
  const typed = page.getByPlaceholder('输入修改后的新密码')
  await typed.fill('123456')
  await app.screenshot('new-password')
  await answer(app, '输入完成，确认修改')
  await expect(page.getByText('为了数据安全，请按照规范设置密码')).toBeVisible()
  await typed.fill('abc123')
  await answer(app, '输入完成，确认修改')
  await expect(page.getByText('旧密码不正确')).toBeVisible()
  await expect(typed).toHaveValue('abc123')
  await page.goBack()
  await expect(old).toHaveValue('dmeo')
  await old.fill('demo')
  await answer(app, '旧密码输入完成')
  await typed.fill('abc123')
  await answer(app, '输入完成，确认修改')
  await expect(page.getByText('登录密码修改完成')).toBeVisible()
  await logOut(app)
  await app.login('xiaoshou', 'abc123')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Home')
})

test('an account is deleted after two confirmations', async ({ app, page }) => {
  await app.login('xiaoshou')
  await openMy(app)
  const StaffID = await page.evaluate(() =>
    Number(JSON.parse(localStorage.AccountInfo).StoreStaffID),
  )
  await row(app, '账号注销').click()
  await answer(app, '确认注销')
  await answer(app, '暂不注销')
  expect(await app.calls('/api/Store/DelStoreStaffAccount')).toEqual([])

  await row(app, '账号注销').click()
  await answer(app, '确认注销')
  await answer(app, '再次确认注销')
  await expect(page.getByText('账号注销成功')).toBeVisible()
  expect(await app.calls('/api/Store/DelStoreStaffAccount')).toEqual([{ StaffID }])
  await app.login('xiaoshou')
  await expect(page.getByRole('alertdialog')).toContainText('登录错误')
})

test('the eleventh tap sends the databases and logs, without any secret', {
  tag: '@phone',
}, async ({ app, page }) => {
  await page.route('**/api/StoreAccount/login', (route) =>
    route.continue({ postData: route.request().postData()?.replace('a long secret', 'demo') }),
  )
  await app.login('liangdi', 'a long secret')
  await openMy(app)
  for (let tap = 1; tap <= 10; tap++) await row(app, '框架版本').click()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  await row(app, '框架版本').click()
  const upload = page.waitForResponse('**/file/upload')
  await answer(app, '确认提交')
  const { ResData } = await (await upload).json()
  await expect(page.getByText('缓存数据提交成功')).toBeVisible()

  const archive = await page.request.get(`http:${ResData}`)
  const documents = Object.entries(unzipSync(await archive.body())).map(
    ([name, bytes]) => [name, strFromU8(bytes, true)] as const,
  )
  const [database] = documents.filter(([name]) => name.endsWith('.db'))
  expect(database[1]).toContain('CREATE TABLE')
  expect(documents.map(([name]) => name)).toContainEqual(expect.stringMatching(/^logs\/\d+\.txt$/))
  const token: string = await page.evaluate(() => JSON.parse(localStorage.AuthToken))
  for (const [name, text] of documents) {
    expect(text.includes(token), name).toBe(false)
    expect(text.includes('a long secret'), name).toBe(false)
  }
})
