import { build, type Plugin } from 'vite'
import { OLDEST_BROWSERS } from './oldest-browsers.ts'

const MARK = '?script'

/**
 * `import text from './page-bridge.ts?script'` gives the file with all that it imports as the text of one plain script:
 * for pages that are not ours.
 */
export const scriptText = (): Plugin => ({
  name: 'script-text',
  enforce: 'pre',
  async load(id) {
    if (!id.endsWith(MARK)) return null
    return `export default ${JSON.stringify(await builtAlone(id.slice(0, -MARK.length)))}`
  },
})

/** The file built as one script that leaves no name of its own in the page. */
export const builtAlone = async (entry: string): Promise<string> => (await builtWithStyle(entry)).script

/**
 * Builds the file in the same way, and also returns the styles that it imports, with their pictures and fonts inside.
 */
export async function builtWithStyle(entry: string, mode = 'production'): Promise<{ script: string; style: string }> {
  const built = await build({
    configFile: false,
    publicDir: false,
    logLevel: 'warn',
    mode,
    build: {
      write: false,
      minify: true,
      target: OLDEST_BROWSERS,
      lib: { entry, name: 'plainScript', formats: ['iife'], cssFileName: 'style' },
      // Strict, as modules are: otherwise the page could find out who called a function of the script, and with what.
      rolldownOptions: { output: { strict: true } },
    },
  })
  const results = Array.isArray(built) ? built : 'output' in built ? [built] : []
  const files = results.flatMap((result) => result.output)
  const chunk = files.find((file) => file.type === 'chunk')
  if (!chunk) throw new Error(`${entry} gave no script.`)
  const style = files.find((file) => file.type === 'asset' && file.fileName.endsWith('.css'))
  return { script: chunk.code, style: style?.type === 'asset' ? String(style.source) : '' }
}
