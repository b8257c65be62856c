import { gzipSync } from 'node:zlib'
import type { Plugin, Rolldown } from 'vite'

interface Budget {
  name: string
  /** What has loaded by then, besides the page's own script. */
  modules: readonly string[]
  limitKb: number
}

/** What the lock screen waits for. */
export const LOCK = ['src/boot/render', 'src/facade/vault/status']
const BUDGETS: readonly Budget[] = [
  { name: 'The lock screen', modules: LOCK, limitKb: 130 },
  // 3D, maps and tables of emoji belong to the apps that show them.
  {
    name: 'The open wallet',
    modules: [...LOCK, 'src/engine/open-wallet', 'src/shell/phone/open-shell'],
    limitKb: 800,
  },
]

/** Prints how much compressed script a screen has to load, and fails the build above the limit. */
export function loadBudget(): Plugin {
  return {
    name: 'load-budget',
    apply: 'build',
    generateBundle(_, bundle) {
      const chunks = Object.values(bundle).filter((file): file is Rolldown.OutputChunk => file.type === 'chunk')
      for (const { name, modules, limitKb } of BUDGETS) {
        const needed = [...neededFor(modules, chunks)].map((chunk) => ({
          file: chunk.fileName,
          kb: gzipSync(chunk.code).length / 1024,
        }))
        const kb = needed.reduce((sum, chunk) => sum + chunk.kb, 0)
        const said = `${name} loads ${kb.toFixed(0)} KB of compressed script in ${needed.length} files (limit ${limitKb} KB).`
        if (kb > limitKb)
          this.error(`${said} ${needed.map((chunk) => `${chunk.file} ${chunk.kb.toFixed(0)}`).join(', ')}`)
        console.log(said)
      }
    },
  }
}

/** The page's own script and these modules, with all that they import. */
export function neededFor(
  modules: readonly string[],
  chunks: readonly Rolldown.OutputChunk[],
): Set<Rolldown.OutputChunk> {
  const byName = new Map(chunks.map((chunk) => [chunk.fileName, chunk]))
  const needed = new Set<Rolldown.OutputChunk>()
  const need = (chunk: Rolldown.OutputChunk | undefined) => {
    if (!chunk || needed.has(chunk)) return
    needed.add(chunk)
    for (const name of chunk.imports) need(byName.get(name))
  }
  for (const chunk of chunks)
    if (chunk.isEntry || modules.some((path) => chunk.facadeModuleId?.includes(path))) need(chunk)
  return needed
}
