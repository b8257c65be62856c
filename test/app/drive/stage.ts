// The browser and the network that every whole-app test uses. Importing this file opens both for the test file, and
// closes them after it.
import type { Browser } from 'playwright-core'
import { afterAll, beforeAll, inject } from 'vitest'
import { type Network, openNetwork } from '../../../network/open.ts'
import { openBrowser } from '../browser.ts'

export let browser: Browser
/** A fresh local network; it serves the app at `network.app`. */
export let network: Network

beforeAll(async () => {
  browser = await openBrowser()
  network = await openNetwork({ app: inject('app') })
})
afterAll(async () => {
  await browser.close()
  await network.close()
})
