import Vant from 'vant'
import { type Component, createApp } from 'vue'
import 'vant/lib/index.css'
import './screen/theme.css'
import App from './App.vue'
import { app as installed } from './platform/app'
import {
  configurePages,
  dropStrayTaps,
  guardHistory,
  keepFieldInSight,
  pressBack,
  restartAt,
  tidyTypedTexts,
} from './screen'
import { screenComponents } from './screen/components'
import { ServerFailure } from './utils/request'

type Configuration = Omit<Parameters<typeof configurePages>[0], 'load'>
type View = { default: Component }

const app = createApp(App).use(Vant).use(screenComponents)

let shared: Promise<unknown> | undefined

/** What most pages are made of, and Login does without. */
async function withSharedComponents(view: Promise<View>) {
  shared ??= import('./components').then(({ sharedComponents }) => app.use(sharedComponents))
  const [{ default: page }] = await Promise.all([view, shared])
  return page
}

/** Shows the first page. `views` finds the file of each page by its path. */
export async function start(
  configuration: Configuration,
  views: (path: string) => (() => Promise<View>) | undefined,
  first: string,
) {
  configurePages({
    ...configuration,
    load(path) {
      const view = views(path)?.()
      return path === first
        ? view?.then((loaded) => loaded.default)
        : view && withSharedComponents(view)
    },
  })
  // A refused call has been reported to the user by the server client; it may end here.
  addEventListener('unhandledrejection', (event) => {
    if (event.reason instanceof ServerFailure) event.preventDefault()
  })
  app.config.errorHandler = (error) => {
    if (!(error instanceof ServerFailure)) console.error(error)
  }
  app.mount('#app')
  dropStrayTaps()
  guardHistory()
  keepFieldInSight()
  tidyTypedTexts()
  installed.onBackKey(() => pressBack() || installed.leave())
  await restartAt(first)
}
