// The land map with 900,000 districts in the built app, on a processor slowed down four times.
import type { Browser, Page } from 'playwright-core'
import type { Network } from '../network/open.ts'
import { createWallet } from '../test/app/app-driver.ts'
import { calmest, type Figure } from './measure.ts'
import { withAppOpen } from './with-app-open.ts'

const DISTRICTS = 900_000
const SLOWED_DOWN = 4
const MOVES = 40
const WHEELS = 20
/** A busy machine makes a figure larger, never smaller. */
const READINGS = 3

interface Watch {
  /** Milliseconds of each frame, from its first script to the end of its painting. */
  frames: number[]
  /** The longest time for which nothing else ran. */
  longest: number
  /** When the first districts came, and when they were on the picture. */
  answeredAt: number
  drawnAt: number
}

/** Counts frames and pauses in the page. */
const watch = (page: Page): Promise<unknown> =>
  page.addInitScript(() => {
    const seen: Watch = { frames: [], longest: 0, answeredAt: 0, drawnAt: 0 }
    Object.assign(window, { seen })
    const ask = window.requestAnimationFrame.bind(window)
    const { port1, port2 } = new MessageChannel()
    let began = 0
    port1.onmessage = () => {
      seen.frames.push(performance.now() - began)
      began = 0
    }
    window.requestAnimationFrame = (task) =>
      ask((time) => {
        if (began === 0) {
          began = performance.now()
          port2.postMessage(null)
        }
        task(time)
      })
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) seen.longest = Math.max(seen.longest, duration)
    }).observe({ type: 'longtask' })
    // The survey is read beside the page.
    window.Worker = class extends Worker {
      constructor(url: string | URL, options?: WorkerOptions) {
        super(url, options)
        this.addEventListener('message', () => (seen.answeredAt ||= performance.now()))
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
    const copy = { ...seen, frames: seen.frames.splice(0) }
    Object.assign(seen, { longest: 0, answeredAt: 0, drawnAt: 0 })
    return copy
  })

/** All but the slowest twentieth of the frames stay under it. */
async function frameOf(page: Page, act: () => Promise<unknown>): Promise<number> {
  await seenSince(page)
  await act()
  const frames = (await seenSince(page)).frames.sort((a, b) => a - b)
  return frames[Math.floor(0.95 * frames.length)] ?? Number.POSITIVE_INFINITY
}

async function drag(page: Page): Promise<void> {
  await page.mouse.move(300, 600)
  await page.mouse.down()
  for (let at = 1; at <= MOVES; at++) await page.mouse.move(300 - 5 * at, 600 - 6 * at)
  await page.mouse.up()
}

async function zoom(page: Page): Promise<void> {
  await page.mouse.move(200, 500)
  for (let at = 0; at < 2 * WHEELS; at++) await page.mouse.wheel(0, at < WHEELS ? -60 : 60)
}

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  network.apps.land.districts = DISTRICTS
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, deviceScaleFactor: 2 })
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
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
  await page.getByRole('button', { name: 'Apps', exact: true }).click()
  const readings: Watch[] = []
  for (let round = 0; round < READINGS; round++) {
    if (round > 0) await page.getByRole('button', { name: 'close', exact: true }).click()
    await seenSince(page)
    await page.evaluate(() => window.dispatchEvent(new CustomEvent('quenrix:open-app', { detail: { id: 'map' } })))
    await page.locator(`canvas[data-drawn="${DISTRICTS}"]`).waitFor({ timeout: 300_000 })
    readings.push(await seenSince(page))
  }
  const least = (figure: (watch: Watch) => number) => Math.min(...readings.map(figure))
  const longest = least((reading) => reading.longest)
  const first = least(({ answeredAt, drawnAt }) => drawnAt - answeredAt)

  const far = await calmest(() => frameOf(page, () => drag(page)))
  const zooming = await calmest(() => frameOf(page, () => zoom(page)))
  await page.getByRole('button', { name: 'Genesis', exact: true }).click()
  await page.getByRole('button', { name: 'Close', exact: true }).click()
  for (let step = 0; step < 2; step++) await page.getByRole('button', { name: 'further' }).click()
  const near = await calmest(() => frameOf(page, () => drag(page)))
  return [
    { what: 'reading the survey holds the page', value: longest, atMost: 50, unit: 'ms' },
    { what: 'the first picture comes after its data by', value: first, atMost: 300, unit: 'ms' },
    { what: 'dragging the whole land: a frame', value: far, atMost: 16, unit: 'ms' },
    { what: 'dragging districts of 4 pixels: a frame', value: near, atMost: 16, unit: 'ms' },
    { what: 'zooming: a frame', value: zooming, atMost: 16, unit: 'ms' },
  ]
}

export const largeLand = {
  name: 'a land of 900,000 districts on a slow phone',
  measure: () => withAppOpen(measureIn),
}
