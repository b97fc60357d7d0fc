import type { Page } from '@playwright/test'
import { type App, expect, test } from './harness'
import { bags, expectCount, startCollecting } from './inCollect/steps'
import { answer, button, openEntry, scan } from './steps'

const HOME = '/pages/Tabbar/Home'
const loginButton = (page: Page) => page.getByRole('button', { name: '登录', exact: true })
const stored = (page: Page, key: string) => page.evaluate((name) => localStorage.getItem(name), key)
const expectHome = (app: App) => expect(app.front).toHaveAttribute('data-path', HOME)

test('users sign in with their password, and stay signed in after a restart', {
  tag: '@phone',
}, async ({ app, page }) => {
  await app.login('demo', 'wrong')
  const refusal = page.getByRole('alertdialog')
  await expect(refusal).toHaveText(/登录错误.*账号或密码错误/)
  await refusal.getByRole('button').click()
  await page.getByPlaceholder('请输入您的登录密码').clear()
  await page.getByPlaceholder('请输入您的登录账号').fill(' demo ')
  for (const key of ['Enter', ...'demo', 'Enter']) await page.keyboard.press(key)
  await expectHome(app)

  const isTold = expect(page.getByText('正在校验历史登录凭证....')).toBeVisible()
  await page.route('**/api/store/StoreAndAccountInfo', (route) =>
    isTold.then(() => route.continue()),
  )
  await page.reload()
  await isTold
  await expectHome(app)
  expect(await app.calls('/api/StoreAccount/login')).toHaveLength(2)
})

test('an expired login shows one notice and leads back to the form', async ({ app, page }) => {
  await app.login()
  await expect.poll(() => stored(page, 'AppActions')).toContain('使用手册')
  // The login expires with the first call of Home, so all following calls fail, too.
  await app.injectFaults({ path: '/api/store/StoreSettingByKeys', expire: true })
  const lastCall = page.waitForResponse('**/api/report/AppHomeStatistics')
  await page.reload()
  await lastCall
  const notice = page.getByRole('alertdialog')
  await expect(notice).toHaveText(/鉴权错误.*登录凭证已失效，请重新登录/)
  await notice.getByRole('button', { name: '好的' }).click()

  await expect(loginButton(page)).toBeVisible()
  await expect(page.getByText('历史登录信息失效')).toBeVisible()
  await expect(notice).toHaveCount(0)
  await scan(app, bags[0])
  await expect(page.getByText('此码未采集')).toBeVisible()
  for (const key of ['AuthToken', 'ServerHost', 'AccountInfo', 'StoreInfo']) {
    expect(await stored(page, key), key).toBeNull()
  }
  expect(await stored(page, 'AppActions')).toContain('使用手册')
})

test('a lost connection leaves the form, and the login of the last time', async ({ app, page }) => {
  await app.injectFaults({ path: '/api/StoreAccount/login', loseReply: true })
  await app.login()
  await expect(page.getByText('网络错误')).toBeVisible()
  await loginButton(page).click()
  await expectHome(app)

  await app.injectFaults({ path: '/api/store/StoreAndAccountInfo', loseReply: true })
  await page.reload()
  await expect(page.getByText('无法连接服务器')).toBeVisible()
  await page.getByRole('button', { name: '重试' }).click()
  await expectHome(app)
})

test('a login can be repeated if the first page after it gets lost', async ({ app, page }) => {
  const shared = /\/components(-[^/]*\.js|\/index\.ts)/
  await page.route(shared, (route) => route.abort())
  await app.login()
  await expect(page.getByText('页面加载失败，请检查网络后重试')).toBeVisible()
  await page.unroute(shared)
  await loginButton(page).click()
  await expectHome(app)
})

test('without a connection the tasks on the device stay in reach, until the login is refused', async ({
  app,
  page,
}) => {
  const goOn = page.getByRole('button', { name: '离线继续使用' })
  await startCollecting(app)
  await scan(app, bags[0])
  await page.route('**/api/**', (route) => route.abort())
  await page.reload()
  await goOn.click()
  await openEntry(app, '生产采集')
  await button(app, '继续采集').click()
  await expectCount(app, '1/9')
  await scan(app, bags[1])
  await expectCount(app, '2/9')

  // The connection is back, but the login has expired meanwhile.
  await app.injectFaults({ path: '/api/store/StoreAndAccountInfo', expire: true })
  await page.unroute('**/api/**')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await answer(app, '好的')
  await expect(loginButton(page)).toBeVisible()
  await expect(page.getByPlaceholder('请输入您的登录账号')).toHaveValue('demo')
})

test('busy servers neither ask for a password nor end what was begun without them', async ({
  app,
  page,
}) => {
  const path = '/api/store/StoreAndAccountInfo'
  const retry = () => page.evaluate(() => dispatchEvent(new Event('online')))
  await app.login()
  await expect.poll(() => stored(page, 'AppActions')).toContain('使用手册')
  await app.injectFaults({ path, calls: 3, refuse: { code: -1, text: '服务繁忙' } })
  await page.reload({ waitUntil: 'commit' })
  await expect(app.front.getByRole('heading', { name: '服务繁忙' })).toBeVisible()
  await button(app, '离线继续使用').click()
  await expect(app.front.getByRole('status').filter({ hasText: '服务繁忙' })).toBeVisible()
  await app.screenshot('busy')

  await openEntry(app, '销售信息', '承运人信息')
  await button(app, '新增').click()
  const name = app.front.getByPlaceholder('输入承运人名称')
  await name.fill('孟师傅')
  for (const calls of [4, 5]) {
    await retry()
    await expect.poll(() => app.calls(path)).toHaveLength(calls)
  }
  await expect.poll(() => app.calls('/api/store/StaffMenuActions')).toHaveLength(2)
  await expect(name).toHaveValue('孟师傅')
})

