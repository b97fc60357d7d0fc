// Fails if `cap sync` does, or if it would change a committed file. Works on a copy.
import { execSync } from 'node:child_process'
import { cpSync, readFileSync, rmSync, statSync } from 'node:fs'
import { basename, join } from 'node:path'

const COPY = 'test-results/shells'
const IGNORED_BY_GIT = [
  '.gradle',
  'build',
  'DerivedData',
  'Pods',
  'public',
  'capacitor-cordova-android-plugins',
  'capacitor-cordova-ios-plugins',
  'capacitor.config.json',
  'capacitor.plugins.json',
  'config.xml',
]

const shells = []
const filter = (path) => !IGNORED_BY_GIT.includes(basename(path)) && shells.push(path) > 0
rmSync(COPY, { recursive: true, force: true })
for (const path of ['package.json', 'capacitor.config.ts', 'dist'])
  cpSync(path, join(COPY, path), { recursive: true })
for (const path of ['android', 'ios']) cpSync(path, join(COPY, path), { recursive: true, filter })

// On a Mac, this would run CocoaPods, which downloads packages. `true` does nothing instead.
const env = { ...process.env, CAPACITOR_COCOAPODS_PATH: 'true' }
execSync('npx --no-install cap sync', { cwd: COPY, env, stdio: 'inherit' })

const read = (path) => readFileSync(path, 'latin1')
// The copy is two folders deeper, and so further from the packages.
const isChanged = (path) => read(join(COPY, path)).replaceAll('../../../', '../') !== read(path)
const changed = shells.filter((path) => statSync(path).isFile() && isChanged(path))
if (changed.length > 0) {
  console.error(`Run "npx cap sync" and commit what it changes: ${changed.join(', ')}`)
  process.exit(1)
}
