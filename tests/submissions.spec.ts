import type { LedgerEntry } from '../server/company/goods'
import { demoCodes, openingCode } from '../server/company/goods'
import type { Path } from '../src/records'
import { type App, expect, test } from './harness'
import { answer, button, otherDevice, scan } from './steps'

const customer = '江夏区王秀英食品商行'
const warehouse = '南湖成品周转库'
const [box, otherBox] = demoCodes.boxes

const chooseIn = async ({ front }: App, field: string, name: string) => {
  await front.getByPlaceholder(field).click()
  await front.getByRole('radio', { name }).click()
}

interface Road {
  path: Path
  /** Scans the goods and opens the page that submits them. */
  collect: (app: App) => Promise<unknown>
  /** Name of the button that checks the goods. */
  check?: string
  /** What the user is told about goods that were booked. */
  seen: string
}

const roads: Record<string, Road> = {
  'a mixed shipment': {
    path: '/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver',
    async collect(app) {
      await app.open('/pages/Collect/OutCollect')
      await button(app, '混扫出库').click()
      await app.front.getByRole('radio', { name: customer }).click()
      await scan(app, box, otherBox)
      await app.page.goBack()
    },
    seen: `货物已发往${customer}，销售单CPXS`,
  },
  'a mixed return': {
    path: '/api/Collect/SubmitProductStorageRevokeCollectTask',
    async collect(app) {
      await app.open('/pages/Collect/ProductRevokeInCollect')
      await button(app, '混扫入库').click()
      await chooseIn(app, '选择退货客户', customer)
      await chooseIn(app, '选择退货入库库房', '成品常温库')
      await scan(app, ...demoCodes.soldBags)
      await button(app, '保存').click()
    },
    seen: '货物已退回成品常温库，单据CPTH',
  },
  'a transfer': {
    path: '/api/Collect/SubmitProductStorageScanTransfer',
    async collect(app) {
      await app.open('/pages/Product/ProductStorageScanTransferTask')
      await button(app, '创建扫码调拨任务').click()
      await app.front.getByRole('radio', { name: warehouse }).click()
      await expect(app.page.getByText('请开始采集')).toBeVisible()
      await scan(app, box, otherBox)
      await app.page.goBack()
    },
    seen: `货物已调入${warehouse}`,
  },
  'goods of dealers that are sold on': {
    path: '/api/Collect/SubmitScanMixCodes2Transfer',
    async collect(app) {
      await app.open('/pages/Collect/DoScanMixCodes2Transfer')
      await chooseIn(app, '选择客户', customer)
      await scan(app, demoCodes.withDealers[1], demoCodes.withDealers[2])
    },
    seen: `货物已发往${customer}，销售单CPXS`,
  },
  'goods of several dealers that come back': {
    path: '/api/Collect/SubmitScanMixCodesReturnIn',
    async collect(app) {
      await app.open('/pages/Collect/DoMixScanReturnIn')
      await chooseIn(app, '选择退货入库库房', '成品常温库')
      await scan(app, demoCodes.withDealers[1], demoCodes.withDealers[2])
    },
    seen: '货物已退回成品常温库，单据CPTH',
  },
  'broken goods': {
    path: '/api/Collect/SubmitProductStorageScanBroken',
    async collect(app) {
      await app.open('/pages/Product/CreateProductStorageScanBrokenBill')
      await expect(app.front.getByText('请录入或扫码')).toBeVisible()
      await scan(app, box, otherBox)
    },
    check: '提交核验',
    seen: '货物已报损',
  },
}

for (const [name, road] of Object.entries(roads))
  test(`${name}: booked once, even if a request is lost and the next one is slow`, async ({
    app,
    page,
  }) => {
    const { path } = road
    const check = button(app, road.check ?? '提交')
    const book = app.front.getByRole('button', { name: '核对无误,确认提交' })
    await road.collect(app)
    await app.injectFaults({ path, loseRequest: true }, { path, postpone: true })
    for (const sent of [1, 2]) {
      await check.click()
      await book.click()
      await expect.poll(() => app.calls(path)).toHaveLength(sent)
      await expect(book).toBeHidden()
    }
    await check.click()
    await expect(book).toBeVisible()
    await app.control({ runPostponed: true })
    await book.click()
    await expect(page.getByRole('alertdialog')).toContainText(road.seen)
    await app.screenshot('booked')
    await answer(app, '知道了')
    await expect(check).toBeHidden()
    expect(await app.calls(path)).toHaveLength(3)
  })

