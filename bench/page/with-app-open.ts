import { type Browser, chromium } from 'playwright-core'
import { FILE_COST } from '#facade/vault/sealing/password-key.ts'
import { buildApp } from '../../network/app-build.ts'
import { type Network, openNetwork } from '../../network/open.ts'
import { findChromium } from '../../scripts/chromium.mjs'

/** The same cost as in the real app, since each save makes a key while something else is measured. */
const KEY_COST = String(FILE_COST)

/** Measures in a browser, with a network of its own that serves the app. Closes both afterwards. */
export async function withAppOpen<Answer>(
  measure: (browser: Browser, network: Network) => Promise<Answer>,
): Promise<Answer> {
  const network = await openNetwork({ app: await buildApp({ VITE_KEY_COST: KEY_COST }) })
  const browser = await chromium.launch({ executablePath: findChromium() })
  try {
    return await measure(browser, network)
  } finally {
    await browser.close()
    await network.close()
  }
}
