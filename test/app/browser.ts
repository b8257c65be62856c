// One Chromium for all whole-app tests, and the app built for the local network. A test connects to it with `openBrowser`.
import { type Browser, chromium } from 'playwright-core'
import { inject } from 'vitest'
import type { TestProject } from 'vitest/node'
import { buildApp } from '../../network/app-build.ts'
import { findChromium } from '../../scripts/chromium.mjs'

declare module 'vitest' {
  interface ProvidedContext {
    browser: string
    /** The folder of the built app. */
    app: string
  }
}

export default async function setUp(project: TestProject): Promise<() => Promise<void>> {
  const app = await buildApp()
  const server = await chromium.launchServer({ executablePath: findChromium() })
  project.provide('browser', server.wsEndpoint())
  project.provide('app', app)
  return () => server.close()
}

/** A busy machine is slower, not wrong: the time limit of the test itself is the one that counts. */
const PATIENCE_MS = 300_000

export async function openBrowser(): Promise<Browser> {
  const browser = await chromium.connect(inject('browser'))
  browser.on('context', (context) => context.setDefaultTimeout(PATIENCE_MS))
  return browser
}
