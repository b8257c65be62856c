// A home with sixty icons in the built app, on a processor slowed down four times: how soon it shows after a tap on its
// tab, and how much of a frame dragging an icon takes.
import type { Browser, Locator, Page } from 'playwright-core'
import type { Network } from '../../network/open.ts'
import { listApps } from '../../network/services/reader/apps/desktop.ts'
import { createWallet } from '../../test/app/drive/app-driver.ts'
import { calmest, type Figure } from '../measure.ts'
import { slowestAnswer } from '../page/frames.ts'
import { withAppOpen } from '../page/with-app-open.ts'

const ICONS = 60
/** How many times as long a slow phone takes. */
const SLOWED_DOWN = 4
const MOVES = 60

/**
 * Milliseconds of script that a move takes while an icon or a window is dragged: all but the slowest twentieth stay
 * under it.
 */
async function dragging(page: Page, what: Locator): Promise<number> {
  await page.evaluate(() => {
    const took: number[] = []
    let began = 0
    window.addEventListener('pointermove', () => (began = performance.now()), true)
    window.addEventListener('pointermove', () => took.push(performance.now() - began))
    Object.assign(window, { took })
  })
  const { x = 0, y = 0 } = (await what.boundingBox()) ?? {}
  await page.mouse.move(x + 40, y + 25)
  await page.mouse.down()
  for (let at = 1; at <= MOVES; at++) await page.mouse.move(x + 40 + 10 * at, y + 25 + 8 * at)
  await page.mouse.up()
  const took = await page.evaluate(() => (window as unknown as { took: number[] }).took.sort((a, b) => a - b))
  return took[Math.floor(0.95 * took.length)] ?? Number.POSITIVE_INFINITY
}

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  const apps = Array.from({ length: ICONS }, (_, at) => ({ name: `App ${at + 1}`, kind: at % 2 ? 'game' : 'site' }))
  const shown = ['directory', ...(await listApps(network, apps)).map((txid) => `app:${txid}`)]
  const context = await browser.newContext({ viewport: { width: 412, height: 915 } })
  const page = await context.newPage()
  await page.addInitScript((ids) => {
    localStorage.setItem('quenrix.desktop.shown', JSON.stringify(ids))
    // Marks this home as arranged long ago, so that the app leaves it as it is.
    for (const step of ['clean', 'folders', 'brevhold']) localStorage.setItem(`quenrix.desktop.${step}.v1`, '1')
  }, shown)
  await page.goto(network.app)
  await createWallet(page, 'correct horse battery')
  await page.locator('[data-id]').nth(ICONS).waitFor({ state: 'attached' })

  const tab = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const first = await calmest(async () => {
    await tab('Wallet')
    return slowestAnswer(page, () => tab('Apps'))
  })
  await page.setViewportSize({ width: 1280, height: 800 })
  const icon = await dragging(page, page.locator('[data-id="directory"]'))
  const app = page.getByRole('region', { name: 'Personalize', exact: true })
  const opening = await calmest(async () => {
    if (await app.count()) await app.getByRole('button', { name: 'close Personalize', exact: true }).click()
    await page.getByRole('button', { name: 'All apps', exact: true }).last().click()
    const press = page
      .getByRole('dialog', { name: 'All apps' })
      .getByRole('button', { name: 'Personalize', exact: true })
    await press.waitFor()
    return slowestAnswer(page, async () => {
      await press.click()
      await app.getByRole('heading').first().waitFor()
    })
  })
  const window = await dragging(page, app)
  return [
    { what: `${ICONS} icons show after a tap on their tab in`, value: SLOWED_DOWN * first, atMost: 150, unit: 'ms' },
    { what: 'dragging an icon: script of a frame', value: SLOWED_DOWN * icon, atMost: 16, unit: 'ms' },
    { what: 'an app whose code is there shows in', value: SLOWED_DOWN * opening, atMost: 100, unit: 'ms' },
    { what: 'dragging a window: script of a frame', value: SLOWED_DOWN * window, atMost: 16, unit: 'ms' },
  ]
}

export const fullHome = { name: 'a full home on a slow phone', measure: () => withAppOpen(measureIn) }
