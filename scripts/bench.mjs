import { installChromium } from './chromium.mjs'
import { installPackages } from './install.mjs'

installPackages()
installChromium()
process.env.NODE_ENV = 'production'
const { runnerImport } = await import('vite')
const { module } = await runnerImport('./bench/run.ts', { root: process.cwd() })
process.exit((await module.run(process.argv[2])) ? 0 : 1)
