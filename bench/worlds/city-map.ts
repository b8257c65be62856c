// The city's map on a phone, on a processor slowed down four times: a grown town with its cars, people and smoke.
import { setTimeout } from 'node:timers/promises'
import type { Browser, CDPSession, Page } from 'playwright-core'
import type { CityMapStage } from '../../src/apps/city/map/map.stage.tsx'
import { calmest, type Figure } from '../measure.ts'
import { workOf } from '../page/frames.ts'
import { withStageOpen } from '../page/with-stage-open.ts'

/** How many times as long a slow phone takes. */
const SLOWED_DOWN = 4
const LOOK_MS = 1_500
const MOVES = 60

/** Drags the map with a finger, there and back. */
async function drag(devtools: CDPSession): Promise<void> {
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', at = 0) => {
    const touchPoints = type === 'touchEnd' ? [] : [{ x: 300 - 3 * at, y: 600 - 5 * at }]
    return devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
  }
  await touch('touchStart')
  for (let at = 1; at <= 2 * MOVES; at++) await touch('touchMove', Math.min(at, 2 * MOVES - at))
  await touch('touchEnd')
}

/** What the map's own code takes for a frame: all but the slowest twentieth stay under it. */
async function scriptOf(page: Page, act: () => Promise<unknown>): Promise<number> {
  const frames = await workOf(page, 'FireAnimationFrame', act)
  return frames[Math.floor(0.05 * frames.length)] ?? Number.POSITIVE_INFINITY
}

/** How many pieces of the ground are drawn again when a house is built in the middle of one. */
const bakesOfAHouse = (page: Page): Promise<number> =>
  page.evaluate(async () => {
    const { view, build } = (window as unknown as { cityMap: CityMapStage }).cityMap
    const { ground } = view.debug()
    const frames = async () => {
      for (let frame = 0; frame < 20; frame++) await new Promise(requestAnimationFrame)
    }
    // This change draws the pieces at the edge of the view, which would otherwise be counted below.
    build(25, 55)
    await frames()
    const before = ground.bakes
    build(23, 55)
    await frames()
    return ground.bakes - before
  })

async function measureIn(browser: Browser, address: string): Promise<Figure[]> {
  const context = await browser.newContext({
    viewport: { width: 412, height: 915 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
  })
  const page = await context.newPage()
  await page.goto(`${address}/test/stage/index.html?show=CityMap&era=2`)
  await page.waitForFunction(() => 'cityMap' in window)
  // The streets fill one car after the other.
  await setTimeout(4_000)
  const devtools = await context.newCDPSession(page)
  const stands = await calmest(() => scriptOf(page, () => setTimeout(LOOK_MS)))
  const dragged = await calmest(() => scriptOf(page, () => drag(devtools)))
  return [
    { what: 'script of a frame while the map stands', value: SLOWED_DOWN * stands, atMost: 8, unit: 'ms' },
    { what: 'script of a frame while it is dragged', value: SLOWED_DOWN * dragged, atMost: 8, unit: 'ms' },
    { what: 'ground drawn anew for a house', value: await bakesOfAHouse(page), atMost: 1, unit: 'of 16 pieces' },
  ]
}

export const aCityOnAPhone = { name: 'the map of a city on a slow phone', measure: () => withStageOpen(measureIn) }
