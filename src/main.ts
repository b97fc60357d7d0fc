import { launch } from './launch'
import * as Login from './pages/Login.vue'
import { app } from './platform/app'
import { start } from './start'

const first = '/pages/Login'
/** Login is part of the initial bundle and doesn't know any other page. */
const login = {
  pages: { [first]: { noTitleBar: true } },
  tabs: [],
  defaultTitle: '',
  views: () => async () => Login,
}

launch()
  .then(() => start(login, first, () => import('./pages')))
  .finally(app.hideSplashScreen)
