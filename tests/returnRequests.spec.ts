import { button } from './company/steps'
import { type App, expect, test } from './harness'
import { card, choose, colleague } from './steps'

const LIST = '/pages/Sale/RevokeApplyBills'
const bank = '清河农商银行基本户'

const sheet = ({ front }: App) => front.getByRole('dialog').last()

async function chooseFrom(app: App, field: string, row: string | RegExp = '') {
  await app.front.getByPlaceholder(field).click()
  await sheet(app).getByRole('radio', { name: row }).first().click()
}

async function balance(app: App) {
  await app.open('/pages/Company/StoreAccounts')
  const text = await card(app, bank).innerText()
  return Number(/账户余额：\s*¥?([\d.,]+)/.exec(text)?.[1].replaceAll(',', ''))
}

test('what a customer sends back is asked for within its sale, and paid once it is passed', async ({
  app,
  page,
}) => {
  await app.control({ settings: { ProductRevokeSettlementOpportunity: '1' } })
  const before = await balance(app)
  await app.open(LIST, 'xiaoshou')
  await button(app, '新增').click()
  await choose(app, '从销售单创建退货申请单')
  await sheet(app).getByRole('radio').first().click()

  const line = app.front.getByRole('article').first()
  const count = app.front.getByPlaceholder('输入退货入库数量')
  await line.getByRole('button', { name: '更改' }).click()
  await count.fill('9999')
  await button(app, '确定').click()
  await expect(app.front.getByText('退货数量大于可退数量，输入无效')).toBeVisible()
  await page.goBack()
  await expect(line).toContainText(/数量\s*0/)
  await line.getByRole('button', { name: '更改' }).click()
  await count.fill('1')
  await app.front.getByPlaceholder('输入退货入库单价').fill('90')
  await button(app, '确定').click()
  await expect(line).toContainText('¥90.00')

  await chooseFrom(app, '选择退货入库库房', '成品常温库')
  await chooseFrom(app, '选择审核的财务人员', '陆文静')
  await button(app, '提交订单').click()
  await expect(page.getByText('登记退货申请单成功')).toBeVisible()
  await expect(card(app, '待审核')).toHaveCount(1)

  await app.open(LIST, 'caiwu')
  await card(app, '待审核').click()
  await choose(app, '审核')
  await chooseFrom(app, '选择内勤角色入库人')
  await app.front.getByLabel('付款折扣').fill('10')
  await app.front.getByLabel('挂账金额').fill('20')
  await button(app, '审核完成并结算').click()
  await card(app, '待入库').click()
  await app.front.getByRole('button', { name: '详情', exact: true }).click()
  await expect(app.front).toContainText(/审核人：\s*陆文静/)
  expect(await balance(app)).toBe(before - 60)
})

test('goods come back without their sale, at the price that was agreed on last', async ({
  app,
  page,
  browser,
}) => {
  await app.control({ settings: { ProductRevokeSettlementOpportunity: '1' } })
  const before = await balance(app)
  const seller = await colleague(app, browser)
  const line = card(seller, '绿豆饼').filter({ hasText: '1箱' }).last()
  await seller.open('/pages/Sale/CreateRevokeApplyBill', 'xiaoshou')
  await seller.front.getByPlaceholder('关键字查询').fill('绿豆饼')
  await line.getByRole('spinbutton').fill('1')
  // Nobody gives goods back for less than nothing, or for an unknown price.
  await line.getByLabel('退货价').fill('-5')
  await button(seller, '核算').click()
  await button(seller, '提交订单').click()
  await expect(seller.page.getByText('请输入有效的退货价').last()).toBeVisible()
  await line.getByLabel('退货价').fill('120')
  await chooseFrom(seller, '选择客户')
  await chooseFrom(seller, '选择退货入库库房', '成品常温库')
  await chooseFrom(seller, '选择审核的财务人员', '陆文静')
  await button(seller, '提交订单').click()
  await expect(seller.page.getByText('登记退货申请单成功')).toBeVisible()

  const openAudit = async () => {
    await app.open(LIST)
    await card(app, '待审核').click()
    await choose(app, '审核')
    await chooseFrom(app, '选择内勤角色入库人')
  }
  await openAudit()
  await seller.open(LIST, 'xiaoshou')
  await card(seller, '待审核').click()
  await choose(seller, '编辑')
  await button(seller, '核算').click()
  await expect(line).toContainText('¥120.00')
  await line.getByLabel('退货价').fill('130')
  await button(seller, '提交订单').click()
  await expect(seller.page.getByText('编辑退货申请单成功')).toBeVisible()

  await button(app, '审核完成并结算').click()
  await expect(page.getByText('单据总额已变为 ¥130.00')).toBeVisible()
  expect(await balance(app)).toBe(before)
  await openAudit()
  await app.front.getByLabel('付款折扣').fill('30')
  await app.front.getByLabel('挂账金额').fill('40')
  await button(app, '审核完成并结算').click()
  await expect(card(app, '待入库')).toHaveCount(1)
  expect(await balance(app)).toBe(before - 60)
})
