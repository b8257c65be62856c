// One Chromium for all whole-app tests, and the app built for the local network. A test connects to it with
// `openBrowser`.
import { type Browser, chromium, type Page } from 'playwright-core'
import { inject } from 'vitest'
import type { TestProject } from 'vitest/node'
import { buildApp } from '../../network/app-build.ts'
import { findChromium } from '../../scripts/chromium.mjs'

declare module 'vitest' {
  interface ProvidedContext {
    browser: string
    /** The folder of the built app. */
    app: string
    /** How long a step of a walk may take. */
    patience: number
  }
}

/**
 * Chromium loads a search box into every window, though nobody sees it, and starts a spare process for the next page.
 * For each phone of a walk, that takes the processor more than two seconds. Chromium only heeds the last
 * `--disable-features`, so this list also has what Playwright turns off.
 */
const WITHOUT = [
  ...['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'SpareRendererForSitePerProcess'],
  ...['AvoidUnnecessaryBeforeUnloadCheckSync', 'DestroyProfileOnBrowserClose', 'HttpsUpgrades'],
  ...['HttpsFirstBalancedModeAutoEnable', 'LensOverlay', 'MediaRouter', 'PaintHolding'],
  ...['SuppressFullscreenFromUnfocusedView', 'ThirdPartyStoragePartitioning', 'AvoidCorsURLLoaderRestartOnRedirect'],
  ...['OptimizationHints', 'NetworkTimeServiceQuerying', 'AimEnabled', 'PreconnectToSearch'],
]
const chromiumWith = (...args: string[]) => ({
  executablePath: findChromium(),
  args: [`--disable-features=${WITHOUT}`, ...args],
})

export default async function setUp(project: TestProject): Promise<() => Promise<void>> {
  const app = await buildApp()
  const server = await chromium.launchServer(chromiumWith())
  project.provide('browser', server.wsEndpoint())
  project.provide('app', app)
  return () => server.close()
}

/**
 * Gives a test that walks through a long list time for each thing on it: `test('…', timeForEach(APPS), async () => …)`.
 */
export const timeForEach = (list: readonly unknown[]) => ({ timeout: 60_000 * list.length })

/** How many times slower each page's processor is, to see how the app does on a slow phone or a busy machine. */
const SLOWER = Number(process.env.SLOWER ?? 1)

export const openBrowser = async (): Promise<Browser> => inPatience(await chromium.connect(inject('browser')))

/** A separate browser, for settings that have to be known before it starts. */
export const launchBrowser = async (...args: string[]): Promise<Browser> =>
  inPatience(await chromium.launch(chromiumWith(...args)))

function inPatience(browser: Browser): Browser {
  browser.on('context', (context) => {
    context.setDefaultTimeout(inject('patience'))
    if (SLOWER > 1) context.on('page', slowDown)
  })
  return browser
}

async function slowDown(page: Page): Promise<void> {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
}
