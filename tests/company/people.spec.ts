import { type App, expect, test } from '../harness'
import { answer, card, choose, openOnOtherPhone } from '../steps'
import { buttonWith } from './steps'

async function openMenu(app: App, name: string) {
  await app.page.getByRole('button', { name: '应用' }).click()
  await buttonWith(app, name).click()
}

const tick = ({ front }: App, name: string) => front.getByText(name, { exact: true }).click()

test('new staff have the rights of their role until it is taken away', {
  tag: '@twice',
}, async ({ app, browser }) => {
  await app.control({ settings: { PwdSecurityLevel: '3' } })
  await app.login()
  await openMenu(app, '企业资料')
  await app.front.getByText('角色信息').click()
  const roles = app.page
  await buttonWith(app, '新增').click()
  const name = roles.getByPlaceholder('角色名称,不可重复')
  await name.fill('巡检,质检')
  await answer(app, '确认添加')
  await expect(roles.getByText('名称中不能有逗号')).toBeVisible()
  await name.fill('仓管')
  await answer(app, '确认添加')
  await expect(roles.getByText('已存在')).toBeVisible()
  await expect(name).toHaveValue('仓管')
  await name.fill('巡检')
  await answer(app, '确认添加')
  await expect(roles.getByText('新增角色成功')).toBeVisible()

  const role = app.front.locator('header').filter({ hasText: '巡检' })
  const openRights = async () => {
    const list = app.front.locator('main')
    // People are only rendered as the list is scrolled, which moves the role further down.
    await expect(async () => {
      await list.evaluate((element) => element.scrollTo(0, element.scrollHeight))
      await expect(role).toBeVisible({ timeout: 300 })
    }).toPass()
    await role.getByRole('button', { name: '权限' }).click()
  }
  const saveRights = async () => {
    await buttonWith(app, '保存[巡检]').click()
    await answer(app, '确')
    await expect(app.page.getByText('保存成功')).toBeVisible()
    await app.page.goBack()
    await expect(app.front).toHaveAttribute('data-path', '/pages/Company/Roles')
  }
  await openRights()
  await app.front.getByLabel('展开入出采集').click()
  await tick(app, '溯源查询')
  await tick(app, '采集配置')
  await saveRights()
  await app.page.goBack()
  await app.front.getByText('员工信息').click()

  await buttonWith(app, '新增').click()
  await app.front.getByPlaceholder('请输入员工姓名').fill(' ')
  await app.front.getByPlaceholder('请输入员工手机号码').fill('1390000')
  await buttonWith(app, '确认创建').click()
  await expect(app.front.getByText('手机号码不正确')).toBeVisible()
  await expect(app.front.getByText('必填项不可为空')).toBeVisible()
  await app.front.getByPlaceholder('请输入员工姓名').fill('苏小满 ')
  await app.front.getByPlaceholder('请输入员工手机号码').fill('+86 137 0000 0001')
  await buttonWith(app, '确认创建').click()
  await app.front.getByPlaceholder('关键字查询').fill('苏小满')
  await buttonWith(app, '搜索').click()
  await card(app, '苏小满').click()
  await choose(app, '配置角色')
  await buttonWith(app, '巡检').click()
  await buttonWith(app, '保存').click()
  await answer(app, '确')
  await expect(card(app, '苏小满')).toContainText('巡检')

  await card(app, '苏小满').click()
  await choose(app, '创建账号')
  const password = app.front.getByPlaceholder('输入初始密码')
  await expect(app.front.getByText('3,必须包含不少于3位数字')).toBeVisible()
  await password.fill('Abc')
  await app.page.goBack()
  await card(app, '苏小满').click()
  await choose(app, '创建账号')
  await expect(password).toHaveValue('')
  await password.fill('Abc123( ')
  await buttonWith(app, '完成添加').click()
  await expect(app.page.getByText('首尾不能有空格')).toBeVisible()
  await password.fill('Abc12(')
  await buttonWith(app, '完成添加').click()
  await expect(app.page.getByText('请按照规范设置密码')).toBeVisible()
  await expect(password).toHaveAttribute('type', 'password')
  await password.fill('Abc123(')
  await buttonWith(app, '完成添加').click()
  await expect(app.page.getByText('员工登录密码设置成功')).toBeVisible()

  const phone = await openOnOtherPhone(app, browser)
  await phone.login('13700000001', 'Abc123(')
  await phone.page.getByRole('button', { name: '应用' }).click()
  const entries = phone.front.locator('.entries').getByRole('button')
  await expect(entries).toHaveText(['溯源查询', '采集配置'])

  await app.page.goBack()
  await app.front.getByText('角色信息').click()
  await openRights()
  await app.front.getByLabel('展开入出采集').click()
  await tick(app, '采集配置')
  await saveRights()
  await phone.page.reload()
  await phone.page.getByRole('button', { name: '应用' }).click()
  await expect(entries).toHaveText(['溯源查询'])

  await app.page.goBack()
  await app.front.getByText('员工信息').click()
  await app.front.getByPlaceholder('关键字查询').fill('苏小满')
  await buttonWith(app, '搜索').click()
  await card(app, '苏小满').click()
  await choose(app, '员工离职')
  await answer(app, '确')
  await expect(app.front.getByText('查无数据')).toBeVisible()
  await phone.page.reload()
  await expect(phone.page.getByRole('alertdialog')).toContainText('登录凭证已失效')
})

