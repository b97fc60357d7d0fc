// Builds the app for browsers and phones, and prints what it won't be able to do there.
import { execSync } from 'node:child_process'
import { installPackages } from './install.mjs'
import { printMissingSettings } from './settings.mjs'

installPackages()
execSync('vite build --logLevel warn', { stdio: 'inherit' })
console.log('The app lies in dist.')
printMissingSettings(process.env)
