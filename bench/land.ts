// The land map with 900,000 districts in the built app, on a processor slowed down four times.
import type { Browser, Page } from 'playwright-core'
import type { Network } from '../network/open.ts'
import { createWallet } from '../test/app/app-driver.ts'
import type { Figure } from './measure.ts'
import { withAppOpen } from './with-app-open.ts'

/**
 * Opens the map twice in one page and keeps the smaller figure of the two openings, then traces
 * drags and zooms on the map that is still open. Scripts put in before the page loads note in
 * `window.seen` when a worker first answered and when districts were first drawn, while browser
 * traces tell how long the page's thread worked. The processor is slowed down only after the
 * wallet exists, so making the wallet isn't slowed. The frame figures depend on the order of the
 * steps, because each step starts from the view that the one before it left.
 */
const DISTRICTS = 900_000
const SLOWED_DOWN = 4
const MOVES = 40
const WHEELS = 20
/** A busy machine makes a figure larger, never smaller. */
const READINGS = 2

interface Watch {
  /** When the first districts came, and when they were on the picture. */
  answeredAt: number
  /**
   * Both times are read from the page's own clock, and 0 means that it hasn't happened yet.
   */
  drawnAt: number
}

/**
 * This must be called before the page is opened: an init script runs ahead of the page's own
 * scripts, so the app finds the replaced `Worker` when it makes its first one.
 */
const watch = (page: Page): Promise<unknown> =>
  page.addInitScript(() => {
    const seen: Watch = { answeredAt: 0, drawnAt: 0 }
    Object.assign(window, { seen })
    // The survey is read beside the page.
    window.Worker = class extends Worker {
      constructor(url: string | URL, options?: WorkerOptions) {
        super(url, options)
        // `||=` keeps the time of the first message, whichever worker sent it, until `seenSince`
        // sets it back to 0.
        this.addEventListener('message', () => (seen.answeredAt ||= performance.now()))
      }
    }
    new MutationObserver(() => {
      // Without such a canvas this is NaN, and NaN > 1 is false, so nothing is noted.
      const drawn = Number(document.querySelector<HTMLElement>('canvas[data-drawn]')?.dataset.drawn)
      if (drawn > 1 && seen.drawnAt === 0) seen.drawnAt = performance.now()
    }).observe(document, { subtree: true, attributes: true, attributeFilter: ['data-drawn'] })
  })

/**
 * Reads the times and starts afresh. The object is emptied in place, since the listeners of
 * `watch` hold on to that same object and would go on writing into the old one if it were
 * replaced.
 */
const seenSince = (page: Page): Promise<Watch> =>
  page.evaluate(() => {
    const { seen } = window as unknown as { seen: Watch }
    const copy = { ...seen }
    Object.assign(seen, { answeredAt: 0, drawnAt: 0 })
    return copy
  })

interface TraceEvent {
  readonly name: string
  readonly pid: number
  readonly tid: number
  /** Microseconds of the processor, which other programs on the machine don't lengthen. */
  readonly tdur?: number
  readonly args?: { readonly name?: string }
}

/** Milliseconds that the page's thread worked for each event of a name, the longest first. */
async function workOf(page: Page, name: string, act: () => Promise<unknown>): Promise<number[]> {
  const browser = page.context().browser()
  if (!browser) throw new Error('The page has no browser.')
  await browser.startTracing(page, { categories: ['toplevel', 'cc'] })
  await act()
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] }
  const threads = traceEvents.filter((event) => event.name === 'thread_name' && event.args?.name === 'CrRendererMain')
  // Thread numbers are compared together with their process, because a trace covers several
  // processes.
  const isPage = ({ pid, tid }: TraceEvent) => threads.some((thread) => thread.pid === pid && thread.tid === tid)
  const works = traceEvents.filter((event) => event.name === name && event.tdur !== undefined && isPage(event))
  // `tdur` is in microseconds: 2,500 becomes 2.5 ms.
  return works.map(({ tdur = 0 }) => tdur / 1_000).sort((a, b) => b - a)
}

