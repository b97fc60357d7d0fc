import { readFileSync } from 'node:fs'
import type { Page, Route } from '@playwright/test'
import startSqlite from '@sqlite.org/sqlite-wasm'
import { unzipSync } from 'fflate'
import { sqlitePlugin } from '../../src/platform/__mocks__/sqlitePlugin'
import { openWebView, type Platform, type Plugins, type WebView } from './webView'

const BRIDGE = 'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js'
/** In ms. Afterwards, an update that hasn't started is undone. */
const TIME_TO_START = 15_000

/** Makes a page that of the installed app. Its data outlives the page. */
export async function startPhone(page: Page, platform: Platform) {
  const sqlite = await startSqlite()
  const files = new Map<string, Buffer>()
  const packages = new Map<string, Buffer>()
  const nothing = () => {}
  const restart = () => void page.goto('/').catch(nothing)
  let undoing: NodeJS.Timeout

  /** Returns the content of a file, or of a database. */
  function read(path: string) {
    const file = files.get(path)
    if (file) return file
    const database = new sqlite.oo1.DB(path, 'r')
    const content = sqlite.capi.sqlite3_js_db_export(database)
    database.close()
    return Buffer.from(content)
  }

  const plugins: Plugins = {
    // Its methods take other options than texts.
    CapacitorSQLite: sqlitePlugin(sqlite, platform === 'ios') as object as Plugins[string],
    Device: {
      getId: () => ({ identifier: 'phone' }),
      getInfo: () => ({
        platform,
        manufacturer: 'Apple',
        model: 'M1',
        operatingSystem: platform,
        osVersion: '15',
      }),
    },
    App: {
      getInfo: () => ({ version: '1.0.4' }),
      addListener: nothing,
      minimizeApp: nothing,
    },
    SplashScreen: { hide: nothing },
    Haptics: { vibrate: nothing },
    TextToSpeech: { speak: nothing },
    Browser: { open: nothing },
    Share: { share: nothing },
    Media: { getAlbumsPath: () => ({ path: '' }), createAlbum: nothing, savePhoto: nothing },
    VolumeButtons: { watchVolume: nothing, clearWatch: nothing },
    Filesystem: {
      readFile: ({ path }) => ({ data: read(path).toString('base64') }),
      appendFile: ({ path, data }) =>
        void files.set(path, Buffer.concat([files.get(path) ?? Buffer.of(), Buffer.from(data)])),
      writeFile: ({ path, data }) => {
        files.set(path, Buffer.from(data, 'base64'))
        return { uri: `file://${path}` }
      },
      getUri: ({ path }) => ({ uri: `file://${path}` }),
      readdir: ({ path }) => ({
        files: [...files.keys()]
          .filter((file) => file.startsWith(`${path}/`))
          .map((file) => ({ name: file.slice(path.length + 1), type: 'file' })),
      }),
      deleteFile: ({ path }) => void files.delete(path),
      downloadFile: async ({ url, path }) =>
        void files.set(path, await (await page.request.get(url)).body()),
    },
    CapacitorUpdater: {
      download: async ({ url }) => {
        const response = await page.request.get(url)
        packages.set(url, await response.body())
        return { id: url }
      },
      // The other files of a package are those that the page already has.
      set: async ({ id }) => {
        const { 'index.html': first } = unzipSync(packages.get(id) as Buffer)
        const serve = (route: Route) =>
          route.fulfill({ body: Buffer.from(first), contentType: 'text/html' })
        await page.route('/', serve)
        restart()
        const undo = () => page.unroute('/', serve).then(restart, nothing)
        undoing = setTimeout(undo, TIME_TO_START)
      },
      delete: ({ id }) => void packages.delete(id),
      notifyAppReady: () => clearTimeout(undoing),
    },
    ...(platform === 'android' && {
      DeviceBrand: { read: () => ({ brand: 'iData' }) },
      ScannerBroadcasts: { listen: nothing, stop: nothing },
      CameraAccess: { checkPermissions: () => ({ camera: 'granted' }) },
    }),
  }

  const callNative: WebView['callNative'] = async (plugin, method, options) => {
    try {
      return { data: (await plugins[plugin][method](options)) ?? {} }
    } catch (error) {
      return { error: { message: (error as Error).message } }
    }
  }
  await page.exposeFunction('callNative', callNative)
  if (platform === 'android')
    page.goBack = async () => {
      await page.evaluate(() => (window as unknown as WebView).tellListeners('backButton', {}))
      return null
    }
  const methods = Object.entries(plugins).map(([name, plugin]) => [name, Object.keys(plugin)])
  const args = JSON.stringify([platform, Object.fromEntries(methods)])
  await page.addInitScript(
    `if (window === top) { (${openWebView})(...${args}); ${readFileSync(BRIDGE, 'utf8')} }`,
  )
}
