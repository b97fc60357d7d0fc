// Builds the app as an update package: npm run package -- VERSION KEY_FILE
import { execSync } from 'node:child_process'
import { createPrivateKey } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { zipSync } from 'fflate'
import { publicHalf, signPackage } from './signing.mjs'

const [version, keyFile] = process.argv.slice(2)
if (!version || !keyFile) {
  console.error('Usage: npm run package -- VERSION KEY_FILE')
  process.exit(1)
}
const key = createPrivateKey(readFileSync(keyFile))
if (key.asymmetricKeyDetails.namedCurve !== 'prime256v1') {
  console.error(`${keyFile} holds no key of the curve P-256.`)
  process.exit(1)
}

// Without them the app would ask the phone itself, and never find its servers again.
for (const name of ['VITE_AUTH_HOST', 'VITE_FILE_HOST']) {
  if (process.env[name]) continue
  console.error(`${name} is missing: a package is built with the same variables as the app.`)
  process.exit(1)
}

const VITE_UPDATE_KEY = publicHalf(key)
if ((process.env.VITE_UPDATE_KEY || VITE_UPDATE_KEY) !== VITE_UPDATE_KEY) {
  console.error(`${keyFile} is not the key of VITE_UPDATE_KEY: the app would refuse the package.`)
  process.exit(1)
}
const env = { ...process.env, VITE_WGT_VERSION: version, VITE_UPDATE_KEY }
execSync('vite build --logLevel warn', { stdio: 'inherit', env })

const files = readdirSync('dist', { recursive: true })
  .filter((file) => statSync(join('dist', file)).isFile())
  .map((file) => [file.replaceAll('\\', '/'), readFileSync(join('dist', file))])
mkdirSync('dist-packages', { recursive: true })
const file = `dist-packages/${version}.zip`
writeFileSync(file, signPackage(zipSync(Object.fromEntries(files)), key))
console.log(`${file}\nApps built with VITE_UPDATE_KEY=${VITE_UPDATE_KEY} install it.`)
