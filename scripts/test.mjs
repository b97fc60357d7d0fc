import { spawn } from 'node:child_process'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { installChromium } from './chromium.mjs'
import { installPackages } from './install.mjs'
import { installJdk, missingForAndroid, testAndroidShell } from './jdk.mjs'

const UNIT_TESTS = 'test-results/unit.json'
const JOURNEYS = 'test-results/journeys.json'
const ANDROID_TESTS = 'test-results/android.json'

installPackages()
installChromium()
installJdk()
rmSync('test-results', { recursive: true, force: true })
process.env.PLAYWRIGHT_JSON_OUTPUT_FILE = JOURNEYS

/** Runs a command and prints its duration or, if it failed, its whole output. */
async function step(name, command) {
  const start = Date.now()
  let output = ''
  const code = await new Promise((exited) => {
    const child = spawn(command, { shell: true, stdio: ['ignore', 'pipe', 'pipe'] })
    child.stdout.on('data', (text) => (output += text))
    child.stderr.on('data', (text) => (output += text))
    child.on('close', exited)
  })
  const seconds = ((Date.now() - start) / 1000).toFixed(1)
  console.log(code ? `\n✗ ${name}\n${output}` : `✓ ${name} (${seconds} s)`)
  return code === 0
}

/** Tests the Android shell. Skips that where its tools can't be installed, such as on a Mac. */
function androidStep() {
  const missing = missingForAndroid()
  if (missing.length === 0) return step('Android shell', testAndroidShell(ANDROID_TESTS))
  console.log(`– Android shell: skipped, as this system lacks ${missing.join(', and ')}`)
  return true
}

/** Returns the journeys of a suite that failed at first, including those of nested suites. */
const flakyJourneys = ({ suites = [], specs = [] }) => [
  ...specs
    .filter(({ tests }) => tests.some(({ status }) => status === 'flaky'))
    .map(({ file, line, title }) => `${file}:${line} ${title}`),
  ...suites.flatMap(flakyJourneys),
]

const steps = await Promise.all([
  step('types', 'vue-tsc --noEmit'),
  step('lint', 'biome ci --colors=off --diagnostic-level=warn --error-on-warnings'),
  step('unit tests', `vitest run --reporter=dot --reporter=json --outputFile.json=${UNIT_TESTS}`),
  androidStep(),
  step('build', 'vite build').then(
    (isBuilt) => isBuilt && step('cap sync', 'node scripts/syncShells.mjs'),
  ),
  step('build for the journeys', 'vite build --mode test'),
])
// Run them alone, as a page waiting for the processor looks like a broken one.
steps.push(await step('journeys', 'playwright test --reporter=dot,json'))

const read = (file) => (existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {})
const { numPassedTests = 0, numFailedTests = 0 } = read(UNIT_TESTS)
const journeys = read(JOURNEYS)
const { expected = 0, unexpected = 0, flaky = 0 } = journeys.stats ?? {}
const android = { passed: 0, failed: 0, ...read(ANDROID_TESTS) }
const passed = numPassedTests + expected + flaky + android.passed
const failed = numFailedTests + unexpected + android.failed
for (const name of flakyJourneys(journeys)) console.log(`! Failed at first, then passed: ${name}`)
// A step can fail without a failed test.
const isGood = steps.every(Boolean)
console.log(`Tests: ${passed} passed, ${isGood ? failed : Math.max(failed, 1)} failed`)
process.exit(isGood ? 0 : 1)
