import { randomUUID } from 'node:crypto'
import { chromium, test } from '@playwright/test'
import { App } from './harness'

/** Starts a browser that can be killed. Its files are kept until the test ends. */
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

/** Returns a function that starts the app on the same phone again after it was killed. */
export function killableApp(baseURL: string | undefined) {
  const world = { name: 'world', value: randomUUID(), url: baseURL }
  return async () => {
    const { page, kill } = await startKillableBrowser()
    await page.context().addCookies([world])
    // Sign in every time, as the killed browser may not have saved the login.
    await page.addInitScript(() => localStorage.clear())
    return { app: new App(page), kill }
  }
}
