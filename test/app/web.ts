// The web beyond the app, for the phone's view: each site is one of `test/pages`, and there is nothing else.
import type { Route } from 'playwright-core'
import { builtAlone } from '../../scripts/script-text.ts'

const scripts = new Map<string, Promise<string>>()

function scriptOf(page: string): Promise<string> {
  const known = scripts.get(page) ?? builtAlone(new URL(`../pages/${page}.ts`, import.meta.url).pathname)
  scripts.set(page, known)
  return known
}

/** Origin → page: `{ 'https://tea.example': 'shop' }`. */
export const web =
  (sites: Readonly<Record<string, string>>) =>
  async (route: Route): Promise<void> => {
    const { origin, pathname } = new URL(route.request().url())
    const page = sites[origin]
    if (!page) return route.abort()
    if (pathname === '/page.js') return route.fulfill({ contentType: 'text/javascript', body: await scriptOf(page) })
    return route.fulfill({
      contentType: 'text/html; charset=utf-8',
      body: `<!doctype html><title>${page}</title><body><script src="/page.js"></script>`,
    })
  }
