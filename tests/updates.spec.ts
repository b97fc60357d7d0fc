import { generateKeyPairSync } from 'node:crypto'
import { strToU8, zipSync } from 'fflate'
import { developmentKey } from '../scripts/developmentKey'
import { signPackage } from '../scripts/signing.mjs'
import { WGT_VERSION } from '../src/records/update'
import { type App, expect, test } from './harness'
import { answer, openEntry } from './steps'

const zip = (page: string, others = {}) => zipSync({ 'index.html': strToU8(page), ...others })
const signed = (page: string, others = {}) => signPackage(zip(page, others), developmentKey())

/** Returns the first page of the app with another title. All other files still come from the server. */
async function titledApp({ page }: App, title: string) {
  const html = await (await page.request.get('/')).text()
  return html.replace(/<title>.*<\/title>/, `<title>${title}</title>`)
}

/** Uploads a package, reports it as the latest version and returns its URL. */
async function announce(app: App, Version: string, archive: Uint8Array) {
  const file = { name: 'package.zip', mimeType: 'application/zip', buffer: Buffer.from(archive) }
  const reply = await app.page.request.post('/file/upload', { multipart: { file } })
  const Url = `http:${(await reply.json()).ResData}`
  await app.control({ updates: { WGT: { Version, Desc: '', Url } } })
  return Url
}

function countFetches({ page }: App, address: string) {
  const count = { fetches: 0 }
  page.on('request', (request) => {
    if (request.url() === address) count.fetches++
  })
  return count
}

/** Holds back the download of a package until the returned function is called. */
async function holdBack({ page }: App, address: string) {
  let arrive = () => {}
  const arrival = new Promise<void>((resolve) => {
    arrive = resolve
  })
  await page.route(address, (route) => arrival.then(() => route.continue()))
  return () => arrive()
}

/** Waits until the app has downloaded a package. */
const waits = ({ page }: App, version: string) =>
  expect
    .poll(() => page.evaluate(() => JSON.parse(localStorage.WaitingPackage ?? '{}').version))
    .toBe(version)

const refused = ({ page }: App) =>
  expect.poll(() => page.evaluate(() => localStorage.getItem('TriedPackage'))).toBeTruthy()

async function check({ front }: App) {
  await front.getByRole('button', { name: /我的$/ }).click()
  await front.getByRole('button', { name: '检查更新' }).click()
}

test('a package comes unseen, and runs from the next start on', { tag: '@phone' }, async ({
  app,
  page,
}) => {
  const address = await announce(app, 'res.2', signed(await titledApp(app, '好资源')))
  const arrive = await holdBack(app, address)
  const count = countFetches(app, address)
  await app.login()
  await expect.poll(() => count.fetches).toBe(1)

  await openEntry(app, '生产信息', '创建生产任务')
  await app.front.getByLabel('生产产品').click()
  for (const choice of ['核桃桃酥', '3级 1箱', '烘焙车间', '桃酥一线'])
    await app.front.getByRole('radio', { name: choice }).first().click()
  arrive()
  await expect(app.front.getByLabel('投产产线')).toHaveValue('桃酥一线')
  await page.goBack()
  await answer(app, '仍然离开')
  await waits(app, 'res.2')
  await expect(page).toHaveTitle('Corvane协同')

  await page.reload()
  await expect(page).toHaveTitle('好资源')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Home')
  expect(count.fetches).toBe(1)
})

test("a requested update restarts the app at once, and is undone if it doesn't start", {
  tag: '@phone',
}, async ({ app, page }) => {
  await announce(app, 'res.2', signed(await titledApp(app, '好资源')))
  await app.login()
  await waits(app, 'res.2')
  await check(app)
  await expect(page).toHaveTitle('好资源')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Home')

  await announce(app, 'res.3', signed('<title>broken</title>'))
  await check(app)
  await expect(page).toHaveTitle('broken')
  await expect(page).toHaveTitle('好资源')
  await check(app)
  await expect(page.getByText('新资源未能安装，已保留当前版本')).toBeVisible()
  await expect(page).toHaveTitle('好资源')
})

