import type { Page } from '@playwright/test'
import { expect, test } from './harness'

/** Makes the status bar as high as on a phone with a notch. */
async function showClock(page: Page) {
  const phone = await page.context().newCDPSession(page)
  await phone.send('Emulation.setSafeAreaInsetsOverride', { insets: { top: 47, bottom: 34 } })
}

test('nothing is hidden under the status bar', async ({ app, page }) => {
  await showClock(page)
  await page.goto('/tests/gallery/#PopupList')
  const top = async (name: string) =>
    (await app.front.getByRole('button', { name }).boundingBox())?.y
  const isClear = (name: string) => expect.poll(() => top(name)).toBeGreaterThanOrEqual(47)
  await isClear('返回')
  await page.getByText('分页列表').click()
  await expect(page.locator('.card:visible')).toHaveCount(10)
  await isClear('关闭')
})

test('the field that the keyboard writes to stays above it', async ({ page }) => {
  await page.goto('/')
  const password = page.getByPlaceholder('请输入您的登录密码')
  await password.click()
  await page.setViewportSize({ width: 390, height: 300 })
  await expect(password).toBeInViewport({ ratio: 1 })
})

test('a web view that is too old says so', async ({ page }) => {
  await page.addInitScript(() => Reflect.deleteProperty(Array.prototype, 'flat'))
  await page.goto('/')
  await expect(page.getByText('系统的网页组件版本过低')).toBeVisible()
})
