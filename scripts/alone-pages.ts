// Builds each of these pages into a single file: the desktop shows them in a frame without an origin, where a page
// can't load any other file.

import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { loadEnv, type Plugin } from 'vite'
import { builtWithStyle } from './script-text.ts'

const ALONE_PAGES = ['sumaris', 'orbelle', 'netmap'] as const
type AlonePage = (typeof ALONE_PAGES)[number]

const root = join(import.meta.dirname, '..')

/** The page with its script, styles and font inside, and a policy that lets it reach only the reader. */
export async function alonePage(name: AlonePage, mode: string): Promise<string> {
  const folder = `${root}/src/pages/${name}/${name}`
  const [page, { script, style }] = await Promise.all([
    readFile(`${folder}.html`, 'utf8'),
    builtWithStyle(`${folder}.ts`, mode),
  ])
  // "</script" inside a string would end the script.
  const code = script.replaceAll('</script', '<\\/script')
  const policy = [
    "default-src 'none'",
    `script-src ${hashOf(code)}`,
    `style-src ${hashOf(style)}`,
    'font-src data:',
    `connect-src ${readerIn(mode)}`,
    `img-src data: blob: ${readerIn(mode)}`,
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ')
  // Functions, since "$&" in the script would mean something to `replace`.
  return page
    .replace('<head>', () => `<head>\n<meta http-equiv="Content-Security-Policy" content="${policy}">`)
    .replace('</head>', () => `<style>${style}</style>\n</head>`)
    .replace('</body>', () => `<script>${code}</script>\n</body>`)
}

const hashOf = (text: string) => `'sha256-${createHash('sha256').update(text).digest('base64')}'`

/**
 * Where the page may reach the reader: at the reader's address, or at the page's own if the reader serves the page. The
 * local network only tells its address at start, so there any address is allowed.
 */
function readerIn(mode: string): string {
  if (mode === 'localnet') return '*'
  const reader = loadEnv(mode, root).VITE_READER || 'https://reader.invalid'
  return `'self' ${new URL(reader).origin}`
}

/** Adds the pages to the build; the development server builds them again for each request. */
export function alonePages(): Plugin {
  let mode = 'production'
  return {
    name: 'alone-pages',
    configResolved: (config) => {
      mode = config.mode
    },
    async generateBundle() {
      for (const name of ALONE_PAGES)
        this.emitFile({ type: 'asset', fileName: `${name}.html`, source: await alonePage(name, mode) })
    },
    configureServer: ({ middlewares }) => {
      middlewares.use(async (request, response, next) => {
        const name = ALONE_PAGES.find((one) => request.url?.split('?')[0] === `/${one}.html`)
        if (!name) return next()
        try {
          const page = await alonePage(name, mode)
          response.setHeader('content-type', 'text/html; charset=utf-8').end(page)
        } catch (error) {
          next(error)
        }
      })
    },
  }
}
