import { expect, test } from '../harness'

const pictures = ['1.png', '2.png'].map((name) => ({
  name,
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
    'base64',
  ),
}))

test('a form is saved with all its pictures, also with one that failed at first', async ({
  app,
  page,
}) => {
  await app.injectFaults({ path: '/img/upload', refuse: { code: -1, text: '磁盘已满' } })
  await page.goto('/tests/gallery/#PickersAndPictures')
  const save = app.front.getByRole('button', { name: '保存' })
  await page.locator('input[type=file]').setInputFiles(pictures)
  await save.click()
  await expect(page.getByText('有图片上传失败，请重新上传或删除')).toBeVisible()

  await app.front.getByText('上传失败，点击重试').click()
  await save.click()
  await expect(page.getByText('已保存2张图片')).toBeVisible()
  await expect(app.front).toHaveAttribute('data-path', '/')
})

test('a picture is shown full screen and saved from there; Back closes one thing at a time', async ({
  app,
  page,
}) => {
  await page.goto('/tests/gallery/#PickersAndPictures')
  await page.locator('input[type=file]').setInputFiles(pictures)
  await app.front.locator('.pictures img').nth(1).click()
  const preview = app.front.locator('.van-image-preview')
  await expect(preview).toContainText('2 / 2')

  const saveToPhone = page.getByRole('button', { name: '保存到手机' })
  await preview.click({ button: 'right' })
  await expect(saveToPhone).toBeVisible()
  await page.goBack()
  await expect(saveToPhone).toBeHidden()
  await expect(preview).toBeVisible()

  await preview.click({ button: 'right' })
  const saved = page.waitForEvent('download')
  await saveToPhone.click()
  expect((await saved).suggestedFilename()).toMatch(/\.png$/)
  await expect(preview).toBeHidden()

  await app.front.locator('.pictures img').first().click()
  await page.goBack()
  await expect(preview).toBeHidden()
  await expect(app.front).toHaveAttribute('data-path', '/PickersAndPictures')
})

test('a photo is made smaller before it is sent', async ({ app, page }) => {
  await page.goto('/tests/gallery/#PickersAndPictures')
  const photo = await page.evaluate(() => {
    const canvas = document.createElement('canvas')
    canvas.width = 4000
    canvas.height = 3000
    canvas.getContext('2d')?.fillRect(100, 100, 2000, 1000)
    return canvas.toDataURL('image/jpeg').split(',')[1]
  })
  await page
    .locator('input[type=file]')
    .setInputFiles({ name: '1.jpg', mimeType: 'image/jpeg', buffer: Buffer.from(photo, 'base64') })
  const stored = app.front.locator('.pictures img')
  await expect(stored).toHaveJSProperty('naturalWidth', 1600)
  await expect(stored).toHaveJSProperty('naturalHeight', 1200)
})
