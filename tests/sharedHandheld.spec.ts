/*
 * Checks that two users of one handheld keep their own unsent work when their logins expire.
 * `kinds` describes the ways to collect codes as steps, and the loop at the end runs the same
 * story for each. One user collects until the login ends at the booking, a colleague does the same
 * with a damage report, and then both come back to find their codes. `expireDuring` ends a login
 * and signs in the next user, so its calls mark the changes of hands.
 */
import { demoCodes, openingCode } from '../server/company/goods'
import { type App, expect, test } from './harness'
import { bags, boxes, carton, choosePlan, cookies } from './inCollect/steps'
import { chooseBill, openBills, takeBill, takeBoxes } from './outCollect/steps'
import { answer, button, choose, chooseAction, chooseFrom, openEntry, scan } from './steps'

/** A way to collect codes, beginning at Home. */
interface Kind {
  /** Opens a new task or bill, and collects for it. */
  start(app: App): Promise<unknown>
  /**
   * Finds the task that `start` left, again from Home but after other logins.
   */
  reopen(app: App): Promise<unknown>
  /** What shows then that no code is missing. */
  kept: string
  /** Collects the rest. */
  finish?(app: App): Promise<unknown>
  /** Has the servers check the goods, and shows them for confirmation. */
  check?(app: App): Promise<unknown>
  /** Books the goods. */
  book(app: App): Promise<unknown>
}

const customer = '江夏区王秀英食品商行'
const [box, otherBox] = demoCodes.boxes
/**
 * Stays unsent in the colleague's report to the end of the test.
 */
const colleaguesCarton = openingCode(2, 1, 3)
const [carton1, carton2] = demoCodes.withDealers

/**
 * Returns a step instead of running it, so it can be put into a kind as it is.
 */
const tap = (name: string) => (app: App) => button(app, name).click()
const submitInMenu = (app: App) => chooseAction(app, '任务提交')
const confirmation = (app: App) => button(app, '核对无误,确认提交')
const confirm = (app: App) => confirmation(app).click()
const goOn =
  (entry: string, name = '继续采集') =>
  async (app: App) => {
    await openEntry(app, entry)
    await button(app, name).click()
  }
const openBill = (entry: string, way: string) => async (app: App) => {
  await openEntry(app, '产品及库存', entry)
  await button(app, '新增').click()
  await choose(app, way)
}

/**
 * The keys become titles of tests. Where `start` collects everything, `finish` is left out; where
 * booking needs no confirmation of checked goods, `check` is.
 */
const kinds: Record<string, Kind> = {
  production: {
    async start(app) {
      await openEntry(app, '生产采集')
      await button(app, '同步线上任务').click()
      await choosePlan(app, cookies)
      await button(app, '确认创建').click()
      await answer(app, '返回')
      await button(app, '开始采集').click()
      // A box follows its three bags, and the carton its two boxes: 6 + 2 + 1 = 9 codes, the 9/9
      // below.
      await scan(app, ...bags.slice(0, 3), boxes[0], ...bags.slice(3), boxes[1], carton)
      await answer(app, '知道了')
    },
    reopen: goOn('生产采集'),
    kept: '9/9',
    book: submitInMenu,
  },
  'a shipment by codes': {
    async start(app) {
      await openEntry(app, '销售采集')
      await takeBill(app)
      await button(app, '精确采集').click()
      await scan(app, box, otherBox)
      await answer(app, '知道了')
    },
    reopen: goOn('销售采集'),
    kept: '2/2 盒',
    check: submitInMenu,
    book: confirm,
  },
  'a shipment by batches': {
    async start(app) {
      await openEntry(app, '销售采集')
      await openBills(app)
      await chooseBill(app, '批次')
      await answer(app, '返回')
      await button(app, '批次采集').click()
      await takeBoxes(app)
    },
    reopen: goOn('销售采集', '批次采集'),
    kept: '2/2 盒',
    book: tap('提交采集结果'),
  },
  'a mixed shipment': {
    async start(app) {
      await openEntry(app, '销售采集')
      await button(app, '混扫出库').click()
      await app.front.getByRole('radio', { name: customer }).click()
      await app.front.getByPlaceholder('收件人').fill('门卫')
      await scan(app, box)
    },
    reopen: goOn('销售采集'),
    kept: '扫码总数 1',
    async finish(app) {
      // The recipient was typed, not scanned, and has to survive the change of users as well.
      await expect(app.front.getByPlaceholder('收件人')).toHaveValue('门卫')
      await scan(app, otherBox)
    },
    check: tap('提交'),
    book: confirm,
  },
  'goods on their way to another customer': {
    async start(app) {
      await openEntry(app, '混扫批量调货')
      await chooseFrom(app, '选择客户', '夷陵区李雅琴')
      await scan(app, carton1)
    },
    reopen: (app) => openEntry(app, '混扫批量调货'),
    kept: '扫码总数 1',
    finish: (app) => scan(app, carton2),
    check: tap('提交'),
    book: confirm,
  },
  'a transfer': {
    async start(app) {
      await openBill('产品调拨', '扫码调拨')(app)
      await button(app, '创建扫码调拨任务').click()
      await app.front.getByRole('radio', { name: '南湖成品周转库' }).click()
      await expect(app.page.getByText('请开始采集')).toBeVisible()
      await scan(app, box)
    },
    async reopen(app) {
      await openBill('产品调拨', '扫码调拨')(app)
      await button(app, '继续采集').click()
    },
    kept: '扫码列表 Last 10 1',
    finish: (app) => scan(app, otherBox),
    check: tap('提交'),
    book: confirm,
  },
  'a count': {
    async start(app) {
      await openBill('产品盘点', '扫码盘点')(app)
      await scan(app, box)
    },
    reopen: openBill('产品盘点', '扫码盘点'),
    kept: '扫码列表 1',
    finish: (app) => scan(app, otherBox),
    check: tap('提交核验'),
    // Counting just two boxes leaves a shortage, which has to be confirmed separately.
    async book(app) {
      await confirm(app)
      await answer(app, '确认盘亏')
    },
  },
}