test('a slow booking is recorded when it is answered, even if the user has stopped waiting', async ({
  app,
  page,
}) => {
  const { path, collect } = roads['a mixed shipment']
  await collect(app)
  await app.injectFaults({ path, delay: 8000 })
  await button(app, '提交').click()
  await button(app, '核对无误,确认提交').click()
  await page.getByRole('button', { name: '不再等待' }).click()
  await expect(app.front.getByText('上次提交未收到答复')).toBeVisible()
  await app.screenshot('left')
  await expect(page.getByText('已登记：')).toBeVisible()
  await expect(page.getByText('暂无未完成任务')).toBeVisible()
  expect(await app.calls(path)).toHaveLength(1)
})

test('if a colleague returns one of five bags after a lost request, the other four can still be returned', async ({
  app,
  page,
}) => {
  const bags = [0, 1, 2, 3, 4].map((number) => openingCode(4, 0, 1, number))
  const [taken] = bags
  await app.open('/pages/Collect/ProductRevokeInCollect')
  await button(app, '混扫入库').click()
  await chooseIn(app, '选择退货客户', customer)
  await chooseIn(app, '选择退货入库库房', '成品常温库')
  await scan(app, ...bags)
  await app.injectFaults({
    path: '/api/Collect/SubmitProductStorageRevokeCollectTask',
    loseRequest: true,
  })
  await button(app, '提交').click()
  await button(app, '核对无误,确认提交').click()
  await expect(app.front.getByText('上次提交未收到答复')).toBeVisible()
  await app.screenshot('unanswered')

  const post = await otherDevice(app)
  const flow = await post('/api/Collect/CheckReturnInScanMixCodes', { Codes: [{ Code: taken }] })
  const place = { WarehouseID: 405, WarehouseName: '成品常温库' }
  await post('/api/Collect/SubmitScanMixCodesReturnIn', { ...flow, ...place })

  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).toContainText(`${taken} 没有销售记录`)
  await answer(app, '删除此码')
  await expect(app.front.getByText('已扫4个码')).toBeVisible()
  await button(app, '提交').click()
  await button(app, '核对无误,确认提交').click()
  await answer(app, '知道了')
  const ledger = (await app.control({ state: 'ledger' })).state as Record<string, LedgerEntry>
  const bills = bags.map((bag) => ledger[bag].BillNo)
  expect(bills.filter((bill) => bill === bills[1])).toHaveLength(4)
  expect(bags.map((bag) => ledger[bag].Status)).toEqual([1, 1, 1, 1, 1])
})

test('a transfer that never arrived goes on without the box that a colleague has moved', async ({
  app,
  page,
}) => {
  const path = '/api/Collect/SubmitProductStorageScanTransfer'
  await roads['a transfer'].collect(app)
  await app.injectFaults({ path, loseRequest: true })
  await button(app, '提交').click()
  await button(app, '核对无误,确认提交').click()
  await expect(app.front.getByText('上次提交未收到答复')).toBeVisible()

  const post = await otherDevice(app)
  const Codes = [{ Code: box, Stack: '0' }]
  const CodesCheckResult = await post('/api/Collect/CheckProductStorageCodes', { Codes })
  const [{ WarehouseID }] = await app.calls(path)
  await post(path, { CodesCheckResult, WarehouseID })

  await button(app, '提交').click()
  await button(app, '核对无误,确认提交').click()
  await expect(page.getByRole('alertdialog')).toContainText(`${box} 已在调入库房中`)
  await answer(app, '删除此码')
  await expect(app.front.getByText('追溯码：1')).toBeVisible()
  await button(app, '提交').click()
  await button(app, '核对无误,确认提交').click()
  await answer(app, '知道了')
  await expect(app.front.getByText('暂无未提交记录')).toBeVisible()
})

const moments: Record<string, (app: App) => Promise<unknown>> = {
  'its list opens again': (app) => app.open('/pages/Collect/OutCollect'),
  async 'the connection returns'({ page }) {
    await page.context().setOffline(true)
    await page.context().setOffline(false)
  },
}

for (const [moment, come] of Object.entries(moments))
  test(`a shipment without an answer is found out by itself when ${moment}`, async ({
    app,
    page,
  }) => {
    const { path, collect, seen } = roads['a mixed shipment']
    await collect(app)
    const lookUp = '/api/TraceCode/QueryCodeInfo'
    await app.injectFaults({ path, loseReply: true }, { path: lookUp, calls: 2, loseRequest: true })
    await button(app, '提交').click()
    await button(app, '核对无误,确认提交').click()
    await expect.poll(() => app.calls(lookUp)).toHaveLength(2)
    await come(app)
    await expect(page.getByText(`已登记：${seen}`)).toBeVisible()
    await app.screenshot('foundOut')
    await expect(page.getByText('暂无未完成任务')).toBeVisible()
    await button(app, '已完成任务').click()
    await expect(app.front.getByRole('article')).toContainText('2盒')
  })
