import { fileURLToPath } from 'node:url'
import { build, type Plugin } from 'vite'

/**
 * Puts a script of its own before everything else in the page: module scripts share their chunks, so none of them can
 * be sure to run before another's imports.
 */
export function plainScript(source: string, name: string): Plugin {
  const fileName = `${name}.js`
  return {
    name: 'plain-script',
    apply: 'build',
    async generateBundle() {
      const entry = fileURLToPath(new URL(`../${source}`, import.meta.url))
      const built = await build({
        configFile: false,
        publicDir: false,
        logLevel: 'warn',
        build: {
          write: false,
          minify: true,
          target: 'chrome111',
          lib: { entry, name: 'plainScript', formats: ['iife'] },
        },
      })
      const results = Array.isArray(built) ? built : 'output' in built ? [built] : []
      const [chunk] = results.flatMap((result) => result.output)
      if (chunk?.type !== 'chunk') this.error(`${source} gave no script.`)
      this.emitFile({ type: 'asset', fileName, source: chunk.code })
    },
    transformIndexHtml: () => [{ tag: 'script', attrs: { src: `./${fileName}` }, injectTo: 'head' }],
  }
}