/** All but the slowest twentieth of the frames stay under it. */
async function frameOf(page: Page, act: () => Promise<unknown>): Promise<number> {
  const frames = await workOf(page, 'ProxyMain::BeginMainFrame', act)
  // Of 40 frames this takes index 2, the third longest; of fewer than 20 it takes the longest. No
  // frames at all give infinity, which fails any limit instead of passing as 0.
  return frames[Math.floor(0.05 * frames.length)] ?? Number.POSITIVE_INFINITY
}

/**
 * Ends 200 pixels to the left and 240 above its start, with the button held throughout.
 */
async function drag(page: Page): Promise<void> {
  await page.mouse.move(300, 600)
  await page.mouse.down()
  for (let at = 1; at <= MOVES; at++) await page.mouse.move(300 - 5 * at, 600 - 6 * at)
  await page.mouse.up()
}

async function zoom(page: Page): Promise<void> {
  await page.mouse.move(200, 500)
  // The first 20 turns go one way and the next 20 go back, so their distances add up to 0.
  for (let at = 0; at < 2 * WHEELS; at++) await page.mouse.wheel(0, at < WHEELS ? -60 : 60)
}

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  network.apps.land.districts = DISTRICTS
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, deviceScaleFactor: 2 })
  const page = await context.newPage()
  await watch(page)
  // This chain is shorter than the land.
  const tip = { json: { blocks: DISTRICTS + 2 }, headers: { 'access-control-allow-origin': '*' } }
  // The tip is told as block 900,002. The header lets the page read the answer even if it asked
  // another origin.
  await page.route('**/chain/info', (route) => route.fulfill(tip))
  await page.addInitScript(() => localStorage.setItem('velmora.look', 'grid'))
  // The news of a higher price would cover the map.
  await page.addInitScript(() => localStorage.setItem('velmora.priceStepSeen', 'nickel'))
  await page.goto(network.app)
  await createWallet(page, 'correct horse battery')
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
  await page.getByRole('button', { name: 'Apps', exact: true }).click()
  const readings: (Watch & { longest: number })[] = []
  for (let round = 0; round < READINGS; round++) {
    if (round > 0) await page.getByRole('button', { name: 'close', exact: true }).click()
    // Forgets what was seen before this opening, or the first times would be those of an earlier
    // one.
    await seenSince(page)
    await page.evaluate(() => window.dispatchEvent(new CustomEvent('quenrix:open-app', { detail: { id: 'map' } })))
    await page.locator('canvas[data-drawn]').waitFor({ timeout: 300_000 })
    // Tracing begins once the canvas is there and ends when `data-drawn` has reached the full
    // count, so this is the longest single task in between. A trace without tasks gives infinity.
    const [longest = Number.POSITIVE_INFINITY] = await workOf(page, 'ThreadControllerImpl::RunTask', () =>
      page.locator(`canvas[data-drawn="${DISTRICTS}"]`).waitFor({ timeout: 300_000 }),
    )
    readings.push({ ...(await seenSince(page)), longest })
  }
  // Takes the minimum of each figure by itself, so the two figures may come from different rounds.
  const least = (figure: (reading: (typeof readings)[number]) => number) => Math.min(...readings.map(figure))
  const longest = least((reading) => reading.longest)
  const first = least(({ answeredAt, drawnAt }) => drawnAt - answeredAt)

  const far = await frameOf(page, () => drag(page))
  const zooming = await frameOf(page, () => zoom(page))
  // These clicks change the view between the two drags, so `far` has to be measured before them
  // and `near` after them.
  await page.getByRole('button', { name: 'Genesis', exact: true }).click()
  await page.getByRole('button', { name: 'Close', exact: true }).click()
  for (let step = 0; step < 2; step++) await page.getByRole('button', { name: 'further' }).click()
  const near = await frameOf(page, () => drag(page))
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
