import { demoCodes } from '../../server/company/goods'
import { type App, expect } from '../harness'
import { answer, button, chooseAction, openEntry, otherDevice, scan } from '../steps'

/** The customer of the smallest sale bill, which asks for two boxes of cookies. */
export const customer = '夷陵区李雅琴副食批发部'

/** A customer with two bills. The older one also asks for cakes. */
export const otherCustomer = '蜀山区'

/** Signs in and opens the list of tasks. */
export async function openTasks(app: App, account = 'demo') {
  await app.login(account)
  await openEntry(app, '销售采集')
}

export async function openBills(app: App) {
  await button(app, '线上任务').click()
  await expect(app.front).toHaveAttribute('data-path', '/pages/Collect/SyncOutCollectTask')
}

/** Takes a customer's bill, to ship it by codes or by batches. */
export async function chooseBill(app: App, way: '精确' | '批次' = '精确', name = customer) {
  await app.front.getByText(name).click()
  await app.page.getByRole('button', { name: `同步为${way}采集任务` }).click()
  await answer(app, '确认同步')
}

/** Turns the smallest sale bill into a task of this device. */
export async function takeBill(app: App) {
  await openBills(app)
  await chooseBill(app)
  await answer(app, '返回')
}

/** Opens the scanning screen of the smallest sale bill. */
export async function startShipping(app: App) {
  await openTasks(app)
  await takeBill(app)
  await button(app, '精确采集').click()
  await expectCount(app, '0/2 盒')
}

/** Ships the two boxes of cookies that the task in the list asks for. */
export async function shipBoxes(app: App) {
  await button(app, '精确采集').click()
  await expectCount(app, '0/2 盒')
  await scan(app, ...demoCodes.boxes)
  await answer(app, '知道了')
  await chooseAction(app, '任务提交')
  await button(app, '核对无误,确认提交').click()
  await answer(app, '知道了')
}

/** Opens one scanning screen for the smallest sale bill and both bills of the other customer. */
export async function startSeveral(app: App) {
  await openTasks(app)
  await openBills(app)
  const bills = app.front.getByRole('article')
  const taken = [
    bills.filter({ hasText: otherCustomer }).last(),
    bills.filter({ hasText: otherCustomer }).first(),
    bills.filter({ hasText: customer }),
  ]
  for (const [index, bill] of taken.entries()) {
    await bill.click()
    await app.page.getByRole('button', { name: '同步为精确采集任务' }).click()
    await answer(app, '确认同步')
    await answer(app, index < 2 ? '继续选择同步' : '返回')
  }
  await button(app, '批量操作').click()
  await app.front.getByText('全选').click()
  await button(app, '批量采集').click()
}

/** Withdraws the smallest sale bill from the phone that has it, as the office does. */
export async function freeBill(app: App) {
  const post = await otherDevice(app)
  const [{ BillNo }] = await app.calls('/api/collect/ProductSaleTaskMarkSync')
  await post('/api/collect/ProductSaleTaskCancleMarkSync', { BillNo })
}

/** Opens the smallest sale bill to ship it by batches. */
export async function startBatches(app: App, account?: string) {
  await openTasks(app, account)
  await openBills(app)
  await chooseBill(app, '批次')
  await answer(app, '返回')
  await button(app, '批次采集').click()
  await expectCount(app, '0/2 盒')
}

/** Takes what the smallest sale bill asks for from one batch. */
export async function takeBoxes(app: App) {
  await expectCount(app, '0/2 盒')
  await scan(app, demoCodes.boxes[0])
  await app.front.getByPlaceholder('2级数量').first().fill('2')
  await button(app, '提交配置').click()
  await expectCount(app, '2/2 盒')
}

/** Opens the scanning screen of the smallest return bill. */
export async function startReturn(app: App, account?: string) {
  await app.login(account)
  await openEntry(app, '退货采集')
  await button(app, '线上任务').click()
  await app.front.getByText('外包装受潮').click()
  await answer(app, '确认同步')
  await answer(app, '返回')
  await button(app, '精确采集').click()
  await expectCount(app, '0/2 袋')
}

/** Expects a count such as 0/2 盒: the collected packages, and those that the open line asks for. */
export const expectCount = ({ front }: App, count: string) =>
  expect(front.getByRole('button', { expanded: true }).first()).toContainText(count)

/** Adds a line with one of the company's own products, its package and the count. */
export async function addProduct(app: App, [product, size, count]: [string, string, string]) {
  await app.front.getByRole('searchbox').fill(product)
  await button(app, '搜索').click()
  // Wait for the answer, as the rows move when it arrives.
  await expect(app.front.getByRole('radio').filter({ hasNotText: product })).toHaveCount(0)
  await app.front.getByRole('radio', { name: `【禾溪谷】 ${product}` }).click()
  await app.front.getByRole('radio', { name: size }).click()
  await app.front.getByPlaceholder('填入数量').fill(count)
  await button(app, '确定').click()
}
