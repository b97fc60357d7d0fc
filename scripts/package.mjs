// Builds the app as an update package: npm run package -- VERSION KEY_FILE
import { execSync } from 'node:child_process'
import { createPrivateKey } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { zipSync } from 'fflate'
import { printMissingSettings } from './settings.mjs'
import { publicKeyOf, signPackage } from './signing.mjs'
import { exitWithError } from './system.mjs'

const [version, keyFile] = process.argv.slice(2)
if (!version || !keyFile) exitWithError('Usage: npm run package -- VERSION KEY_FILE')
const key = readKey()
if (key?.asymmetricKeyDetails.namedCurve !== 'prime256v1')
  exitWithError(`${keyFile} is no file with a private key of the curve P-256.`)

function readKey() {
  try {
    return createPrivateKey(readFileSync(keyFile))
  } catch {
    return undefined
  }
}

// Without them, the app would look for its servers on the phone itself, and never find them again.
for (const name of ['VITE_AUTH_HOST', 'VITE_FILE_HOST'])
  if (!process.env[name])
    exitWithError(`${name} is missing: a package is built with the same variables as the app.`)

const VITE_UPDATE_KEY = publicKeyOf(key)
if ((process.env.VITE_UPDATE_KEY || VITE_UPDATE_KEY) !== VITE_UPDATE_KEY)
  exitWithError(`${keyFile} is not the key of VITE_UPDATE_KEY: the app would refuse the package.`)
const env = { ...process.env, VITE_WGT_VERSION: version, VITE_UPDATE_KEY }
execSync('vite build --logLevel warn', { stdio: 'inherit', env })

const files = readdirSync('dist', { recursive: true })
  .filter((file) => statSync(join('dist', file)).isFile())
  .map((file) => [file.replaceAll('\\', '/'), readFileSync(join('dist', file))])
mkdirSync('dist-packages', { recursive: true })
const file = `dist-packages/${version}.zip`
writeFileSync(file, signPackage(zipSync(Object.fromEntries(files)), key))
console.log(`${file}\nApps built with VITE_UPDATE_KEY=${VITE_UPDATE_KEY} install it.`)
printMissingSettings(env)
