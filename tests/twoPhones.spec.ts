import type { LedgerEntry } from '../server/company/goods'
import { openingCode } from '../server/company/goods'
import type { Path } from '../src/records'
import { type App, expect, test } from './harness'
import {
  expectCount,
  freeBill,
  openBills,
  openTasks,
  startBatches,
  startReturn,
  takeBill,
  takeBoxes,
} from './outCollect/steps'
import {
  answer,
  button,
  card,
  choose,
  openGranted,
  openOnOtherPhone,
  otherDevice,
  scan,
} from './steps'

async function freeReturn(app: App) {
  const post = await otherDevice(app)
  const [{ BillNo }] = await app.calls('/api/collect/ProductStorageRevokeTaskMarkSync')
  await post('/api/collect/ProductStorageRevokeTaskCancleMarkSync', { BillNo })
}

interface Road {
  path: Path
  /** Takes the bill and collects goods for it, different ones in each turn. */
  collect: (app: App, account: string, turn: number) => Promise<unknown>
  check: string
  book?: string
  /** Withdraws the bill, as the office does. */
  free?: (app: App) => Promise<unknown>
  /** Opens the page where the task can be submitted again, if that is another one. */
  reopen?: (app: App) => Promise<unknown>
  /** The codes that the first phone has collected. */
  codes?: string[]
  told: RegExp
  none: string
}

const boxes = (carton: number) => [0, 1].map((number) => openingCode(0, carton, 2, number))
const cartons = (turn: number) => [
  openingCode(0, 2 * turn, 3),
  openingCode(0, 2 * turn + 1, 3),
  openingCode(2, turn, 3),
]

const roads: Record<string, Road> = {
  'a bill by codes': {
    path: '/api/Collect/CreateProductSaleOutCollectTaskFromCheckOver',
    async collect(app, account, turn) {
      await openTasks(app, account)
      await takeBill(app)
      await button(app, '精确采集').click()
      await expectCount(app, '0/2 盒')
      await scan(app, ...boxes(turn))
      await answer(app, '知道了')
    },
    check: '任务提交',
    book: '核对无误,确认提交',
    free: freeBill,
    codes: boxes(0),
    told: /销售单CPXS.*已由韩大海使用【.+】完成/,
    none: '暂无未完成任务',
  },
  'a bill by batches': {
    path: '/api/Collect/SubmitProductOutFuzzyCollectTaskInfo',
    async collect(app, account) {
      await startBatches(app, account)
      await takeBoxes(app)
    },
    check: '提交采集结果',
    free: freeBill,
    told: /销售单CPXS.*已由韩大海使用【.+】完成/,
    none: '暂无未完成任务',
  },
  'a return': {
    path: '/api/Collect/SubmitProductStorageRevokeCollectTask',
    async collect(app, account, turn) {
      await startReturn(app, account)
      await scan(app, ...[0, 1].map((bag) => openingCode(4, 0, 1, 2 * turn + bag)))
      await answer(app, '知道了')
    },
    check: '任务提交',
    book: '核对无误,确认提交',
    free: freeReturn,
    told: /退货入库单CPTH.*已由韩大海使用【.+】完成/,
    none: '暂无未完成任务',
  },
  'an application': {
    path: '/api/Collect/SubmitProductStorageScanTransfer',
    async collect(app, account, turn) {
      await openGranted(app, account)
      await expect(app.front.getByText('采集需求')).toBeVisible()
      await scan(app, ...cartons(turn))
    },
    async reopen(app) {
      await app.open('/pages/Product/ProductStorageScanTransferTask')
      await button(app, '提交').click()
      await expect(app.front.getByText('采集需求')).toBeVisible()
    },
    check: '提交',
    book: '核对无误,确认提交',
    codes: cartons(0),
    told: /调拨申请单CPDBSQ.*已由韩大海完成/,
    none: '暂无未提交记录',
  },
}

for (const [name, road] of Object.entries(roads))
  test(`${name} that another phone has fulfilled: what this one has collected isn't called booked`, async ({
    app,
    browser,
  }) => {
    const submit = async (phone: App) => {
      await button(phone, road.check).click()
      if (road.book) await button(phone, road.book).click()
    }
    await road.collect(app, 'demo', 0)
    await app.injectFaults({ path: road.path, loseRequest: true })
    await submit(app)
    await expect.poll(() => app.calls(road.path)).toHaveLength(1)
    await road.free?.(app)
    const other = await openOnOtherPhone(app, browser)
    await road.collect(other, 'cangguan', 1)
    await submit(other)
    await answer(other, '知道了')

    await road.reopen?.(app)
    await button(app, '提交').click()
    await expect(app.page.getByRole('alertdialog')).toContainText(road.told)
    await app.screenshot(`fulfilled-${road.path.split('/').pop()}`)
    if (road.codes) {
      await answer(app, '知道了')
      const ledger = (await app.control({ state: 'ledger' })).state as Record<string, LedgerEntry>
      for (const code of road.codes) expect(ledger[code].BillNo, code).toBe('')
      await button(app, '提交').click()
    }
    await answer(app, '放弃任务')
    await expect(app.front.getByText(road.none)).toBeVisible()
    expect(await app.calls(road.path)).toHaveLength(2)
  })