test("users who don't wait for an update get it at the next start", async ({ app, page }) => {
  const address = await announce(app, 'res.2', signed(await titledApp(app, '好资源')))
  const arrive = await holdBack(app, address)
  const count = countFetches(app, address)
  await app.login()
  await expect.poll(() => count.fetches).toBe(1)
  await check(app)
  await expect(page.getByText('资源更新中,请稍后...')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('新资源将在下次启动时生效')).toBeVisible()
  arrive()
  await waits(app, 'res.2')
  await page.reload()
  await expect(page).toHaveTitle('好资源')
  expect(count.fetches).toBe(1)
})

const spoilt: Record<string, (page: string) => Uint8Array> = {
  'that nobody signed': (page) => zip(page),
  'with the signature of another key': (page) =>
    signPackage(zip(page), generateKeyPairSync('ec', { namedCurve: 'P-256' }).privateKey),
  'cut off in the middle': (page) => signed(page).subarray(0, 300),
  'that writes outside of its folder': (page) => signed(page, { '../other.js': strToU8('') }),
}

for (const [fault, spoil] of Object.entries(spoilt)) {
  test(`a package ${fault} is refused, by itself and when a user asks for it`, async ({
    app,
    page,
  }) => {
    await announce(app, 'res.2', spoil(await titledApp(app, '坏资源')))
    await app.login()
    await refused(app)
    await check(app)
    await expect(page.getByText('新资源未能安装，已保留当前版本')).toBeVisible()
    await page.reload()
    await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Home')
    await expect(page).toHaveTitle('Corvane协同')
  })
}

test('a package comes at the next start when its download broke off, or a guest network has answered', async ({
  app,
  page,
}) => {
  const address = await announce(app, 'res.2', signed(await titledApp(app, '好资源')))
  const count = countFetches(app, address)
  await page.route(address, (route) => route.abort(), { times: 1 })
  await app.login()
  await expect.poll(() => count.fetches).toBe(1)
  await page.route(address, (route) => route.fulfill({ body: '<h1>WLAN登录</h1>' }), { times: 1 })
  await page.reload()
  await refused(app)
  await page.reload()
  await waits(app, 'res.2')
  await page.reload()
  await expect(page).toHaveTitle('好资源')
})

test('a corrected package with the same version is installed on request', async ({ app, page }) => {
  await announce(app, 'res.2', zip('nobody signed it'))
  await app.login()
  await refused(app)
  await announce(app, 'res.2', signed(await titledApp(app, '好资源')))
  await check(app)
  await expect(page).toHaveTitle('好资源')
})

test('a package starts on a slow line if an earlier answer has confirmed it', async ({
  app,
  page,
}) => {
  await announce(app, 'res.2', signed(await titledApp(app, '好资源')))
  await app.login()
  await waits(app, 'res.2')
  const slow = { path: '/api/Update/LastVersion', delay: 5000 } as const
  await app.injectFaults(slow)
  await page.reload()
  await expect
    .poll(() => page.evaluate(() => JSON.parse(localStorage.WaitingPackage ?? '{}').confirmed))
    .toBeTruthy()
  await expect(page).toHaveTitle('Corvane协同')
  await app.injectFaults(slow)
  await page.reload()
  await expect(page).toHaveTitle('好资源')
})

test('a package that the servers have taken back does not start', async ({ app, page }) => {
  await announce(app, 'res.2', signed(await titledApp(app, '坏资源')))
  await app.login()
  await waits(app, 'res.2')
  await app.control({ updates: { WGT: { Version: WGT_VERSION, Desc: '', Url: '' } } })
  await check(app)
  await expect(page.getByText('资源已是最新版本')).toBeVisible()
  await page.reload()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Home')
  await expect(page).toHaveTitle('Corvane协同')
})

test('a new full version is announced, and opens in a browser', async ({ app, page, baseURL }) => {
  const Url = `${baseURL}/stand-in/manual`
  await app.control({ updates: { IPA: { Version: '1.1.0', Desc: '更快\n更稳', Url } } })
  await app.login()
  const popup = page.getByRole('alertdialog', { name: '发现框架新版本:1.1.0' })
  await expect(popup.getByRole('paragraph')).toHaveText(['更快', '更稳'])
  await page.mouse.click(20, 20)
  await popup.getByRole('button', { name: '暂不更新' }).click()
  await expect(popup).toBeHidden()

  await check(app)
  const opened = page.waitForEvent('popup')
  await popup.getByRole('button', { name: '立即更新' }).click()
  expect((await opened).url()).toBe(Url)
  await expect(popup).toBeHidden()
})
