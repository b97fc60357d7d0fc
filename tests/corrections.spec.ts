import type { LedgerEntry } from '../server/company/goods'
import { openingCode } from '../server/company/goods'
import { expect, test } from './harness'
import { label } from './inCollect/steps'
import { customer, expectCount, startShipping } from './outCollect/steps'
import { answer, button, chooseInNotice, openEntry, openOnOtherPhone, scan } from './steps'

const box = openingCode(0, 0, 2)

test('a box in a carton gets a new code, also when the answer is lost', async ({ app, page }) => {
  // The old code lies in an unfinished shipment.
  await startShipping(app)
  await scan(app, box)
  await expectCount(app, '1/2 盒')
  for (const _ of ['scanning', 'list']) await page.goBack()
  await openEntry(app, '包装替换')
  await scan(app, openingCode(0, 0, 1, 40))
  await expect(page.getByText('当前数码信息未记录到生产任务中')).toBeVisible()
  await scan(app, box, label(3, 7))
  await expect(page.getByText('替换码无效，与原产品信息不匹配')).toBeVisible()
  await scan(app, label(2, 7))
  await expect(app.front.getByText(label(2, 7))).toBeVisible()
  await app.screenshot('packageReplace')

  await app.injectFaults({ path: '/api/TraceCode/PacakgeReplace', loseReply: true })
  await button(app, '提交包装替换请求').click()
  await answer(app, '确定替换')
  await chooseInNotice(app, '去核对')
  await expect(app.front.getByText('已报损')).toBeVisible()
  await page.goBack()
  await chooseInNotice(app, '已生效')
  await expect(page.getByRole('alertdialog')).toContainText(`销售采集 ${customer}`)
  await app.screenshot('replacedInTask')
  await answer(app, '好的')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Tabbar/Application')

  const { state } = await app.control({ state: 'ledger' })
  const codes = state as Record<string, LedgerEntry>
  expect(codes[openingCode(0, 0, 1)].PCode).toBe(label(2, 7))
  expect(codes[label(2, 7)].PCode).toBe(openingCode(0, 0, 3))
  expect(await app.calls('/api/TraceCode/PacakgeReplace')).toHaveLength(1)
})

test('broken goods are scanned into a list and written off', async ({ app, browser, page }) => {
  await app.login()
  await openEntry(app, '产品报损')
  await scan(app, box, openingCode(0, 1, 1))
  // Earlier, the app would say that the first code is still being looked up.
  await expect(app.front.getByText('已扫描 2 个')).toBeVisible()
  await scan(app, box)
  await expect(page.getByText('当前数码已在清单列表中')).toBeVisible()
  await expect(app.front.getByText('已扫描 2 个')).toBeVisible()
  await page.goBack()
  await answer(app, '暂不退出')
  await app.front.getByRole('button', { name: '移出清单' }).first().click()
  await app.screenshot('breakage')

  const SUBMIT = '/api/Bill/CreateProductStorageBreakageBillFromCodes'
  const lookUp = '/api/TraceCode/QueryCodeInfo'
  await app.injectFaults({ path: SUBMIT, loseReply: true }, { path: lookUp, loseRequest: true })
  await button(app, '提交').click()
  await expect(page.getByText('未收到服务器答复')).toBeVisible()
  await scan(app, openingCode(0, 1, 2))
  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).toContainText('货物已报损')
  await answer(app, '知道了')
  await expect(app.front.getByText('已扫描 1 个')).toBeVisible()

  const other = await openOnOtherPhone(app, browser)
  await other.open('/pages/Collect/CollectProductBreakage')
  await expect(other.front.getByText('请扫描报损的包装二维码')).toBeVisible()
  for (const phone of [app, other]) await scan(phone, openingCode(0, 3, 2))
  await button(other, '提交').click()
  await answer(other, '好的')
  await button(app, '提交').click()
  await expect(page.getByRole('alertdialog')).toContainText('已报损')
  await answer(app, '删除此码')
  await expect(app.front.getByText('已扫描 1 个')).toBeVisible()
  await button(app, '提交').click()
  await answer(app, '好的')
  const sent = await app.calls(SUBMIT)
  expect([sent[0], sent[3]]).toEqual([{ Codes: [box] }, { Codes: [openingCode(0, 1, 2)] }])
})
