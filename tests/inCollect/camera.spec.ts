import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page } from '@playwright/test'
import { toDataURL } from 'qrcode'
import { expect, test } from '../harness'
import { bags, expectCount, startCollecting } from './steps'

/** Returns a film: a second of an empty table, then a trace code. It consists of JPEG pictures. */
async function film(options: object) {
  const browser = await chromium.launch(options)
  const page = await browser.newPage({ viewport: { width: 1280, height: 720 } })
  const table = await page.screenshot({ type: 'jpeg' })
  const picture = await toDataURL(`https://trace.example/t/1?c=${bags[0]}`, { scale: 10 })
  await page.setContent(`<img src="${picture}" style="margin: 100px 400px">`)
  const code = await page.screenshot({ type: 'jpeg' })
  await browser.close()
  return Buffer.concat([...Array(30).fill(table), ...Array(60).fill(code)])
}

const withCamera = test.extend({
  launchOptions: [
    async ({ launchOptions }, use) => {
      const folder = await mkdtemp(join(tmpdir(), 'film-'))
      const file = join(folder, 'code.mjpeg')
      await writeFile(file, await film(launchOptions))
      const camera = [
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
        `--use-file-for-fake-video-capture=${file}`,
      ]
      await use({ ...launchOptions, args: camera })
      await rm(folder, { recursive: true })
    },
    { scope: 'worker' },
  ],
})

withCamera('the camera collects a code, unless it is given up', async ({ app, page }) => {
  const camera = page.getByRole('dialog', { name: '扫码' })
  await startCollecting(app)
  await app.front.getByText('扫描', { exact: true }).click()
  await camera.getByRole('button', { name: '取消' }).click()
  await expect(camera).toBeHidden()
  await app.front.getByText('扫描', { exact: true }).click()
  await expectCount(app, '1/9')
  await expect(camera).toBeHidden()
  await expect(app.front.getByText(bags[0])).toBeVisible()
})

withCamera('the camera works again after its reader got lost', async ({ app, page }) => {
  const camera = page.getByRole('dialog', { name: '扫码' })
  await startCollecting(app)
  await page.route(/zxing_reader/, (route) => route.abort())
  await app.front.getByText('扫描', { exact: true }).click()
  await expect(camera).toContainText('无法打开摄像头')
  await page.unroute(/zxing_reader/)
  await camera.getByRole('button', { name: '取消' }).click()
  await app.front.getByText('扫描', { exact: true }).click()
  await expectCount(app, '1/9')
})

async function askForCode(page: Page) {
  await page.goto('/tests/gallery/#Scans')
  await page.locator('.van-field__right-icon').click()
  return page.getByPlaceholder('扫码或录入')
}

withCamera('a form that asks for a code gets the next one from the camera', async ({ page }) => {
  await expect(await askForCode(page)).toHaveValue(bags[0])
})

test('without a camera, a USB scanner can answer', async ({ app, page }) => {
  const field = await askForCode(page)
  await expect(page.getByText('无法打开摄像头')).toBeVisible()
  await app.scan(bags[1])
  await expect(field).toHaveValue(bags[1])
})
