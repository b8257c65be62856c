// The moving wallpapers on a phone's screen, on a processor slowed down four times: how much of a frame their script
// takes, and that nothing runs while nobody sees them.
import type { Browser, Page } from 'playwright-core'
import { LIVE_WALLS, type LiveWallId } from '#ui/look/live-walls.ts'
import { calmest, type Figure } from '../measure.ts'
import { loadParts, withStageOpen } from '../page/with-stage-open.ts'

type Renderer = typeof import('../../src/desktop/wallpapers/renderer.ts')

const SLOWED_DOWN = 4
const FRAMES = 24

/**
 * Milliseconds of script in a usual frame (they are all alike), and how many callbacks still ran while the wall was
 * hidden.
 */
const watchWall = (page: Page, id: LiveWallId): Promise<{ script: number; hidden: number }> =>
  page.evaluate(
    async ([id, wanted]) => {
      const { createLiveWall } = (window as unknown as { parts: Renderer }).parts
      const took: number[] = []
      let callbacks = 0
      const ask = window.requestAnimationFrame
      const canvas = document.createElement('canvas')
      canvas.style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%'
      document.body.append(canvas)
      const wall = await new Promise<ReturnType<typeof createLiveWall>>((done) => {
        window.requestAnimationFrame = (draw) =>
          ask((time) => {
            const before = wall.frames()
            const began = performance.now()
            callbacks++
            draw(time)
            if (wall.frames() > before) took.push(performance.now() - began)
            if (took.length === wanted) done(wall)
          })
        const wall = createLiveWall(canvas, id, { seed: 1 })
        // As many sparks as the wall of the chain ever shows.
        wall.feed({ events: Array.from({ length: 13 }, () => [0, 3] as const), length: 150 })
      })
      canvas.style.display = 'none'
      const aMoment = () => new Promise((done) => setTimeout(done, 300))
      await aMoment()
      callbacks = 0
      await aMoment()
      wall.stop()
      canvas.remove()
      window.requestAnimationFrame = ask
      took.sort((a, b) => a - b)
      return { script: took[Math.floor(took.length / 2)] ?? 0, hidden: callbacks }
    },
    [id, FRAMES] as const,
  )

async function measureIn(browser: Browser, address: string): Promise<Figure[]> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, deviceScaleFactor: 2.625 })
  const page = await context.newPage()
  await loadParts(page, address, ['/src/desktop/wallpapers/renderer.ts'])
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
  const figures: Figure[] = []
  let hidden = 0
  for (const { id, name } of LIVE_WALLS) {
    const script = await calmest(async () => {
      const seen = await watchWall(page, id)
      hidden = Math.max(hidden, seen.hidden)
      return seen.script
    })
    figures.push({ what: `${name}: script of a frame`, value: script, atMost: 8, unit: 'ms' })
  }
  return [...figures, { what: 'frames that a hidden one asks for', value: hidden, atMost: 0, unit: 'frames' }]
}

export const movingWallpapers = { name: 'moving wallpapers on a slow phone', measure: () => withStageOpen(measureIn) }
