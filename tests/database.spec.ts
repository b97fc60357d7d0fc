import type { Page } from '@playwright/test'
import { demoCodes } from '../server/company/goods'
import { App, expect, test } from './harness'
import { startKillableBrowser } from './killableBrowser'
import { answer, button, openEntry, scan } from './steps'

const number = async (page: Page, label: string) =>
  Number(await page.getByLabel(label, { exact: true }).textContent())

test('every acknowledged row is there after the browser was killed', async () => {
  let acknowledged = 0

  for (let round = 0; round < 2; round++) {
    const { page, kill } = await startKillableBrowser()
    try {
      await page.goto('/tests/gallery/#Database')
      await expect(page.getByLabel('已存', { exact: true })).toHaveText(/\d/)
      expect(await number(page, '已存')).toBeGreaterThanOrEqual(acknowledged)
      await page.getByRole('button', { name: '连续写入' }).click()
      const before = acknowledged
      await expect.poll(() => number(page, '已确认')).toBeGreaterThan(before + 50)
      acknowledged = await number(page, '已确认')
    } finally {
      await kill()
    }
  }
})

test('a page reloaded again and again keeps its rows', async ({ app: { page } }) => {
  await page.goto('/tests/gallery/#Database')
  await page.getByRole('button', { name: '连续写入' }).click()
  await expect.poll(() => number(page, '已确认')).toBeGreaterThan(0)
  for (let reload = 0; reload < 5; reload++) {
    const acknowledged = await number(page, '已确认')
    await page.reload()
    await expect(page.getByLabel('已存', { exact: true })).toHaveText(/\d/)
    expect(await number(page, '已存')).toBeGreaterThanOrEqual(acknowledged)
    await page.getByRole('button', { name: '连续写入' }).click()
  }
})

test("a second window can't open the data until the first one is closed", async ({
  app,
  context,
}) => {
  await app.login()
  await openEntry(app, '生产采集')
  await expect(app.front.getByText('暂无未完成任务')).toBeVisible()
  const second = new App(await context.newPage())
  await second.page.goto('/')
  await openEntry(second, '生产采集')
  await answer(second, '知道了')
  await expect(second.front.getByText('本机数据无法打开')).toBeVisible()
  await app.page.close()
  await second.front.getByRole('button', { name: '重新加载' }).click()
  await expect(second.front.getByText('暂无未完成任务')).toBeVisible()
})

/** Overwrites the start of every database, behind the 4 KB with which its file in the browser begins. */
async function damageDatabases() {
  const root = await navigator.storage.getDirectory()
  const folder = await (await root.getDirectoryHandle('.app')).getDirectoryHandle('.opaque')
  for await (const file of folder.values() as AsyncIterable<FileSystemFileHandle>) {
    if ((await file.getFile()).size <= 4096) continue
    const writer = await file.createWritable({ keepExistingData: true })
    await writer.write({ type: 'write', position: 4096, data: new Uint8Array(4096).fill(7) })
    await writer.close()
  }
}

test('a damaged database is named, and works again after a reset', async ({ app, context }) => {
  await app.login()
  await openEntry(app, '生产采集')
  await expect(app.front.getByText('暂无未完成任务')).toBeVisible()
  const next = new App(await context.newPage())
  await next.page.goto('/stand-in/codes')
  await app.page.close()
  // The closed page may still hold the files.
  await expect(() => next.page.evaluate(damageDatabases)).toPass()

  await next.page.goto('/')
  await openEntry(next, '生产采集')
  await answer(next, '知道了')
  await expect(next.front.getByText('数据已损坏，只能在“我的”中重置缓存')).toBeVisible()
  await next.page.goBack()
  await next.page.getByRole('button', { name: /我的$/ }).click()
  await next.front.getByText('重置缓存').click()
  await answer(next, '确认')
  await expect(next.page.getByText('追溯码缓存数据已重置')).toBeVisible()
  await openEntry(next, '生产采集')
  await expect(next.front.getByText('暂无未完成任务')).toBeVisible()
})

test('users are told that the disk is full, and can go on once there is room', async ({
  app,
  context,
}) => {
  const full = new App(await context.newPage())
  const disk = await context.newCDPSession(full.page)
  await app.page.goto('/stand-in/codes')
  const { origin } = new URL(app.page.url())
  await disk.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 20_000 })
  await full.login()
  await openEntry(full, '生产采集')
  await answer(full, '知道了')
  await full.screenshot('fullDisk')
  await expect(full.front.getByText('存储空间可能已满，请清理后重试')).toBeVisible()
  await disk.send('Storage.overrideQuotaForOrigin', { origin })
  await button(full, '重新加载').click()
  await expect(full.front.getByText('暂无未完成任务')).toBeVisible()

  const [box, otherBox] = demoCodes.boxes
  const codes = full.front.getByRole('listitem')
  await full.open('/pages/Product/CreateProductStorageScanBrokenBill')
  await scan(full, box)
  await expect(codes).toHaveCount(1)
  await disk.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 20_000 })
  await scan(full, otherBox)
  await expect(full.page.getByRole('alertdialog')).toContainText('存储空间可能已满')
  await full.screenshot('fullDiskScan')
  await answer(full, '知道了')
  await expect(codes).toHaveCount(1)
  await disk.send('Storage.overrideQuotaForOrigin', { origin })
  await scan(full, otherBox)
  await expect(codes).toHaveCount(2)
})
