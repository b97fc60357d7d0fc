import { existsSync, readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { VantResolver } from '@vant/auto-import-resolver'
import legacy from '@vitejs/plugin-legacy'
import vue from '@vitejs/plugin-vue'
import vantComponents from 'unplugin-vue-components/vite'
import { defineConfig, type Plugin } from 'vite'
import { developmentKey } from './scripts/developmentKey.ts'
import { licences } from './scripts/licences.ts'
import { recordShapes } from './scripts/recordShapes.ts'
import { publicKeyOf } from './scripts/signing.mjs'
import { standIn } from './scripts/standIn.ts'
import { vantIcons } from './scripts/vantIcons.ts'

const path = (name: string) => fileURLToPath(new URL(name, import.meta.url))

/**
 * Features that tsconfig allows but Chrome 69 lacks. Detecting them by use would triple the polyfills, as
 * that also includes fixes for rare bugs in existing features.
 */
const missingInChrome69 = [
  'es.array.at',
  'es.array.find-last',
  'es.array.find-last-index',
  'es.array.to-reversed',
  'es.array.to-sorted',
  'es.array.to-spliced',
  'es.array.with',
  'es.global-this',
  'es.object.from-entries',
  'es.object.has-own',
  'es.promise.all-settled',
  'es.promise.any',
  'es.string.at-alternative',
  'es.string.match-all',
  'es.string.replace-all',
  'es.symbol.description',
  'web.queue-microtask',
]

/** Only keeps one of the icon font's six formats, which every supported web view can read. */
const iconFont: Plugin = {
  name: 'icon-font',
  enforce: 'pre',
  transform: (code, id) =>
    id.endsWith('remixicon.css')
      ? code.replace(
          /src: url[^}]*?(url\("remixicon\.woff2)[^"]*("\) format\("woff2"\))[^;]*;/,
          'src: $1$2;',
        )
      : undefined,
}

/** Only loads the polyfills if the newest feature is missing, as newer web views have them all. */
const polyfillsWhereLacking: Plugin = {
  name: 'polyfills-where-lacking',
  transformIndexHtml: {
    order: 'post',
    handler: (html) =>
      html.replace(
        /(<script type="module"[^>]* src="[^"]*polyfills-[^"]*">)<\/script>/,
        (_, tag) => `<script>if (!('toSorted' in [])) document.write('${tag}<\\/script>')</script>`,
      ),
  },
}

const vant = path('./node_modules/vant/es')
/** Prepared at the start, as Vite reloads the app if a page needs another package later. */
const vantParts = readdirSync(vant)
  .filter((part) => existsSync(`${vant}/${part}/style/index.mjs`))
  .map((part) => `vant/es/${part}/style/index`)

const { appLicences, workerLicences } = licences()

/** On a busy machine, every build would report where its time went. */
const quiet = { bundlerTimings: false }

// The mode "test" also builds the component gallery, which is never shipped to users.
export default defineConfig(({ mode }) => ({
  plugins: [
    vue(),
    // Imports the Vant components that a template names. Types for them come with Vant.
    vantComponents({ dirs: [], dts: false, resolvers: [VantResolver()] }),
    vantIcons(),
    iconFont,
    recordShapes(),
    // Handhelds have web views as old as Chrome 69.
    legacy({
      renderLegacyChunks: false,
      modernTargets: 'chrome >= 69',
      modernPolyfills: missingInChrome69,
    }),
    polyfillsWhereLacking,
    appLicences,
    standIn(),
  ],
  resolve: { alias: { '@': path('./src') } },
  // Lets packages be tried out on this machine.
  define:
    mode === 'production'
      ? {}
      : { 'import.meta.env.VITE_UPDATE_KEY': JSON.stringify(publicKeyOf(developmentKey())) },
  build: {
    cssTarget: ['chrome69', 'safari15'],
    outDir: mode === 'test' ? 'dist-test' : 'dist',
    // The charts are the largest chunk. They load when first shown.
    chunkSizeWarningLimit: 550,
    rollupOptions: {
      input:
        mode === 'test'
          ? [path('./index.html'), path('./tests/gallery/index.html')]
          : path('./index.html'),
      // Finds import cycles through .vue files, which the linter doesn't see.
      checks: { circularDependency: true, ...quiet },
      onwarn(warning, warn) {
        if (warning.code === 'CIRCULAR_DEPENDENCY') throw new Error(warning.message)
        warn(warning)
      },
    },
  },
  worker: { format: 'es', plugins: () => [workerLicences], rollupOptions: { checks: quiet } },
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'], include: ['vant/es', ...vantParts] },
  server: {
    port: 5173,
    strictPort: true,
    // Builds made while the app is running aren't changes to it.
    watch: { ignored: ['**/{android,ios,dist*}/**'] },
  },
  preview: { port: 5173, strictPort: true },
}))
