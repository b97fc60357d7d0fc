// The gallery of components, at /tests/gallery/, with a signed-in user. New files pages/<Name>.vue are listed
// automatically and open at /tests/gallery/#<Name>; <Name> must not be the tag that it shows. All pages of
// the app open by their address, too: /tests/gallery/#pages/Company/Warehouse
import { type Component, h } from 'vue'
import { startScannerHost } from '@/features/scanner/host'
import { launch } from '@/launch'
import { pages as appPages, views as appViews } from '@/pages'
import { openPage } from '@/screen'
import { start } from '@/start'
import Contents from './Contents.vue'
import { signIn } from './signIn'

const views = import.meta.glob<{ default: Component }>('./pages/*.vue')
const names = Object.keys(views).map((file) => file.slice('./pages/'.length, -'.vue'.length))
const contents = async () => ({ default: () => h(Contents, { names }) })

const pages = Object.fromEntries([
  ['/', { title: '组件' }],
  ...names.map((name) => [`/${name}`, { title: name, refresh: true }]),
  ...Object.entries(appPages),
])

async function open() {
  await launch()
  await signIn()
  startScannerHost()
  const find = (path: string) =>
    path === '/' ? contents : (appViews(path) ?? views[`./pages${path}.vue`])
  await start({ pages, tabs: [], defaultTitle: '', views: find }, '/')
  const address = location.hash.slice(1)
  if (address) await openPage(`/${address}`)
}

open()
