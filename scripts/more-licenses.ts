// Vite gathers the licences of packages whose code is in the app's own scripts. Fonts, and what is only in a page of
// its own, must be handed on with theirs, too.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

const root = join(import.meta.dirname, '..')
const textOf = (...path: string[]) => readFileSync(join(root, ...path), 'utf8')

export const moreLicenses = (): Plugin => ({
  name: 'more-licenses',
  apply: 'build',
  generateBundle() {
    const scripts = [...this.getModuleIds()].filter((id) => !/\.css(\?|$)/.test(id))
    const isKnown = (name: string) => scripts.some((id) => id.includes(`/node_modules/${name}/`))
    const others = Object.keys(JSON.parse(textOf('package.json')).dependencies).filter((name) => !isKnown(name))
    const folders = [...others.map((name) => [name, `node_modules/${name}`]), ['IBM Plex', 'src/pieces/cards/fonts']]
    const source = folders.map(([name, folder]) => `## ${name}\n\n${textOf(`${folder}/LICENSE`)}`).join('\n')
    this.emitFile({ type: 'asset', fileName: 'more-licenses.md', source })
  },
})
