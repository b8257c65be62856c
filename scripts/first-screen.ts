import { gzipSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'

/** What loads by itself before the lock screen takes typing, beside the page's own script. */
const FIRST_SCREENS = ['src/boot/render', 'src/facade/vault/operations']

const LIMIT_KB = 200

/** Prints how much compressed script stands before the lock screen, and fails the build above the limit. */
export function firstScreenBudget(): Plugin {
  return {
    name: 'first-screen-budget',
    apply: 'build',
    generateBundle(_, bundle) {
      const chunks = Object.values(bundle).filter((file): file is Rolldown.OutputChunk => file.type === 'chunk')
      const byName = new Map(chunks.map((chunk) => [chunk.fileName, chunk]))
      const isFirst = (chunk: Rolldown.OutputChunk) =>
        chunk.isEntry || FIRST_SCREENS.some((path) => chunk.facadeModuleId?.includes(path))
      const needed = new Set<Rolldown.OutputChunk>()
      const need = (chunk: Rolldown.OutputChunk | undefined) => {
        if (!chunk || needed.has(chunk)) return
        needed.add(chunk)
        for (const name of chunk.imports) need(byName.get(name))
      }
      for (const chunk of chunks.filter(isFirst)) need(chunk)
      const kb = [...needed].reduce((sum, chunk) => sum + gzipSync(chunk.code).length, 0) / 1024
      const said = `The lock screen loads ${kb.toFixed(0)} KB of compressed script (limit ${LIMIT_KB} KB).`
      if (kb > LIMIT_KB) this.error(`${said} ${[...needed].map((chunk) => chunk.fileName).join(', ')}`)
      console.log(said)
    },
  }
}
