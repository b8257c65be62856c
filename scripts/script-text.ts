import { build, type Plugin } from 'vite'

const MARK = '?script'

/**
 * `import text from './page-bridge.ts?script'` gives the file with all that it imports as the text of one plain script: for
 * pages that are not ours.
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
export async function builtAlone(entry: string): Promise<string> {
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
  if (chunk?.type !== 'chunk') throw new Error(`${entry} gave no script.`)
  return chunk.code
}
