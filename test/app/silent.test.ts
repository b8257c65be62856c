// The reader takes every question and answers none.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { APPS } from '#apps/apps.ts'
import { createWallet, openApp } from './app-driver.ts'
import { browser, network } from './stage.ts'

/** They show what is on this device, play by themselves, or ask somebody else. Maps and worlds wait in threads of their own. */
const WORKS_WITHOUT = [
  ...['Mail', 'Workshop', 'Oramel', 'Player', 'Clicker', 'Zevizo', 'Link Twetch', 'Personalize'],
  ...['Library', 'Crask', 'Quarfe'],
  ...['Velmora', 'Sumaris', 'Network map'],
]
const WORLDS = ['Velmora Maze', 'Velmora Downhill', 'Velmora Grand Casino', 'Rur Idezo', 'The Ravid', 'Viv Evizu']

async function silence(page: Page): Promise<void> {
  const { reader, fallbackReader } = await page.evaluate(async () => (await fetch('/hosts.json')).json())
  await page.route(
    ({ href }) => href.startsWith(reader) || href.startsWith(fallbackReader),
    () => {},
  )
}

test('with a reader that never answers, every app says so within 25 seconds, and offers to try again', async () => {
  const page = await browser.newPage({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  await page.goto(network.app)
  await createWallet(page, 'correct horse battery')
  await page.addLocatorHandler(page.getByRole('button', { name: 'Got it' }), (button) => button.click())
  await silence(page)
  await page.clock.install()
  const mute: string[] = []
  for (const { name, unlisted, screen } of APPS) {
    if (unlisted || !screen || WORLDS.includes(name)) continue
    const app = (await openApp(page, name)).first()
    const loading = app.locator('[aria-busy=true]').or(app.getByRole('status').filter({ hasText: /…$/ }))
    const again = app.getByRole('button', { name: 'Try again' })
    const isSaid = async () =>
      (await loading.count()) === 0 && (WORKS_WITHOUT.includes(name) || (await again.count()) > 0)
    for (let second = 0; second < 25 && !(await isSaid()); second++) await page.clock.fastForward(1_000)
    if (!(await isSaid())) mute.push(name)
  }
  expect(mute).toEqual([])
  await page.close()
})
