import { build, preview } from 'vite'

const sites = new Map<string, Promise<string>>()

/** Builds and serves a page in the same way as the app, and returns its address. */
export function site(page: string): Promise<string> {
  const address = sites.get(page) ?? serve(page)
  sites.set(page, address)
  return address
}

async function serve(page: string) {
  const outDir = `dist-bench/${page.replace(/\W/g, '-')}`
  await build({ logLevel: 'error', build: { outDir, rollupOptions: { input: page } } })
  const server = await preview({ logLevel: 'error', build: { outDir }, preview: { port: 0 } })
  return new URL(page, server.resolvedUrls?.local[0]).href
}
