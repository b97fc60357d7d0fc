import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/chromium.mjs'
import type { Manner } from './tests/harness'

const port = process.env.PORT || 4173
// APP_ADDRESS is the address of a server that is already running, such as that of `npm start`.
const address = process.env.APP_ADDRESS ?? `http://localhost:${port}`

export default defineConfig<Manner>({
  testDir: 'tests',
  outputDir: 'test-results/journeys',
  fullyParallel: true,
  forbidOnly: !!process.env.CI,
  workers: '75%',
  // `npm test` lists the journeys that needed a retry.
  retries: 2,
  // On a machine with seven times the load it can handle, Home alone takes 10 s to open.
  timeout: 240_000,
  expect: { timeout: 30_000 },
  use: {
    baseURL: address,
    viewport: { width: 390, height: 844 },
    isMobile: true,
    hasTouch: true,
    contextOptions: { reducedMotion: 'reduce' },
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    actionTimeout: 30_000,
    launchOptions: { executablePath: findChromium() },
  },
  projects: [
    // A company's own servers are just as strict and strange.
    { name: 'journeys', use: { variantServers: true } },
    // Repeats the main journeys with the servers of `npm start`.
    { name: 'demonstration', grep: /@twice/ },
    // Repeat what depends on the device in the installed app.
    { name: 'handheld', use: { phone: 'android' }, grep: /@phone|@handheld/ },
    { name: 'iPhone', use: { phone: 'ios' }, grep: /@phone/ },
  ],
  webServer: process.env.APP_ADDRESS
    ? undefined
    : {
        // Vite's lock outlives a server that was just stopped.
        command: `vite preview --mode test --port ${port} --bypass-lock`,
        url: address,
      },
})
