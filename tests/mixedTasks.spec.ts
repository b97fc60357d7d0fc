import { demoCodes } from '../server/company/goods'
import { type App, expect, test } from './harness'
import { killableApp } from './killableBrowser'
import {
  answer,
  button,
  card,
  choose,
  openEntry,
  openOnOtherPhone,
  scan,
  scanAtOnce,
} from './steps'

const [box, otherBox] = demoCodes.boxes
const [bag, otherBag] = demoCodes.soldBags
const customer = '江夏区王秀英食品商行'

const expectTotal = ({ front }: App, count: number) =>
  expect(front.getByRole('heading', { name: /扫码(总数|列表)/ })).toHaveText(RegExp(` ${count}$`))

const chooseCustomer = ({ front }: App) => front.getByRole('radio', { name: customer }).click()

async function submit(app: App) {
  await button(app, '提交').click()
  await app.page.getByRole('button', { name: '核对无误,确认提交' }).click()
  await answer(app, '知道了')
  await expect(app.page.getByText('暂无未完成任务')).toBeVisible()
  await button(app, '已完成任务').click()
}

test('mixed tasks outlive the app from their first code on, and are submitted later', async ({
  baseURL,
}) => {
  const start = killableApp(baseURL)
  const shipping = await start()
  try {
    const { app } = shipping
    await app.login()
    await openEntry(app, '销售采集')
    await button(app, '混扫出库').click()
    await chooseCustomer(app)
    await expectTotal(app, 0)
    await scan(app, box, demoCodes.otherProduct)
    await expectTotal(app, 2)
    await app.front.getByPlaceholder('收件人').fill('门卫')
    // The mark is stored after what was typed.
    const mark = button(app, '托盘标记').first()
    await mark.click()
    await answer(app, '确定将此码标记为托盘出库')
    await expect(mark).toHaveAttribute('aria-pressed', 'true')
  } finally {
    await shipping.kill()
  }

  const returning = await start()
  try {
    const { app } = returning
    await app.login()
    await openEntry(app, '销售采集')
    await expect(app.front.getByRole('article')).toContainText(/门卫.*已扫2个码/s)
    await button(app, '继续采集').click()
    await expectTotal(app, 2)
    await scan(app, otherBox)
    await expectTotal(app, 3)
    await submit(app)
    await expect(app.front.getByRole('article')).toContainText('2盒')
    await app.page.goBack()

    await openEntry(app, '退货采集')
    await button(app, '混扫入库').click()
    await expectTotal(app, 0)
    await scan(app, bag)
    await expectTotal(app, 1)
  } finally {
    await returning.kill()
  }

  const last = await start()
  try {
    const { app } = last
    await app.login()
    await openEntry(app, '退货采集')
    await expect(app.front.getByRole('article')).toContainText('未选择客户')
    await button(app, '继续采集').click()
    await expectTotal(app, 1)
    await scan(app, otherBag)
    await expectTotal(app, 2)
    await app.page.goBack()
    await expect(app.page.getByRole('alertdialog')).toContainText('请选择客户信息保存后再退出')
    await answer(app, '稍后选择')
    await button(app, '继续采集').click()
    await expectTotal(app, 2)
    await app.front.getByPlaceholder('选择退货客户').click()
    await chooseCustomer(app)
    await app.front.getByPlaceholder('选择退货入库库房').click()
    await app.front.getByRole('radio', { name: '成品常温库' }).click()
    await submit(app)
    await expect(app.front.getByRole('article')).toContainText('2袋')
  } finally {
    await last.kill()
  }
})

test('a mixed shipment needs its customer first, and drops codes that are scanned again or refused', async ({
  app,
  page,
}) => {
  await app.login()
  await openEntry(app, '销售采集')
  await button(app, '混扫出库').click()
  await expect(app.front.getByRole('radio', { name: customer })).toBeVisible()
  await page.goBack()
  await scan(app, box)
  await expect(page.getByText('请选择客户信息')).toBeVisible()
  await app.front.getByPlaceholder('选择销售客户').click()
  await chooseCustomer(app)
  await scan(app, demoCodes.unknown)
  await button(app, '提交').click()
  await answer(app, '删除此码')
  await expect(page.getByText('删除成功', { exact: true })).toBeVisible()
  await expectTotal(app, 0)
  await scan(app, box, demoCodes.unknown, otherBox, box)
  await answer(app, '删除此码')
  await answer(app, '确定')
  await expectTotal(app, 2)
  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).toContainText(`${demoCodes.unknown} 没有入库记录`)
  await answer(app, '删除此码')
  await expectTotal(app, 1)
  await submit(app)
  await expect(app.front.getByRole('article')).toContainText('1盒')
})

test('choosing the customer of a task again takes over its corrected address', async ({
  app,
  browser,
}) => {
  await app.open('/pages/Collect/DoChaosOutCollectTask')
  await chooseCustomer(app)
  await scan(app, box)
  await expectTotal(app, 1)

  const office = await openOnOtherPhone(app, browser)
  await office.open('/pages/Customer/Customers?DealerLevel=1')
  await card(office, customer).click()
  await choose(office, '维护')
  await choose(office, '编辑客户信息')
  await office.front.getByPlaceholder('输入联系地址').fill('和平路88号')
  await button(office, '完成编辑').click()
  await expect(card(office, customer)).toContainText('和平路88号')

  await app.open('/pages/Collect/OutCollect')
  await button(app, '继续采集').click()
  await app.front.getByPlaceholder('选择销售客户').click()
  await chooseCustomer(app)
  await expect(app.front.getByPlaceholder('联系地址')).toHaveValue('和平路88号')
})

test('the choice of customers never opens over what somebody is doing', async ({ app, page }) => {
  const begin = {
    typing: () => app.front.getByPlaceholder('收件人').fill('王小二'),
    choosing: () => app.front.getByPlaceholder('选择销售日期').click(),
  }
  for (const start of Object.values(begin)) {
    await app.open('/pages/Collect/OutCollect')
    const setting = page.waitForResponse('**/api/store/StoreSettingByKey')
    await app.injectFaults({ path: '/api/store/StoreSettingByKey', delay: 1000 })
    await button(app, '混扫出库').click()
    await start()
    await setting
    await page.waitForTimeout(1200)
    await expect(app.front.getByText('请选择经销商/客户')).toBeHidden()
  }
})

test('what is scanned or typed right before Back is in the task', async ({ app, page }) => {
  await app.open('/pages/Collect/OutCollect')
  await button(app, '混扫出库').click()
  const row = await app.front.getByRole('radio', { name: customer }).elementHandle()
  // Run all of them at once: none must wait for the one before.
  await Promise.all([
    row?.evaluate((element) => (element as HTMLElement).click()),
    scanAtOnce(app, box, otherBox),
    page.evaluate(() => history.back()),
  ])
  await expect(app.front.getByText('已扫2个码')).toBeVisible()

  await button(app, '继续采集').click()
  await app.front.getByPlaceholder('联系电话').fill('+86 139 0000 0000')
  await page.goBack()
  await expect(app.front.getByRole('article')).toContainText('13900000000')
})
