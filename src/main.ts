import type { Component } from 'vue'
import { launch } from './launch'
import { defaultTitle, pages, tabs } from './pages'
// The first page comes with the app, not after it.
import './pages/Login.vue'
import { app } from './platform/app'
import { start } from './start'

const views = import.meta.glob<{ default: Component }>('./pages/**/*.vue')

launch()
  .then(() => start({ pages, tabs, defaultTitle }, (path) => views[`.${path}.vue`], '/pages/Login'))
  .finally(app.ready)