test('a role given by a colleague stays when another is given from an outdated list', async ({
  app,
  browser,
}) => {
  const phone = await openOnOtherPhone(app, browser)
  await phone.open('/pages/Company/Staffs')
  await expect(card(phone, '韩大海')).toContainText('仓管')
  await app.open('/pages/Company/Roles')
  const give = async (who: App, role: string) => {
    await buttonWith(who, role).click()
    await buttonWith(who, '保存').click()
    await answer(who, '确')
    await expect(who.page.getByText('员工角色更改成功')).toBeVisible()
  }
  const giveInList = async (role: string) => {
    await card(phone, '韩大海').click()
    await choose(phone, '配置角色')
    await give(phone, role)
  }
  await expect(buttonWith(app, '韩大海')).toHaveCount(1)
  await giveInList('采购')
  await buttonWith(app, '韩大海').click()
  await give(app, '销售')
  await giveInList('生产')
  await expect(card(phone, '韩大海')).toContainText('仓管,采购,生产,销售')
})

test('a role that was given without an answer can be taken back at once', async ({ app, page }) => {
  const path = '/api/Store/ModifyStaffRoles'
  await app.open('/pages/Company/Roles')
  await buttonWith(app, '韩大海').click()
  await app.injectFaults({ path, loseReply: true })
  for (const result of ['未收到服务器答复', '员工角色更改成功']) {
    await buttonWith(app, '财务').click()
    await buttonWith(app, '保存').click()
    await answer(app, '确')
    await expect(page.getByText(result)).toBeVisible()
  }
  const [given, takenBack] = (await app.calls(path)).map(({ RoleIDs }) => RoleIDs.split(','))
  expect(given.filter((id) => !takenBack.includes(id))).toHaveLength(1)
})

test('a colleague gets another staff number, and unknown fields stay empty', {
  tag: '@twice',
}, async ({ app, page }) => {
  await app.open('/pages/Company/Staffs')
  await card(app, '韩大海').click()
  await choose(app, '员工编辑')
  await app.front.getByPlaceholder('请输入员工工号').fill('K017')
  await buttonWith(app, '保存编辑').click()
  await expect(page.getByText('编辑员工信息成功')).toBeVisible()
  await expect(card(app, '韩大海')).toContainText('K017')
  const [{ StaffBirthday, StaffHeadImg }] = await app.calls('/api/Store/EditStoreStaff')
  expect(StaffBirthday).toMatch(/^\d{4}-\d\d-\d\d$/)
  expect(StaffHeadImg).toBe('')
})

test('administrators keep their role when they get another', async ({ app }) => {
  await app.open('/pages/Company/Roles')
  await buttonWith(app, '沈清和').click()
  await expect(buttonWith(app, '超级管理员')).toHaveCount(0)
  await buttonWith(app, '财务').click()
  await buttonWith(app, '保存').click()
  await answer(app, '确')
  await expect(buttonWith(app, '沈清和')).toHaveCount(2)
  expect(await app.calls('/api/Store/ModifyStaffRoles')).toMatchObject([{ RoleIDs: '1,3' }])
})

test('users are warned before changing a role that the app needs', async ({ app, page }) => {
  await app.open('/pages/Company/Roles')
  const role = app.front.locator('header').filter({ hasText: '仓管' })
  await role.getByRole('button', { name: '删除' }).click()
  await expect(page.getByRole('alertdialog')).toContainText('没有这个名称的角色时')
  await answer(app, '取消')
  await role.getByRole('button', { name: '重命名' }).click()
  await expect(page.getByRole('alertdialog')).toContainText('没有这个名称的角色时')
  expect(await app.calls('/api/Store/DeleteStoreRole')).toEqual([])
})

test('users who change the rights of their own role sign in again to the new menu', async ({
  app,
}) => {
  await app.login('weihu')
  await openMenu(app, '企业资料')
  await app.front.getByText('角色信息').click()
  await buttonWith(app, '权限').first().click()
  await tick(app, '供应链')
  await buttonWith(app, '保存[管理]').click()
  await answer(app, '确')
  await expect(app.front).toHaveAttribute('data-path', '/pages/Login')
  await openMenu(app, '企业资料')
  await expect(buttonWith(app, '供应链')).toHaveCount(0)
})
