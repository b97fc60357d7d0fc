import { type Connect, type Plugin, runnerImport } from 'vite'

type Servers = typeof import('../server/index')

/** Runs the stand-in servers at the app's own address. Builds don't need them, so they load on demand. */
export function standIn(): Plugin {
  const loading = () => runnerImport<Servers>('./server/index.ts')
  let loaded: ReturnType<typeof loading>
  const servers: Connect.NextHandleFunction = (request, response, next) =>
    void loaded.then(({ module }) => module.servers(request, response, next), next)

  return {
    name: 'stand-in',
    apply: 'serve',
    async configureServer(server) {
      loaded = loading()
      server.middlewares.use(servers)
      const { dependencies } = await loaded
      server.watcher.on('change', (file) => dependencies.includes(file) && server.restart())
    },
    async configurePreviewServer({ middlewares, httpServer }) {
      loaded = loading()
      middlewares.use(servers)
      // Keep idle connections, as requests on one that is just being closed get no answer.
      Object.assign(httpServer, { keepAliveTimeout: 600_000 })
    },
    transformIndexHtml: async () => [
      { tag: 'script', children: (await loaded).module.scannerScript },
    ],
  }
}
