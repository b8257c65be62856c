// The web outside the app, for the phone's view. Each site is one of `test/pages`, and there is nothing else.
import { join } from 'node:path'
import type { Route } from 'playwright-core'
import { builtAlone } from '../../../scripts/script-text.ts'

const scripts = new Map<string, Promise<string>>()

function scriptOf(page: string): Promise<string> {
  const known = scripts.get(page) ?? builtAlone(join(import.meta.dirname, `../../pages/${page}.ts`))
  scripts.set(page, known)
  return known
}

/** The path on a host where strangers can put pages. The host cuts these pages off from its own origin. */
const UPLOAD = '/upload'

/** Origin → page: `{ 'https://tea.example': 'shop' }`; or `https://tea.example/upload`. */
export const web =
  (sites: Readonly<Record<string, string>>) =>
  async (route: Route): Promise<void> => {
    const { origin, pathname, searchParams } = new URL(route.request().url())
    const page = searchParams.get('page') ?? sites[pathname === UPLOAD ? origin + UPLOAD : origin]
    if (!page) return route.abort()
    if (pathname === '/page.js') return route.fulfill({ contentType: 'text/javascript', body: await scriptOf(page) })
    return route.fulfill({
      contentType: 'text/html; charset=utf-8',
      ...(pathname === UPLOAD && { headers: { 'Content-Security-Policy': 'sandbox allow-scripts' } }),
      body: `<!doctype html><title>${page}</title><body><script src="/page.js?page=${page}"></script>`,
    })
  }