async function signIn(app: App, account: string) {
  // For a second after the notice about an expired login, the app shows no other.
  await app.page.waitForTimeout(1000)
  await app.page.getByPlaceholder('请输入您的登录账号').fill(account)
  await app.page.getByPlaceholder('请输入您的登录密码').fill('demo')
  await button(app, '登录').click()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Home')
}

/** Ends the login with the request that `act` sends, and signs in another user. */
async function expireDuring(app: App, act: Kind['book'], next: string) {
  const json = { ResCode: -1001, ResDesc: '', ResData: null }
  let acting: Promise<unknown> | undefined
  // Calls in the background would open the notice above the button that `act` taps.
  await app.page.route('**/api/**', async (route) => {
    // Requests wait here until the tap is done. So `act` must not itself wait for an answer from
    // the API, or both would wait for each other.
    await acting
    await route.fulfill({ json })
  })
  // Assigned before it is awaited, so that requests sent during the tap already find it.
  acting = act(app)
  await acting
  await answer(app, '好的')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Login')
  // Has to go before the sign-in, whose requests would otherwise get the same answer.
  await app.page.unroute('**/api/**')
  await signIn(app, next)
}

for (const [name, { start, reopen, kept, finish, check, book }] of Object.entries(kinds))
  test(`${name}: two people on one handheld lose no code when their logins expire`, async ({
    app,
    page,
  }) => {
    async function checkAll() {
      await check?.(app)
      if (check) await expect(confirmation(app)).toBeVisible()
    }
    await app.login()
    await start(app)
    // Read before the check, which may put another page in front. The notice further down has to
    // name this title.
    const title = await app.front.getByRole('heading', { level: 1 }).innerText()
    await checkAll()
    await expireDuring(app, book, 'liangdi')

    await openBill('产品报损', '扫码报损')(app)
    await scan(app, colleaguesCarton)
    await button(app, '提交核验').click()
    await expect(confirmation(app)).toBeVisible()
    await expireDuring(app, confirm, 'demo')

    // Scanned outside the task, the code is not collected; the notice has to name the task that
    // was left open.
    await scan(app, box)
    await expect(page.getByText(`此码未采集，请先打开【${title}】再扫码`)).toBeVisible()
    await reopen(app)
    await expect(app.front).toContainText(kept)
    await finish?.(app)
    await checkAll()
    await book(app)
    // The words depend on the kind, and `first` allows for several matches.
    await expect(page.getByText(/提交成功|盘点完成|调拨完成/).first()).toBeVisible()

    await expireDuring(app, () => page.reload(), 'liangdi')
    await openBill('产品报损', '扫码报损')(app)
    await expect(app.front).toContainText('扫码列表 1')
    // The colleague's confirmation was answered by the route and did not reach the servers, so the
    // report is still open with its one code.
    expect(await app.calls('/api/Collect/SubmitProductStorageScanBroken')).toEqual([])
  })
