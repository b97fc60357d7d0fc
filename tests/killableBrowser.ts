import { randomUUID } from 'node:crypto'
import { chromium, test } from '@playwright/test'
import { App } from './harness'

/** A browser that can be killed. Its files outlive it until the test ends. */
export async function startKillableBrowser() {
  const info = test.info()
  const { launchOptions, ...options } = info.project.use
  const profile = info.outputPath('profile')
  const context = await chromium.launchPersistentContext(profile, { ...options, ...launchOptions })
  return {
    page: context.pages()[0],
    async kill() {
      const ended = context.waitForEvent('close')
      const browser = await context.browser()?.newBrowserCDPSession()
      browser?.send('Browser.crash').catch(() => {})
      await ended
    },
  }
}

/** Starts the app on one phone, as often as it is killed there. */
export function killableApp(baseURL: string | undefined) {
  const world = { name: 'world', value: randomUUID(), url: baseURL }
  return async () => {
    const { page, kill } = await startKillableBrowser()
    await page.context().addCookies([world])
    // The browser may not have kept the login yet.
    await page.addInitScript(() => localStorage.clear())
    return { app: new App(page), kill }
  }
}
