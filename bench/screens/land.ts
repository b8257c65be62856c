// The land map with 900,000 districts in the built app, on a processor slowed down four times.
import { setTimeout } from 'node:timers/promises'
import type { Browser, CDPSession, Page } from 'playwright-core'
import type { Network } from '../../network/open.ts'
import { createWallet } from '../../test/app/drive/app-driver.ts'
import { calmest, type Figure, ROUNDS } from '../measure.ts'
import { frameOf, heldWhile } from '../page/frames.ts'
import { withAppOpen } from '../page/with-app-open.ts'

const DISTRICTS = 900_000
const SLOWED_DOWN = 4
const MOVES = 40
const WHEELS = 20
const LOOK_MS = 1_000

interface Watch {
  /** When the first districts came, and when they were on the picture. */
  answeredAt: number
  drawnAt: number
}

const watch = (page: Page): Promise<unknown> =>
  page.addInitScript(() => {
    const seen: Watch = { answeredAt: 0, drawnAt: 0 }
    Object.assign(window, { seen })
    // The survey is read in a worker. Others make the keys of saves: theirs bring no districts.
    window.Worker = class extends Worker {
      constructor(url: string | URL, options?: WorkerOptions) {
        super(url, options)
        this.addEventListener('message', ({ data }) => {
          if (data?.page?.heights) seen.answeredAt ||= performance.now()
        })
      }
    }
    new MutationObserver(() => {
      const drawn = Number(document.querySelector<HTMLElement>('canvas[data-drawn]')?.dataset.drawn)
      if (drawn > 1 && seen.drawnAt === 0) seen.drawnAt = performance.now()
    }).observe(document, { subtree: true, attributes: true, attributeFilter: ['data-drawn'] })
  })

const seenSince = (page: Page): Promise<Watch> =>
  page.evaluate(() => {
    const { seen } = window as unknown as { seen: Watch }
    const copy = { ...seen }
    Object.assign(seen, { answeredAt: 0, drawnAt: 0 })
    return copy
  })

/** With a finger, there and back. */
async function drag(devtools: CDPSession): Promise<void> {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', at = 0) => {
    const touchPoints = type === 'touchEnd' ? [] : [{ x: 300 - 5 * at, y: 600 - 6 * at }]
    return devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
  }
  await touch('touchStart')
  for (let at = 1; at <= 2 * MOVES; at++) await touch('touchMove', Math.min(at, 2 * MOVES - at))
  await touch('touchEnd')
}

/** What a frame takes once somebody has looked at the land for a moment. */
const frameOfUse = (page: Page, act: () => Promise<unknown>): Promise<number> =>
  calmest(async () => {
    await setTimeout(LOOK_MS)
    return frameOf(page, act)
  })

async function zoom(page: Page): Promise<void> {
  await page.mouse.move(200, 500)
  for (let at = 0; at < 2 * WHEELS; at++) await page.mouse.wheel(0, at < WHEELS ? -60 : 60)
}

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  network.apps.land.districts = DISTRICTS
  const context = await browser.newContext({
    viewport: { width: 412, height: 915 },
    deviceScaleFactor: 2,
    hasTouch: true,
  })
  const page = await context.newPage()
  await watch(page)
  // This chain is shorter than the land.
  const tip = { json: { blocks: DISTRICTS + 2 }, headers: { 'access-control-allow-origin': '*' } }
  await page.route('**/chain/info', (route) => route.fulfill(tip))
  await page.addInitScript(() => localStorage.setItem('velmora.look', 'grid'))
  // The news of a higher price would cover the map.
  await page.addInitScript(() => localStorage.setItem('velmora.priceStepSeen', 'nickel'))
  await page.goto(network.app)
  await createWallet(page, 'correct horse battery')
  const devtools = await context.newCDPSession(page)
  // The survey is read in pieces cut by the clock: slowed down, they are smaller.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
  await page.getByRole('button', { name: 'Apps', exact: true }).click()
  const readings: (Watch & { longest: number })[] = []
  for (let round = 0; round < ROUNDS; round++) {
    if (round > 0) await page.getByRole('button', { name: /^close / }).click()
    // Wait until the last map is gone, or its last frames would count for the next one.
    await page.locator('canvas[data-drawn]').waitFor({ state: 'detached' })
    await seenSince(page)
    await page.evaluate(() => window.dispatchEvent(new CustomEvent('quenrix:open-app', { detail: { id: 'map' } })))
    await page.locator('canvas[data-drawn]').waitFor({ timeout: 300_000 })
    const longest = await heldWhile(page, () =>
      page.locator(`canvas[data-drawn="${DISTRICTS}"]`).waitFor({ timeout: 300_000 }),
    )
    readings.push({ ...(await seenSince(page)), longest })
  }
  const least = (figure: (reading: (typeof readings)[number]) => number) => Math.min(...readings.map(figure))
  const longest = least((reading) => reading.longest)
  // The land in sight may be drawn from its own records before the survey answers. Such a round does not count.
  const after = ({ answeredAt, drawnAt }: Watch) =>
    drawnAt > answeredAt ? drawnAt - answeredAt : Number.POSITIVE_INFINITY
  const first = least(after)

  await page.getByRole('button', { name: 'The world', exact: true }).click()
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  const far = await frameOfUse(page, () => drag(devtools))
  const zooming = await frameOfUse(page, () => zoom(page))
  await page.getByRole('button', { name: 'Genesis', exact: true }).click()
  await page.getByRole('button', { name: 'Close', exact: true }).click()
  for (let step = 0; step < 2; step++) await page.getByRole('button', { name: 'further' }).click()
  const near = await frameOfUse(page, () => drag(devtools))
  return [
    { what: 'reading the survey holds the page', value: longest, atMost: 50, unit: 'ms' },
    { what: 'the first picture comes after its data by', value: first, atMost: 300, unit: 'ms' },
    { what: 'dragging the whole land: a frame', value: SLOWED_DOWN * far, atMost: 16, unit: 'ms' },
    { what: 'dragging districts of 4 pixels: a frame', value: SLOWED_DOWN * near, atMost: 16, unit: 'ms' },
    { what: 'zooming: a frame', value: SLOWED_DOWN * zooming, atMost: 16, unit: 'ms' },
  ]
}

export const largeLand = {
  name: 'a land of 900,000 districts on a slow phone',
  measure: () => withAppOpen(measureIn),
}
