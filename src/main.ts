import { launch } from './launch'
import * as Login from './pages/Login.vue'
import { app } from './platform/app'
import { start } from './start'

const first = '/pages/Login'
/** It comes with the app, not after it, and knows of no other page. */
const login = {
  pages: { [first]: { bare: true } },
  tabs: [],
  defaultTitle: '',
  views: () => async () => Login,
}

launch()
  .then(() => start(login, first, () => import('./pages')))
  .finally(app.ready)
