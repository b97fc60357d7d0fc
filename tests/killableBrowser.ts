import { chromium, test } from '@playwright/test'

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
