/*
 * Lets a browser run an update package as phones do: it gives out the files of the newest one in
 * place of those on the server. Each package is a cache. All that lies in none comes from the server.
 */
const PAGE = '/index.html'
const STARTED = '/started'
// Slow machines take their time for the first start of a package.
const TIME_TO_START = 15_000

/** The newest package that was told to start. One that waits has its first page elsewhere. */
async function newest() {
  for (const name of (await caches.keys()).reverse()) {
    const cache = await caches.open(name)
    const page = await cache.match(PAGE)
    if (page) return { name, cache, page }
  }
}

async function openApp(event) {
  const found = await newest()
  if (!found) return fetch(event.request)
  event.waitUntil(awaitStart(found))
  return found.page
}

/** A package that does not start gives way to the one before. */
async function awaitStart({ name, cache }) {
  if (await cache.match(STARTED)) return
  await new Promise((resolve) => setTimeout(resolve, TIME_TO_START))
  if (await cache.match(STARTED)) return
  await caches.delete(name)
  for (const client of await clients.matchAll()) client.navigate(client.url)
}

/** One that has started replaces those before it. */
async function keepNewest() {
  const found = await newest()
  if (!found) return
  await found.cache.put(STARTED, new Response())
  for (const name of await caches.keys()) if (name < found.name) await caches.delete(name)
}

addEventListener('fetch', (event) => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
  if (request.method !== 'GET' || origin !== location.origin) return
  if (request.mode !== 'navigate') {
    event.respondWith(caches.match(request).then((file) => file ?? fetch(request)))
  } else if (pathname === '/') event.respondWith(openApp(event))
})

addEventListener('message', (event) => event.waitUntil(keepNewest()))
