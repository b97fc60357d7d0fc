import type { Page } from '@playwright/test'
import { App, expect, test } from './harness'
import { startKillableBrowser } from './killableBrowser'
import { openEntry } from './steps'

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

test('a second window says that it has no data, and has it once the first is closed', async ({
  app,
  context,
}) => {
  await app.login()
  await openEntry(app, '生产采集')
  await expect(app.front.getByText('暂无未完成任务')).toBeVisible()
  const second = new App(await context.newPage())
  await second.page.goto('/')
  await openEntry(second, '生产采集')
  await expect(second.front.getByText('本机数据无法打开')).toBeVisible()
  await app.page.close()
  await second.front.getByRole('button', { name: '重新加载' }).click()
  await expect(second.front.getByText('暂无未完成任务')).toBeVisible()
})
