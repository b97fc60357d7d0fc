import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import type { Plugin } from 'vite'

const pascalCase = (name: string) => name.replace(/(?:^|-)(\w)/g, (_, first) => first.toUpperCase())

/**
 * Imports the Vant components named in each template, with their styles, so that nobody has to list them and
 * pages load no others. Unknown ones fail the build.
 */
function partsOfTemplates(): Plugin {
  let isBuild = false
  const styleOf = (part: string) => (isBuild ? `vant/es/${part}/style/index` : 'vant/lib/index.css')

  return {
    name: 'vant-parts',
    configResolved({ command }) {
      isBuild = command === 'build'
    },
    transform(code, id) {
      if (!/\.vue($|\?)/.test(id)) return
      const parts = new Set<string>()
      const found = code.replace(/\b_?resolveComponent\("van-([a-z-]+)"\)/g, (_, part) => {
        parts.add(part)
        return `Vant${pascalCase(part)}`
      })
      const imports = [...parts].map((part) => {
        const name = pascalCase(part)
        return `import { ${name} as Vant${name} } from 'vant'\nimport '${styleOf(part)}'`
      })
      // Append them, so that the source map still matches the lines.
      return parts.size > 0 ? { code: [found, ...imports].join('\n'), map: null } : undefined
    },
  }
}

/** Moves the icons out of the styles, which the first screen waits for, into a file. */
function iconsInFile(): Plugin {
  let folder = ''

  return {
    name: 'vant-icons',
    enforce: 'pre',
    configResolved({ cacheDir }) {
      folder = cacheDir
    },
    transform(css, id) {
      if (!/vant\/(es\/icon|lib)\/index\.css$/.test(id)) return
      const file = join(folder, 'vant-icons.woff2')
      return css.replace(/url\(data:font\/woff2;[^,]*,([^)]*)\)/, (_, font) => {
        mkdirSync(folder, { recursive: true })
        writeFileSync(file, Buffer.from(font, 'base64'))
        return `url("${relative(dirname(id), file)}")`
      })
    },
  }
}

export const vantParts = () => [partsOfTemplates(), iconsInFile()]
