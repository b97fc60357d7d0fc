import { expect, test } from './harness'

test('a notice counts as read only once the server has taken it', async ({ app, page }) => {
  const READ = '/api/Customer/ReadStoreNotic'
  await app.login('xiaoshou')
  await app.front.getByRole('button', { name: '通知' }).click()
  const notice = app.front.getByRole('article').filter({ hasText: '产品调拨申请待处理' }).first()
  await expect(notice).toContainText('未读')

  await app.injectFaults({ path: READ, refuse: { code: -1, text: '通知服务繁忙' } })
  await notice.click()
  await expect(page.getByText('通知服务繁忙')).toBeVisible()
  await expect(notice).toContainText('未读')
  // Nothing is said of changes, as the user only wants to read.
  await app.injectFaults({ path: READ, loseRequest: true })
  await notice.click()
  await expect(page.getByText('网络错误', { exact: true })).toBeVisible()
  await notice.click()
  await expect(app.front.getByText('产品调拨申请详单')).toBeVisible()
  await page.goBack()
  await expect(notice).not.toContainText('未读')
  expect(await app.calls(READ)).toHaveLength(3)
})
