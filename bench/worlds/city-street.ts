// A walk through the streets of a grown town: what it costs the graphics card, and how much memory each frame leaves
// behind.
import type { Browser } from 'playwright-core'
import { createStreetCars } from '../../src/apps/city/street/cars.ts'
import { buildStreetScene } from '../../src/apps/city/street/scene/scene.ts'
import { streetTown } from '../../src/apps/city/street/street-town.testing.ts'
import { calmest, type Figure } from '../measure.ts'
import { workOf } from '../page/frames.ts'
import { withStageOpen } from '../page/with-stage-open.ts'

const LOOK_MS = 2_000
const FRAMES = 2_000

/** Bytes that a frame of the cars and of a walker leaves behind. */
async function madeByAFrame(): Promise<number> {
  const { city, plot } = streetTown(3)
  const { obstacles, start } = buildStreetScene(city, plot, null)
  const cars = createStreetCars(city)
  const frames = (many: number) => {
    for (let frame = 0; frame < many; frame++) {
      cars.tick(0.016, start)
      obstacles.step(start.x, start.z, 0.05, 0.03)
    }
  }
  // Until a frame is compiled for speed, its numbers are objects, so the first frames don't count.
  frames(10 * FRAMES)
  return calmest(async () => {
    const before = process.memoryUsage().heapUsed
    frames(FRAMES)
    const made = process.memoryUsage().heapUsed - before
    return made < 0 ? Number.POSITIVE_INFINITY : made / FRAMES
  })
}

async function drawnIn(browser: Browser, address: string): Promise<Figure[]> {
  const page = await browser.newPage({ viewport: { width: 240, height: 240 } })
  page.setDefaultTimeout(300_000)
  await page.goto(`${address}/test/stage/index.html?show=CityStreets&era=3`)
  const mark = await page.waitForSelector('[data-calls]')
  const scripts = await workOf(page, 'FireAnimationFrame', () => page.waitForTimeout(LOOK_MS))
  return [
    { what: 'draw calls', value: Number(await mark.getAttribute('data-calls')), atMost: 100, unit: 'a frame' },
    {
      what: 'script',
      value: scripts[Math.floor(0.05 * scripts.length)] ?? Number.POSITIVE_INFINITY,
      atMost: 8,
      unit: 'ms a frame',
    },
  ]
}

async function measure(): Promise<Figure[]> {
  const made = await madeByAFrame()
  return [...(await withStageOpen(drawnIn)), { what: 'made anew', value: made, atMost: 200, unit: 'bytes a frame' }]
}

export const theStreetsOfACity = { name: 'the streets of a city', measure }
