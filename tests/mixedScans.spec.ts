import { demoCodes, openingCode } from '../server/company/goods'
import { expect, test } from './harness'
import { answer, button, openEntry, scan } from './steps'

const [first, , third] = demoCodes.withDealers
const bagOfThird = openingCode(4, 2, 1)
const buyer = '夷陵区李雅琴副食批发部'

test('goods of two dealers come back step by step and go to another customer, once', async ({
  app,
  page,
}) => {
  const TRANSFER = '/api/Collect/SubmitScanMixCodes2Transfer'
  const LOOK_UP = '/api/TraceCode/QueryCodeInfo'
  const confirm = page.getByRole('button', { name: '核对无误,确认提交' })
  await app.login()
  await openEntry(app, '采集配置')
  await app.front.getByRole('switch', { name: '位数匹配' }).click()
  await app.front.getByRole('switch', { name: '截取方向' }).click()
  await app.front.getByPlaceholder('开始位置').fill('2')
  await page.goBack()
  await openEntry(app, '混扫批量调货')
  // Each code has the prefix of its producer.
  await scan(app, `01${first}`, `01${first}`, `01${demoCodes.boxes[0]}`)
  await button(app, '小码查大码').click()
  await expect(app.front.getByText('请扫描小码')).toBeVisible()
  await scan(app, `01${bagOfThird}`)
  await expect(page.getByRole('alertdialog')).toContainText(third)
  await answer(app, '确认加入扫码列表')
  await expect(app.front.getByRole('listitem')).toHaveText([third, demoCodes.boxes[0], first])

  await button(app, '提交').click()
  await expect(page.getByText('请选择调往客户')).toBeVisible()
  await app.front.getByPlaceholder('选择客户').click()
  await app.front.getByRole('radio', { name: buyer }).click()
  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).toContainText('没有销售记录')
  await answer(app, '删除此码')
  await button(app, '提交').click()
  await expect(page.locator('section.card')).toContainText([/1\.00/, /1\.00/, /2\.00/, /总:2\.00/])
  await expect(page.getByText(`汇总后销售至【${buyer}】`)).toBeVisible()

  await app.injectFaults(
    { path: TRANSFER, loseReply: true },
    { path: LOOK_UP, calls: 2, loseRequest: true },
  )
  await confirm.click()
  await expect(page.getByText('未收到服务器答复')).toBeVisible()
  await page.reload()
  await openEntry(app, '混扫批量调货')
  // Lookups for the bag's box, right after the loss, and when the page was reopened.
  await expect.poll(() => app.calls(LOOK_UP)).toHaveLength(3)
  await expect(app.front.getByRole('listitem')).toHaveText([third, first])
  await expect(app.front.getByPlaceholder('选择客户')).toHaveValue(buyer)
  await scan(app, `01${demoCodes.withDealers[1]}`)
  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).toContainText(`货物已发往${buyer}，销售单CPXS`)
  await answer(app, '知道了')
  await expect(page.getByText('新增的内容尚未提交')).toBeVisible()
  await expect(app.front.getByRole('listitem')).toHaveText([demoCodes.withDealers[1]])
  await button(app, '提交').click()
  await confirm.click()
  await answer(app, '知道了')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Application')
  expect(await app.calls(TRANSFER)).toHaveLength(2)
})

test('the customer of goods that turn out to be booked is not kept for the next ones', async ({
  app,
  page,
}) => {
  const address = '/pages/Collect/DoScanMixCodes2Transfer'
  const customer = app.front.getByPlaceholder('选择客户')
  await app.open(address)
  await scan(app, first)
  await customer.click()
  await app.front.getByRole('radio', { name: buyer }).click()
  await button(app, '提交').click()
  await app.injectFaults(
    { path: '/api/Collect/SubmitScanMixCodes2Transfer', loseReply: true },
    { path: '/api/TraceCode/QueryCodeInfo', loseRequest: true },
  )
  await page.getByRole('button', { name: '核对无误,确认提交' }).click()
  await expect(page.getByText('未收到服务器答复')).toBeVisible()
  await app.open(address)
  await expect(page.getByText(`已登记：货物已发往${buyer}`)).toBeVisible()
  await expect(customer).toHaveValue('')
})
