// Builds the app for browsers and phones, and says what it won't be able to do there.
import { execSync } from 'node:child_process'
import { installPackages } from './install.mjs'

const needed = {
  VITE_AUTH_HOST: 'on a phone it finds no server',
  VITE_FILE_HOST: 'on a phone it shows and sends no pictures',
  VITE_UPDATE_KEY: 'it can never install an update',
}

installPackages()
execSync('vite build --logLevel warn', { stdio: 'inherit' })
console.log('The app lies in dist.')
for (const [name, lack] of Object.entries(needed))
  if (!process.env[name]) console.log(`Built without ${name}: ${lack}.`)
