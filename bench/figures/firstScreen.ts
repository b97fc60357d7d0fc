import { gzipSync } from 'node:zlib'
import type { Browser } from '@playwright/test'
import { site } from '../site'

export const name = 'Script and styles that the first screen loads, in kB gzipped'
export const bound = 100

export async function measure(browser: Browser) {
  const page = await browser.newPage()
  const sizes: Promise<number>[] = []
  page.on('response', (response) => {
    if (['script', 'stylesheet'].includes(response.request().resourceType()))
      sizes.push(response.body().then((body) => gzipSync(body).length))
  })
  await page.goto(await site('index.html'), { waitUntil: 'networkidle' })
  const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
  await page.close()
  return bytes / 1000
}