test('an expired login does not serve without a connection', async ({ app, page }) => {
  const path = '/api/store/StoreAndAccountInfo'
  await app.login()
  await expectHome(app)
  await app.injectFaults({ path, expire: true })
  await page.reload({ waitUntil: 'commit' })
  await expect(page.getByText('登录凭证已失效')).toBeVisible()

  await app.injectFaults({ path, loseReply: true })
  await page.reload()
  await expect(page.getByText('无法连接服务器')).toBeVisible()
  await expect(page.getByRole('button', { name: '离线继续使用' })).toBeHidden()
})

test('menus come without the settings, and a lost one can be asked for again on each tab', async ({
  app,
  page,
}) => {
  const failure = app.front.getByText('菜单或企业配置载入失败')
  const retry = app.front.getByRole('button', { name: '重试' })
  const tab = async (name: string) => {
    await page.getByRole('button', { name: new RegExp(`${name}$`) }).click()
    await expect(app.front.locator('.tab-bar .current')).toContainText(name)
  }
  const SETTINGS = '/api/store/StoreSettingByKeys'
  await app.injectFaults(
    { path: SETTINGS, loseReply: true },
    { path: '/api/store/StaffMenuActions', loseReply: true },
  )
  await app.login()
  for (const name of ['首页', '我的', '业务', '应用']) {
    await tab(name)
    await expect(failure).toBeVisible()
  }
  await expect(app.front.getByText('角色权限未配置')).toBeHidden()

  await app.injectFaults({ path: SETTINGS, loseReply: true })
  await retry.click()
  await expect(app.front.getByRole('button', { name: '使用手册' })).toBeVisible()
  await expect(failure).toBeVisible()
  await retry.click()
  await expect(failure).toBeHidden()
  await tab('业务')
  await expect(app.front.getByText('扫码采集出库')).toBeVisible()
})

for (const [lack, AccountInfo] of [
  ['its id', { StoreID: 2001, StoreStaffID: null }],
  ['a person', null],
] as const) {
  test(`an account without ${lack} is refused, as its tasks would mix with those of others`, async ({
    app,
    page,
  }) => {
    await page.route('**/api/store/StoreAndAccountInfo', async (route) => {
      const response = await route.fetch()
      const reply = await response.json()
      Object.assign(reply.ResData, { AccountInfo })
      await route.fulfill({ response, json: reply })
    })
    await app.login()
    await expect(page.getByText('账号信息不完整')).toBeVisible()
    await expect(loginButton(page)).toBeVisible()
    expect(await stored(page, 'DBName')).toBeNull()
  })
}

test("users without a role are told so, and don't see the menus of the previous user", async ({
  app,
  page,
}) => {
  await app.login()
  await expect(page.getByRole('button', { name: '报表' })).toBeVisible()
  await page.getByRole('button', { name: /我的$/ }).click()
  await app.front.getByRole('button', { name: '退出登录' }).click()
  await answer(app, '确定')
  await expect(loginButton(page)).toBeVisible()
  await app.login('wucaidan')
  await expect(page.getByText('当前角色无任何APP操作权限，请联系管理员配置')).toBeVisible()
  await expect(page.getByRole('button', { name: '报表' })).toBeHidden()
  await page.getByRole('button', { name: '应用' }).click()
  await expect(app.front.getByText('角色权限未配置')).toBeVisible()
})

test('support staff change the server of the login', async ({ app, page }) => {
  const tap = (target: string, times: number) =>
    page.locator(target).evaluate((element: HTMLElement, count) => {
      for (let i = 0; i < count; i++) element.click()
    }, times)
  const host = page.getByPlaceholder('请录入自定义主机服务地址')
  await page.goto('/')
  await expect(loginButton(page)).toBeVisible()

  await tap('h1 span', 50)
  await expect(page.getByRole('button', { name: '切换到测试环境' })).toBeHidden()
  await tap('h1 span', 1)
  await page.getByRole('button', { name: '切换到测试环境' }).click()
  await expect(page.getByText('登录到切换到测试环境')).toBeVisible()

  await tap('.logo', 20)
  await expect(host).toBeHidden()
  await tap('.logo', 1)
  await page.getByRole('button', { name: '确认使用自定义服务' }).click()
  await expect(page.getByText('请填入有效的服务主机')).toBeVisible()
  await host.fill(' own.example')
  await page.getByRole('button', { name: '确认使用自定义服务' }).click()
  await expect(host).toBeHidden()

  const call = page.waitForRequest('http://own.example/api/StoreAccount/login')
  await app.login()
  await expect(page.getByText('登录到自定义服务:http://own.example')).toBeVisible()
  await call

  await tap('.logo', 21)
  await page.getByRole('button', { name: '取消', exact: true }).click()
  await loginButton(page).click()
  await expectHome(app)
})
