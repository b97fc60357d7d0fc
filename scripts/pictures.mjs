// Takes the pictures of the README from the demonstration.
import { findChromium, installChromium } from './chromium.mjs'
import './start.mjs'

installChromium()
// Only `start.mjs` installs the packages, so they can't be imported above.
const { chromium } = await import('@playwright/test')
const { runnerImport } = await import('vite')
const load = async (file) => (await runnerImport(file)).module
const { App } = await load('./tests/harness.ts')
const { answer, button, choose, chooseFrom, openEntry, scan } = await load('./tests/steps.ts')
const { addProduct, expectCount } = await load('./tests/outCollect/steps.ts')
const { openingCode } = await load('./server/company/goods.ts')

const browser = await chromium.launch({ executablePath: findChromium() })
const context = await browser.newContext({
  baseURL: `http://localhost:${process.env.PORT || 5173}`,
  viewport: { width: 390, height: 780 },
  deviceScaleFactor: 2,
  isMobile: true,
  hasTouch: true,
  locale: 'zh-CN',
  timezoneId: 'Asia/Shanghai',
})
const app = new App(await context.newPage())

async function take(name) {
  await app.front.waitFor()
  // Wait until charts are drawn and toasts are gone.
  await app.page.waitForTimeout(5000)
  await app.page.screenshot({ path: `docs/${name}.jpg`, type: 'jpeg', quality: 75 })
}

await app.login()
await openEntry(app, '销售采集')
await button(app, '本地任务').click()
await chooseFrom(app, '选择销售客户', '江夏区王秀英食品商行')
await app.front.getByText('添加产品').click()
await addProduct(app, ['核桃桃酥', '3级', '4'])
await answer(app, '添加完成,核对清单')
await button(app, '创建精确采集').click()
await button(app, '精确采集').click()
await expectCount(app, '0/4 箱')
await scan(app, ...[0, 1, 2].map((carton) => openingCode(0, carton, 3)))
await expectCount(app, '3/4 箱')
await take('scanning')

await app.page.goto('/')
await openEntry(app)
for (const name of ['生产采集', '销售采集', '退货采集', '溯源查询']) {
  await button(app, name).click({ delay: 700 })
  await answer(app, '确定')
}
await app.page.getByRole('button', { name: '首页' }).click()
await take('home')

await app.open('/pages/Sale/SaleBills')
await app.front.getByRole('article').filter({ hasText: '已完结' }).first().click()
await choose(app, '单据详情')
await take('bill')

await browser.close()
process.exit()
