import { type Browser, chromium, type Page } from 'playwright-core'
import { findChromium } from '../../scripts/chromium.mjs'
import { serveCheckout } from '../../test/serve-checkout.ts'

/**
 * Measures pieces of this checkout in a browser, on a page that holds nothing else. Closes the browser and the server
 * afterwards.
 */
export async function withStageOpen<Answer>(
  measure: (browser: Browser, address: string) => Promise<Answer>,
): Promise<Answer> {
  const server = await serveCheckout()
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    return await measure(browser, server.address)
  } finally {
    await browser.close()
    await server.stop()
  }
}

/**
 * Opens the empty stage and puts everything that these modules export into its `window.parts`. A module is named by its
 * path, such as "/src/games/arms/weapons.ts".
 */
export async function loadParts(page: Page, address: string, modules: readonly string[]): Promise<void> {
  // A busy machine is slower, not wrong.
  page.setDefaultTimeout(300_000)
  await page.goto(`${address}/test/stage/index.html`, { waitUntil: 'networkidle' })
  const content = `
    ${modules.map((path, at) => `import * as part${at} from '${path}'`).join('\n')}
    window.parts = { ${modules.map((_, at) => `...part${at}`).join(', ')} }`
  await page.addScriptTag({ type: 'module', content })
  await page.waitForFunction(() => 'parts' in window)
}
