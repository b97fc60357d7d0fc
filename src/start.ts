import { type Component, createApp } from 'vue'
import './screen/theme.css'
import App from './App.vue'
import { app as installed } from './platform/app'
import {
  closeByEscape,
  closeKeyboardOnTaps,
  configurePages,
  convertFullWidth,
  dropStrayTaps,
  enableClearIconForMouse,
  guardHistory,
  hasUnsentInput,
  ignoreKeysBehindMasks,
  keepFieldInSight,
  markTabKeyUse,
  pressBack,
  restartAt,
  tapByKeys,
  tidyTypedTexts,
  turnPickersByKeys,
  turnPickersByWheel,
} from './screen'
import { screenComponents } from './screen/components'
import { FileLogger } from './utils/device/FileLogger'
import { ServerFailure } from './utils/servers/request'

type Configuration = Parameters<typeof configurePages>[0]
type View = { default: Component }

interface PageTable extends Pick<Configuration, 'pages' | 'tabs' | 'defaultTitle'> {
  /** Returns the function that loads a page, by its path. */
  views: (path: string) => (() => Promise<View>) | undefined
}

const app = createApp(App).use(screenComponents)

/** Logs uncaught errors for support, who can't see the console of a phone. */
function log(error: unknown) {
  FileLogger.error('【应用】', '程序异常', error)
}

addEventListener('error', ({ error }) => error && log(error))
addEventListener('unhandledrejection', (event) => {
  if (event.reason instanceof ServerFailure) {
    event.preventDefault()
    // Usually, the server client has already told the user.
    event.reason.tellUser?.()
  } else log(event.reason)
})
app.config.errorHandler = (error) => {
  if (error instanceof ServerFailure) return error.tellUser?.()
  // The browser maps the stack trace to the sources.
  console.error(error)
  log(error)
}

let shared: Promise<unknown> | undefined

/** Loads what most pages have in common, but Login doesn't need. */
async function withSharedComponents(view: Promise<View>) {
  shared ??= import('./components').then(
    ({ sharedComponents }) => app.use(sharedComponents),
    (failure) => {
      // The next tap may succeed.
      shared = undefined
      throw failure
    },
  )
  const [{ default: page }] = await Promise.all([view, shared])
  return page
}

/** Shows the first page. The other pages aren't needed until it is left. */
export async function start(table: PageTable, first: string, others?: () => Promise<PageTable>) {
  const configure = ({ views, ...known }: PageTable): Configuration => ({
    ...known,
    load(path) {
      const view = views(path)?.()
      return path === first
        ? view?.then((loaded) => loaded.default)
        : view && withSharedComponents(view)
    },
  })
  const more = others && (async () => configure(await others()))
  configurePages({ ...configure(table), more })
  app.mount('#app')
  dropStrayTaps()
  guardHistory()
  turnPickersByWheel()
  turnPickersByKeys()
  closeByEscape()
  tapByKeys()
  ignoreKeysBehindMasks()
  closeKeyboardOnTaps()
  keepFieldInSight()
  markTabKeyUse()
  tidyTypedTexts()
  enableClearIconForMouse()
  convertFullWidth()
  installed.onBackKey(() => pressBack() || installed.leave())
  installed.guardClosing(hasUnsentInput)
  await restartAt(first)
}
