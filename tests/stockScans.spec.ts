import { demoCodes, openingCode } from '../server/company/goods'
import { button, card, choose } from './company/steps'
import { type App, expect, test } from './harness'
import { answer, scan } from './inCollect/steps'

const [box, otherBox] = demoCodes.boxes

/** Opens a list of bills and the scanning screen for a new one. */
async function start(app: App, list: string, way: string) {
  await app.open(`/pages/${list}`)
  await button(app, '新增').click()
  await choose(app, way)
  await expect(app.front.getByText('请录入或扫码')).toBeVisible()
}

test('one box out of a full carton is written off, and nothing twice', async ({ app, page }) => {
  await start(app, 'Product/ProductStorageBroken', '扫码报损')
  await scan(app, box, demoCodes.foreign, box)
  await expect(page.getByText('重复扫码')).toBeVisible()
  await page.goBack()
  await answer(app, '继续填写')
  await button(app, '提交核验').click()
  await expect(page.getByRole('alertdialog')).toContainText('不属于本企业')
  await answer(app, '删除此码')
  await app.screenshot('breakageScan')
  await button(app, '提交核验').click()
  await expect(card(app, '核桃桃酥')).toContainText(/1盒.*实时库存/)
  await scan(app, otherBox)
  await app.front.getByPlaceholder('填写本次报损的备注信息').fill('跌落')
  await app.screenshot('breakageFound')

  await app.order({ path: '/api/Collect/SubmitProductStorageScanBroken', lose: true })
  await button(app, '核对无误').click()
  await expect(page.getByText('未收到服务器答复')).toBeVisible()
  await button(app, '核对无误').click()
  await answer(app, '未生效，再次提交')
  await expect(page.getByText('请勿重复提交')).toBeVisible()
  await button(app, '核对无误').click()
  await answer(app, '已生效，关闭')
  await expect(card(app, '跌落')).toContainText(/0\.5\s*箱/)

  await app.open(`/pages/Collect/CodeCheck?Code=${box}`)
  await expect(app.front.getByRole('article')).toContainText('已报损')
})

test('a stock check finds just what was scanned, and the new bill takes its place', async ({
  app,
  page,
}) => {
  await start(app, 'Product/ProductStorageCheck', '扫码盘点')
  await scan(app, openingCode(2, 0, 3))
  await button(app, '托盘标记').click()
  await scan(app, openingCode(0, 0, 3))
  await button(app, '提交核验').click()
  await expect(card(app, '2箱')).toHaveCount(1)
  await app.screenshot('checkFound')
  await button(app, '核对无误').click()
  await expect(card(app, '核桃桃酥')).toContainText('盘亏')
  await page.goBack()
  await expect(card(app, '核桃桃酥').first()).toContainText(/4\s*1\s*-3/)
})
