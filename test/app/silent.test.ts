// The reader takes every request and never answers.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { APPS } from '#apps/apps.ts'
import { timeForEach } from './browser.ts'
import { createWallet, openApp } from './drive/app-driver.ts'
import { browser, network } from './drive/stage.ts'

/** Apps that begin with what the reader tells them. Others work without it, or ask somebody else. */
const TOLD = [
  ...[
    'Games',
    'Registry',
    'ID',
    'Den',
    'Profile',
    'Dwelm List',
    'ZEZ',
    'Moskel',
    'Quelvistor',
    'Sundrel',
    'Sites',
    'Kit',
  ],
  ...['Rich list', 'Disputes', 'Tazzlevid', 'Brakewood', 'Market', 'Mint', 'Ads', 'My listings', 'Pravel'],
]
/** Worlds that draw all the time and wait in threads of their own, whose clocks a test cannot set. */
const WORLDS = ['Velmora Maze', 'Velmora Downhill', 'Velmora Grand Casino', 'Rur Idezo', 'The Ravid', 'Viv Evizu']

/** Makes the reader silent; returns a function that tells how many requests it has had. */
async function silence(page: Page): Promise<() => number> {
  const { reader, fallbackReader } = await page.evaluate(async () => (await fetch('/hosts.json')).json())
  let asked = 0
  await page.route(
    ({ href }) => href.startsWith(reader) || href.startsWith(fallbackReader),
    () => void asked++,
  )
  return () => asked
}

/**
 * Stops the page's clock a little ahead of now. On a busy machine that moment may have passed already; then it tries
 * again, further ahead.
 */
async function stopClock(page: Page, ahead: number): Promise<void> {
  const at = await page.evaluate((ms) => Date.now() + ms, ahead)
  await page.clock.pauseAt(at).catch(() => stopClock(page, 2 * ahead))
}

test(
  'with a reader that never answers, every app says so within 25 seconds, and offers to try again',
  timeForEach(APPS),
  async () => {
    const page = await browser.newPage({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
    await page.goto(network.app)
    await createWallet(page, 'correct horse battery')
    await page.addLocatorHandler(page.getByRole('button', { name: 'Got it' }), (button) => button.click())
    const asked = await silence(page)
    await page.clock.install()
    for (const { name, unlisted, screen } of APPS) {
      if (unlisted || !screen || WORLDS.includes(name)) continue
      const before = asked()
      const app = (await openApp(page, name)).first()
      const loading = app.locator('[aria-busy=true]').or(app.getByRole('status').filter({ hasText: /…$/ }))
      const again = app.getByRole('button', { name: 'Try again' })
      const isSaid = async () => (await loading.count()) === 0 && (!TOLD.includes(name) || (await again.count()) > 0)
      // On a busy machine an app takes long to load, and its clock must not stop before it has asked.
      if (TOLD.includes(name)) await expect.poll(asked, { message: name }).toBeGreaterThan(before)
      for (let second = 0; second < 25 && !(await isSaid()); second++) await page.clock.fastForward(1_000)
      // Other services answer in real time, so the app's clock stands still to wait for them.
      await stopClock(page, 1_000)
      await expect.poll(isSaid, { message: name }).toBe(true)
      await page.clock.resume()
    }
    await page.close()
  },
)
