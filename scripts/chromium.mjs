import { findProgram, installFromDebian, succeeds } from './system.mjs'

/** Returns the path of the browser for the tests. If undefined, Playwright uses its own download. */
export const findChromium = () =>
  process.env.CHROMIUM || findProgram('chromium-headless-shell', 'chromium', 'google-chrome')

export function installChromium() {
  if (findChromium()) return
  const isInstalled =
    installFromDebian('chromium-headless-shell fonts-noto-cjk') ||
    succeeds('npx playwright install --only-shell chromium')
  if (!isInstalled)
    console.error(
      'The journeys need a Chromium, and none could be installed. Install one and set CHROMIUM to its path.',
    )
}
