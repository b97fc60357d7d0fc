import { readdirSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type TestProjectInlineConfiguration } from 'vitest/config'
import { recordShapes } from './scripts/recordShapes.ts'

const path = (name: string) => fileURLToPath(new URL(name, import.meta.url))

/** Tests that use the device database also run with the phones' versions of it. */
const databaseTests = readdirSync(path('./src'), { encoding: 'utf8', recursive: true })
  .filter((file) => file.endsWith('.test.ts'))
  .map((file) => path(`./src/${file}`))
  .filter((file) => /mock\('.*\/database'\)/.test(readFileSync(file, 'utf8')))

const inDom = { environment: 'happy-dom', setupFiles: path('./scripts/unitTestDom.ts') }

const phone = (PLATFORM: string): TestProjectInlineConfiguration => ({
  extends: true,
  test: { ...inDom, name: PLATFORM, include: databaseTests, env: { PLATFORM } },
})

export default defineConfig({
  plugins: [vue(), recordShapes()],
  resolve: { alias: { '@': path('./src') } },
  test: {
    env: { TZ: 'Asia/Shanghai' },
    // On a busy machine, the first test of a file takes seconds.
    testTimeout: 60_000,
    projects: [
      {
        extends: true,
        test: { ...inDom, name: 'app', include: ['src/**/*.test.ts'] },
      },
      phone('android'),
      phone('ios'),
      { extends: true, test: { name: 'server', include: ['server/**/*.test.ts'] } },
    ],
  },
})
