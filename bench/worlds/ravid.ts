// A walkable city of 300 apps on a phone's screen, on a processor slowed down four times: how long raising it keeps the
// page from answering, and what a picture of it costs.
import type { Browser, Page } from 'playwright-core'
import { calmest, type Figure } from '../measure.ts'
import { heldWhile } from '../page/frames.ts'
import { loadParts, withStageOpen } from '../page/with-stage-open.ts'

type View3d = import('../../src/games/world3d/view.ts').View3d
type Stage = typeof import('../../src/apps/ravid/city/city.stage.tsx')
type HallStage = typeof import('../../src/apps/ravid/halls/scene/halls.stage.tsx')
type Raised = Awaited<ReturnType<Stage['raiseSampleCity']>>

const STAGES = ['/src/apps/ravid/city/city.stage.tsx', '/src/apps/ravid/halls/scene/halls.stage.tsx']
const SLOWED_DOWN = 4
const APPS = 300

/** Opens a page that has never raised a city, since it is the first one that people wait for. */
async function openStage(browser: Browser, address: string): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 } })
  const page = await context.newPage()
  await loadParts(page, address, STAGES)
  await page.evaluate(() => {
    const { parts } = window as unknown as { parts: Stage & HallStage }
    const view = parts.openCityView(document.body)
    view.rest(true)
    // A browser without a graphics card reads each picture back to show it.
    view.canvas.style.display = 'none'
    Object.assign(window, parts, { view })
  })
  return page
}

const raise = (page: Page): Promise<unknown> =>
  page.evaluate(async (many) => {
    const { view, raiseSampleCity } = window as unknown as Stage & { view: View3d }
    Object.assign(window, { raised: await raiseSampleCity(view, many) })
  }, APPS)

/** The most draw calls that any look takes, from the square, a street, outside and above. */
const mostCalls = (page: Page): Promise<number> =>
  page.evaluate(() => {
    const { view, city, layout } = (window as unknown as { raised: Raised }).raised
    const { renderer, scene, camera } = view
    // Beams are in the sky at any time.
    for (const { app } of layout.buildings.slice(0, 12)) city.pulse(app.id, 0)
    city.tick(500)
    const spots: readonly (readonly [x: number, y: number, z: number])[] = [
      [0, 1.7, 23],
      [30, 1.7, 44],
      [0, 1.7, -layout.edge - 30],
      [0, 0.7 * layout.bound, 1.2 * layout.bound],
    ]
    let most = 0
    for (const [x, y, z] of spots)
      for (let turn = 0; turn < 12; turn++) {
        camera.position.set(x, y, z)
        camera.rotation.set(y > 10 ? -0.5 : 0, (turn / 12) * Math.PI * 2, 0)
        renderer.render(scene, camera)
        most = Math.max(most, renderer.info.render.calls)
      }
    return most
  })

/** Textures and geometries that fifty doors in a row leave behind, beyond those of the first. */
async function leftByDoors(browser: Browser, address: string): Promise<number> {
  const page = await openStage(browser, address)
  const { first, last } = await page.evaluate(() => {
    const { view, walkThroughHalls } = window as unknown as HallStage & { view: View3d }
    return walkThroughHalls(view, 50)
  })
  await page.context().close()
  return (last?.textures ?? 0) + (last?.geometries ?? 0) - (first?.textures ?? 0) - (first?.geometries ?? 0)
}

async function measureIn(browser: Browser, address: string): Promise<Figure[]> {
  let calls = 0
  const held = await calmest(async () => {
    const page = await openStage(browser, address)
    // The work is cut by the clock: slowed down, it is cut into smaller pieces.
    const devtools = await page.context().newCDPSession(page)
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
    const longest = await heldWhile(page, () => raise(page))
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
    calls = await mostCalls(page)
    await page.context().close()
    return longest
  })
  return [
    { what: `raising ${APPS} houses holds the page`, value: held, atMost: 50, unit: 'ms' },
    { what: 'draw calls of a picture', value: calls, atMost: 100, unit: 'calls' },
    { what: 'fifty doors leave behind', value: await leftByDoors(browser, address), atMost: 0, unit: 'things' },
  ]
}

export const theRavid = { name: 'the Ravid with 300 apps on a slow phone', measure: () => withStageOpen(measureIn) }
