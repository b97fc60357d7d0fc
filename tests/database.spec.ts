import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { readFile, rm } from 'node:fs/promises'
import { chromium, type Page } from '@playwright/test'
import { expect, test } from './harness'

/** A browser that can be killed, with files that outlive it. */
async function startBrowser(executable: string, profile: string) {
  const portFile = `${profile}/DevToolsActivePort`
  await rm(portFile, { force: true })
  const browser = spawn(
    executable,
    ['--headless', '--no-sandbox', '--remote-debugging-port=0', `--user-data-dir=${profile}`],
    { detached: true, stdio: 'ignore' },
  )
  let port = ''
  await expect(async () => {
    port = (await readFile(portFile, 'utf8')).split('\n')[0]
  }).toPass()
  const [context] = (await chromium.connectOverCDP(`http://127.0.0.1:${port}`)).contexts()
  return {
    page: await context.newPage(),
    async kill() {
      const exit = once(browser, 'exit')
      process.kill(-(browser.pid as number), 'SIGKILL')
      await exit
    },
  }
}

const number = async (page: Page, label: string) =>
  Number(await page.getByLabel(label, { exact: true }).textContent())

test('every acknowledged row is there after the browser was killed', async ({ baseURL }, info) => {
  const executable = info.project.use.launchOptions?.executablePath ?? chromium.executablePath()
  const address = `${baseURL}/tests/gallery/#Database`
  let acknowledged = 0

  for (let round = 0; round < 2; round++) {
    const { page, kill } = await startBrowser(executable, info.outputPath('profile'))
    try {
      await page.goto(address)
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
