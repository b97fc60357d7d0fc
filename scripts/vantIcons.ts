import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import type { Plugin } from 'vite'

/** Moves Vant's icons out of the styles, which the first screen waits for, into a file. */
export function vantIcons(): Plugin {
  let folder = ''

  return {
    name: 'vant-icons',
    enforce: 'pre',
    configResolved({ cacheDir }) {
      folder = cacheDir
    },
    transform(css, id) {
      if (!id.endsWith('vant/es/icon/index.css')) return
      const file = join(folder, 'vant-icons.woff2')
      return css.replace(/url\(data:font\/woff2;[^,]*,([^)]*)\)/, (_, font) => {
        mkdirSync(folder, { recursive: true })
        writeFileSync(file, Buffer.from(font, 'base64'))
        return `url("${relative(dirname(id), file)}")`
      })
    },
  }
}