interface Booking {
  path: Path
  page: string
  open: (phone: App) => Promise<unknown>
  fill: (phone: App) => Promise<unknown>
  submit: string
  /** What the second phone shows of the first one's work. */
  shown: string
  /** What it says if it is submitted once more, as the same may have been entered twice. */
  refusal?: string
}

const openFirst = (text: string, action: string) => async (phone: App) => {
  await card(phone, text).first().click()
  await choose(phone, action)
}

const bookings: Record<string, Booking> = {
  'a debt of a customer': {
    path: '/api/bill/CreateSaleDebtRefundBill',
    page: '/pages/Sale/SaleBillCross?isdebt=1',
    open: openFirst('¥6,249.60', '欠账还款'),
    fill: ({ front }) => front.getByLabel('本次收款').fill('638'),
    submit: '提交收款信息',
    shown: '历史收款记录(1)',
    refusal: '请输入收款金额',
  },
  'a purchase on credit': {
    path: '/api/bill/CreatePurchaseDebtRefundBill',
    page: '/pages/Supply/PurchasebillCross',
    open: openFirst('剩余欠款', '欠账还款'),
    fill: ({ front }) => front.getByLabel('本次还款').fill('20'),
    submit: '提交还款信息',
    shown: '历史还款记录(1)',
    refusal: '请输入还款金额',
  },
  'the goods of a sale': {
    path: '/api/bill/CreateSaleRevokeBill',
    page: '/pages/Sale/SaleBills',
    open: openFirst('全麦吐司', '撤单/退货'),
    fill: ({ front }) => front.getByLabel('本次退货').fill('2'),
    submit: '登记销售退货',
    shown: '历史退货：2袋',
    refusal: '请输入有效的数量',
  },
  'the goods of an order': {
    path: '/api/bill/CreateSaleCollectTask',
    page: '/pages/Sale/CreateSaleBill',
    async open(phone) {
      await button(phone, '扫码采集').click()
      await phone.front.getByRole('button', { name: '选择订单' }).click()
      await phone.front.getByRole('radio', { name: '山楂汁 10箱' }).click()
    },
    fill: (phone) => card(phone, '山楂汁').getByLabel('数量').fill('5'),
    submit: '登记并结算',
    shown: '山楂汁 待发货：10箱 → 5箱',
  },
}

for (const [name, booking] of Object.entries(bookings))
  test(`${name}: whoever books second is shown the first booking, and nothing is sent`, async ({
    app,
    browser,
  }) => {
    const { path, page, open, fill, submit, shown, refusal } = booking
    const other = await openOnOtherPhone(app, browser)
    for (const phone of [app, other]) {
      await phone.open(page)
      await open(phone)
      await fill(phone)
    }
    await button(app, submit).click()
    await expect.poll(() => app.calls(path)).toHaveLength(1)
    await expect(app.page.getByText('成功')).toBeVisible()
    await button(other, submit).click()
    await expect(other.page.getByText('请核对后再提交')).toBeVisible()
    await expect(other.page.getByText(shown)).toBeInViewport()
    await other.screenshot(`second-${path.split('/').pop()}`)
    await answer(other, '知道了')
    if (refusal) {
      await button(other, submit).click()
      await expect(other.page.getByText(refusal)).toBeVisible()
    }
    expect(await app.calls(path)).toHaveLength(1)
  })

test("giving up a bill that another phone has taken doesn't release it", async ({ app }) => {
  const release = '/api/collect/ProductSaleTaskCancleMarkSync'
  await openTasks(app)
  await takeBill(app)
  await freeBill(app)
  const [{ BillNo }] = await app.calls(release)
  const post = await otherDevice(app)
  await post('/api/collect/ProductSaleTaskMarkSync', { BillNo, DeviceID: 'other' })
  await button(app, '精确采集').click()
  await expectCount(app, '0/2 盒')
  await app.page.goBack()
  await expect(app.front.getByText('此单已被收回或由其他设备采集')).toBeVisible()
  await app.screenshot('takenAway')
  const reads = (await app.calls('/api/bill/ProductSaleBillInfo')).length
  await button(app, '放弃').click()
  await answer(app, '确定')
  await expect.poll(() => app.calls('/api/bill/ProductSaleBillInfo')).toHaveLength(reads + 1)
  await openBills(app)
  await expect(app.front.getByRole('article').first()).toBeVisible()
  expect(await app.calls(release)).toHaveLength(1)
})

test('a task says that the office has deleted its bill, and can be given up', async ({ app }) => {
  await openTasks(app)
  await takeBill(app)
  await freeBill(app)
  const [{ BillNo }] = await app.calls('/api/collect/ProductSaleTaskMarkSync')
  const post = await otherDevice(app)
  await post('/api/bill/DelSaleBill', { BillNo })
  await button(app, '未完成任务').click()
  await expect(app.front.getByText('销售单不存在，请先与开单人核对')).toBeVisible()
  await button(app, '放弃').click()
  await answer(app, '确定')
  await expect(app.front.getByText('暂无未完成任务')).toBeVisible()
})
