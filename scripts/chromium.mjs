import { execSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'

const onPath = (name) =>
  process.env.PATH?.split(delimiter)
    .map((folder) => join(folder, name))
    .find(existsSync)

/** The browser of the tests; without one on the system, Playwright uses its own download. */
export const findChromium = () =>
  process.env.CHROMIUM ||
  ['chromium-headless-shell', 'chromium', 'google-chrome'].map(onPath).find(Boolean)

export function installChromium() {
  if (findChromium()) return
  const isDebian =
    existsSync('/etc/os-release') && /^ID=debian$/m.test(readFileSync('/etc/os-release', 'utf8'))
  const apt = process.getuid?.() === 0 ? 'apt-get' : 'sudo apt-get'
  const isInstalled =
    (isDebian &&
      succeeds(
        `${apt} update && ${apt} install -y --no-install-recommends chromium-headless-shell fonts-noto-cjk`,
      )) ||
    succeeds('npx playwright install --only-shell chromium')
  if (!isInstalled)
    console.error(
      'The journeys need a Chromium, and none could be installed. Install one and set CHROMIUM to its path.',
    )
}

function succeeds(command) {
  try {
    execSync(command, { stdio: 'inherit' })
    return true
  } catch {
    return false
  }
}
