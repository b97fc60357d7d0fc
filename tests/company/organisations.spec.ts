import { expect, test } from '../harness'
import { answer, choose, openEntry } from '../steps'
import { buttonWith } from './steps'

test('a new organisation is listed immediately, and sees the dealers linked to it', async ({
  app,
  page,
}) => {
  const cards = app.front.getByRole('article')
  await app.login('jituan')
  await buttonWith(app, '关闭').click()
  await page.getByRole('button', { name: '应用' }).click()
  await buttonWith(app, '企业资料').click()
  await app.front.getByText('组织信息').click()
  await buttonWith(app, '新增').click()
  await app.front.getByPlaceholder('请输入组织名称').fill('西塘配货中心')
  await app.front.getByRole('radio', { name: '配货中心' }).click()
  await app.front.getByPlaceholder('选择销售区域').click()
  await app.front.getByRole('checkbox', { name: '四川省' }).click()
  await buttonWith(app, '关闭').click()
  await buttonWith(app, '确认创建').click()
  await expect(page.getByText('组织创建成功')).toBeVisible()

  const centre = cards.filter({ hasText: '西塘配货中心' })
  await expect(centre).toContainText('四川省')
  await expect(centre).not.toContainText('undefined')
  await centre.click()
  await choose(app, '关联经销商')
  await expect(cards.first()).toContainText('区域关联:四川省')
  const byRegion = await cards.count()
  await buttonWith(app, '新增').click()
  const dealer = app.front.getByRole('checkbox').first()
  const name = (await dealer.locator('strong').textContent()) ?? ''
  await dealer.click()
  await page.goBack()
  await answer(app, '暂不离开')
  await app.front.getByPlaceholder('关键字查询').fill('四川省')
  await buttonWith(app, '搜索').click()
  await expect(dealer).toContainText('四川省')
  await buttonWith(app, '提交关联配置').click()
  const linked = cards.filter({ hasText: name })
  await expect(linked).toContainText('独立关联')
  await linked.click()
  await choose(app, '解除关联关系')
  await answer(app, '确定解除')
  await expect(linked).toHaveCount(0)
  await expect(cards).toHaveCount(byRegion)

  await page.goBack()
  await expect(centre).toBeVisible()
  await page.goBack()
  await openEntry(app, '库房管理')
  await app.front.getByPlaceholder('选择组织').click()
  await expect(app.front.getByText('西塘配货中心')).toBeVisible()
  for (const _ of ['chooser', 'page']) await page.goBack()
  await page.getByRole('button', { name: '首页' }).click()
  await expect(app.front.getByText('请选择默认操作组织')).toBeHidden()
})
