// The casino's fullest floor, and the first picture of everything you can sit down at.
import type { Browser, Page } from 'playwright-core'
import { FLOORS } from '#apps/casino/floor/records.ts'
import { calmest, calmestOfEach, type Figure, ROUNDS } from '../measure.ts'
import { workOf } from '../page/frames.ts'
import { withStageOpen } from '../page/with-stage-open.ts'

/** How many times as long a slow phone takes. */
const SLOWED_DOWN = 4

/** One thing for each way of using it. */
const THINGS = [...new Map(FLOORS.flatMap(({ things }) => things.map(({ use, id }) => [use?.game, id] as const)))]
  .filter(([game]) => game !== undefined)
  .map(([, id]) => id)

const use = (page: Page, id: string) =>
  page.evaluate((thing) => (window as unknown as { useThing: (id: string) => void }).useThing(thing), id)

/** What its script does for a frame, in milliseconds: all but the slowest twentieth stay under it. */
async function scriptOfFrame(page: Page, ms = 2000): Promise<number> {
  const frames = await workOf(page, 'FireAnimationFrame', () => page.waitForTimeout(ms))
  return frames[Math.floor(0.05 * frames.length)] ?? Number.POSITIVE_INFINITY
}

/**
 * The slowest game, and its milliseconds of script for a frame. The one that seems slowest is measured again, in case
 * only the machine was busy.
 */
async function slowestGame(page: Page): Promise<readonly [id: string, ms: number]> {
  const frames = new Map(THINGS.map((id) => [id, Number.POSITIVE_INFINITY]))
  const slowest = () => [...frames].reduce((one, other) => (other[1] > one[1] ? other : one))
  for (let turn = 0; turn < THINGS.length + ROUNDS; turn++) {
    const [id, ms] = slowest()
    await use(page, id)
    frames.set(id, Math.min(ms, await scriptOfFrame(page, 700)))
  }
  return slowest()
}

/** Milliseconds that the page works for the first picture of each thing. */
async function firstPictures(page: Page): Promise<readonly number[]> {
  await page.reload()
  await page.getByText('40 others here').waitFor()
  const times: number[] = []
  for (const id of THINGS) {
    const works = await workOf(page, 'ProxyMain::BeginMainFrame', () =>
      page.evaluate(async (thing) => {
        ;(window as unknown as { useThing: (id: string) => void }).useThing(thing)
        for (let frames = 0; frames < 4; frames++) await new Promise(requestAnimationFrame)
      }, id),
    )
    times.push(works[0] ?? Number.POSITIVE_INFINITY)
  }
  return times
}

async function measureIn(browser: Browser, address: string): Promise<Figure[]> {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } })
  await page.goto(`${address}/test/stage/index.html?show=GrandCasino&at=2&people=40`)
  await page.getByText('40 others here').waitFor()
  const frame = await calmest(() => scriptOfFrame(page))
  const first = await calmestOfEach(() => firstPictures(page))
  const [game, gameFrame] = await slowestGame(page)
  const slowest = Math.max(...first)
  const which = THINGS[first.indexOf(slowest)]
  return [
    { what: 'the script of a frame on its fullest floor', value: SLOWED_DOWN * frame, atMost: 8, unit: 'ms' },
    {
      what: `the script of a frame at the slowest game, ${game}`,
      value: SLOWED_DOWN * gameFrame,
      atMost: 8,
      unit: 'ms',
    },
    { what: `the slowest first picture, ${which}`, value: SLOWED_DOWN * slowest, atMost: 50, unit: 'ms' },
  ]
}

export const anEveningAtTheCasino = {
  name: 'an evening at the casino on a slow phone',
  measure: () => withStageOpen(measureIn),
}
