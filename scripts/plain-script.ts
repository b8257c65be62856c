import { fileURLToPath } from 'node:url'
import type { Plugin } from 'vite'
import { builtAlone } from './script-text.ts'

/**
 * Puts a plain script before everything else in the page. A module script would not do: those share their chunks, so
 * none of them can be sure to run before another's imports.
 */
export function plainScript(source: string, name: string): Plugin {
  const fileName = `${name}.js`
  return {
    name: 'plain-script',
    apply: 'build',
    async generateBundle() {
      const entry = fileURLToPath(new URL(`../${source}`, import.meta.url))
      this.emitFile({ type: 'asset', fileName, source: await builtAlone(entry) })
    },
    transformIndexHtml: () => [{ tag: 'script', attrs: { src: `./${fileName}` }, injectTo: 'head' }],
  }
}
