// A list of the app, opened by a tap on an otherwise empty page.
import { h } from 'vue'
// Already loaded, as after the first pages of the app.
import '@/components'
import { launch } from '@/launch'
import Warehouse from '@/pages/Company/Warehouse.vue'
import { openPage } from '@/screen'
import { start } from '@/start'
import { signIn } from '../../tests/gallery/signIn'

const pageViews = {
  '/': () => h('button', { onClick: () => openPage('/list') }, '库房管理'),
  '/list': Warehouse,
}

async function open() {
  await launch()
  await signIn()
  const pages = { '/': {}, '/list': {} }
  const view = (path: string) => async () => ({
    default: pageViews[path as keyof typeof pageViews],
  })
  await start({ pages, tabs: [], defaultTitle: '', views: view }, '/')
}

open()
