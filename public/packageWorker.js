/*
 * Lets a browser run an update package as phones do: serves its files in place of those on the server. Each
 * package is a cache. Files that are in none of them come from the server.
 */
const PAGE = '/index.html'
const STARTED = '/started'
// In milliseconds. The first start of a package takes long on slow machines.
const TIME_TO_START = 15_000

/** Returns the newest package that was told to start. Only then is its first page stored at `PAGE`. */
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

/** Deletes a package that doesn't start in time, and reloads the app with the one before. */
async function awaitStart({ name, cache }) {
  if (await cache.match(STARTED)) return
  await new Promise((resolve) => setTimeout(resolve, TIME_TO_START))
  if (await cache.match(STARTED)) return
  await caches.delete(name)
  for (const client of await clients.matchAll()) client.navigate(client.url)
}

/** Marks the newest package as started, and deletes those before it. */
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
