// A coin's price chart under a finger, on a processor slowed down four times.
import type { Browser, Page } from 'playwright-core'
import { bringTraders } from '../../network/life/traders.ts'
import type { Network } from '../../network/open.ts'
import { createWallet, openApp } from '../../test/app/drive/app-driver.ts'
import { calmest, type Figure } from '../measure.ts'
import { frameOf } from '../page/frames.ts'
import { withAppOpen } from '../page/with-app-open.ts'

const SLOWED_DOWN = 4
const CANDLES = 120
const STEPS = 100
const HOUR = 3_600

/** Five days of wandering prices, made up because this network's own market is only a day old. */
const candles = Array.from({ length: CANDLES }, (_, at) => {
  // Stays between 113 and 187, since the two waves add at most 28 and 9 to either side of 150.
  const price = (hour: number) => 150 + 28 * Math.sin(hour / 9) + 9 * Math.sin(hour * 1.7)
  const o = price(at)
  // The close is the next candle's open, so the candles join without gaps. The first opens at 150
  // and closes at about 162, which gives it a high of about 166 and a low of 147.
  const c = price(at + 1)
  const traded = { q: 2e7 + (at % 7) * 3e7, v: 480_000, n: 1 + (at % 4) }
  return { t: 1_780_000_000 + at * HOUR, o, c, h: Math.max(o, c) + 4, l: Math.min(o, c) - 3, ...traded }
})

async function follow(page: Page): Promise<void> {
  const chart = page.getByRole('img', { name: 'Price candles' })
  const box = await chart.boundingBox()
  if (!box) throw new Error('The chart is not in sight.')
  const { x, y, width, height } = box
  // Moves from 10 pixels inside the left edge to about 70 short of the right one. On a chart 380
  // wide the last step lands at x + 307. The height changes by up to 8 pixels, so the pointer also
  // moves up and down.
  for (let step = 0; step < STEPS; step++)
    await page.mouse.move(x + 10 + ((width - 80) * step) / STEPS, y + height / 2 + (step % 9))
}

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  await bringTraders(network)
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, deviceScaleFactor: 2 })
  const page = await context.newPage()
  // Has to be in place before the app loads. The real answer is fetched and passed on, with only
  // its candles replaced.
  await page.route('**/api/market/*', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, json: { ...(await response.json()), candles } })
  })
  await page.goto(network.app)
  await createWallet(page, 'correct horse battery')
  const app = await openApp(page, 'Sundrel')
  await app.getByRole('table').getByText('$LANT').click()
  // Mouse positions are relative to the viewport, so a chart below its edge would not feel the
  // pointer.
  await page.getByRole('img', { name: 'Price candles' }).scrollIntoViewIfNeeded()
  const value = SLOWED_DOWN * (await calmest(() => frameOf(page, () => follow(page))))
  return [{ what: 'the line follows the finger: a frame', value, atMost: 16, unit: 'ms' }]
}

export const aPriceChart = { name: 'a price chart on a slow phone', measure: () => withAppOpen(measureIn) }
