import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

const FILE = 'licences.txt'

function licenceOf(folder: string) {
  const read = (file: string) => readFileSync(join(folder, file), 'utf8').trim()
  const { name, version, license } = JSON.parse(read('package.json'))
  const texts = readdirSync(folder)
    .filter((name) => /^(licen[cs]e|copying|notice)/i.test(name))
    // Some packages have a folder with the licences of what they contain.
    .flatMap((name) =>
      statSync(join(folder, name)).isDirectory()
        ? readdirSync(join(folder, name)).map((file) => join(name, file))
        : name,
    )
  return [`${name} ${version} (${license})`, ...texts.map(read)].join('\n\n')
}

/**
 * Collects the licences of all packages contained in the built app, in a file beside it. Workers are bundled
 * separately, before the app, with the plugin `workerLicences`. Vite's own `build.license` lacks notices,
 * workers and polyfills.
 */
export function licences() {
  // Polyfills don't reveal which packages they are made of.
  const folders = new Set(['node_modules/core-js'])

  const gather = (name: string, then?: () => string): Plugin => ({
    name,
    apply: 'build',
    generateBundle(_, bundle) {
      for (const file of Object.values(bundle)) {
        for (const id of file.type === 'chunk' ? file.moduleIds : []) {
          const [folder] = /^.*node_modules\/(@[^/]+\/)?[^/]+/.exec(id) ?? []
          if (folder) folders.add(folder)
        }
      }
      if (then) this.emitFile({ type: 'asset', fileName: FILE, source: then() })
    },
  })

  return {
    workerLicences: gather('licences-of-workers'),
    appLicences: gather('licences', () => [...folders].map(licenceOf).sort().join('\n\n\n')),
  }
}
