// Draws a moving wallpaper on a canvas. The wallpaper stands still while nobody sees it.

import { randomBytes } from '#common/random.ts'
import { mulberry32 } from '#common/seeded.ts'
import type { LiveWallId } from '#ui/look/live-walls.ts'
import type { ReplayTimeline } from './chain/timeline.ts'
import { chanceFrom, type WallKind } from './wall.ts'
import { aurora } from './walls/aurora.ts'
import { chain } from './walls/chain.ts'
import { ember } from './walls/ember.ts'
import { flatEarth } from './walls/flat-earth.ts'
import { sea } from './walls/sea.ts'
import { stars } from './walls/stars.ts'

const KINDS: Readonly<Record<LiveWallId, WallKind>> = { stars, aurora, sea, ember, chain, flat: flatEarth }

export interface LiveWallOptions {
  /** Draws one picture that does not move, because the device asks for less motion. */
  calm?: boolean
  /** Draws the small picture with which the user chooses this wallpaper. It does not move either. */
  sample?: boolean
  /** Frames a second, 5 to 60. */
  fps?: number
  /** The most device pixels for one pixel of the page. */
  dprMax?: number
  /** The most device pixels along the longer side. */
  maxSide?: number
  seed?: number
}

export interface LiveWallHandle {
  /** Adapts to a new size of the canvas. */
  size(): void
  /** Ends the wallpaper for good. */
  stop(): void
  /** For the chain wallpaper: shows what the network wrote lately. */
  feed(timeline: ReplayTimeline | null): void
  /** For the chain wallpaper: shows one record of this class. */
  burst(recordClass: number): void
  /** How many frames were drawn so far. */
  frames(): number
}

const BLANK: LiveWallHandle = { size() {}, stop() {}, feed() {}, burst() {}, frames: () => 0 }

/** The most seconds by which the picture moves on at each frame, even after a longer pause. */
const LONGEST_STEP = 0.05
const STILL_STEP = 0.016
/** How much too early a frame may come. Screens don't keep time to the millisecond. */
const SLACK_MS = 2

const anySeed = (): number => new DataView(randomBytes(4).buffer).getUint32(0) >>> 1

export function createLiveWall(
  canvas: HTMLCanvasElement,
  id: LiveWallId,
  options: LiveWallOptions = {},
): LiveWallHandle {
  const pen = canvas.getContext('2d')
  if (!pen) return BLANK
  const { calm = false, sample = false, dprMax = 1.5, maxSide = 2200, seed = anySeed() } = options
  const still = calm || sample
  const frameMs = 1000 / Math.min(60, Math.max(5, options.fps || 30)) - SLACK_MS
  const kind = KINDS[id]
  const wall = kind.prepare(chanceFrom(mulberry32(seed)))
  const sheet = { pen, width: 0, height: 0, unit: 1 }
  let clock = still ? kind.stillAt : 0
  let pending = 0
  let last = 0
  let onScreen = true
  let stopped = false
  let frames = 0

  const draw = (step: number) => {
    pen.clearRect(0, 0, sheet.width, sheet.height)
    wall.draw(sheet, { step, clock, still })
    frames++
  }
  const redraw = () => draw(still ? STILL_STEP : 0)

  const mayRun = () => !stopped && onScreen && !document.hidden && !still
  const askForFrame = () => {
    pending = requestAnimationFrame(frame)
  }
  function frame(time: number) {
    pending = 0
    if (!mayRun()) return
    if (time - last >= frameMs) {
      const step = Math.min(LONGEST_STEP, Math.max(0, (time - last) / 1000))
      last = time
      clock += step
      draw(step)
    }
    askForFrame()
  }
  const start = () => {
    if (pending || !mayRun()) return
    last = performance.now()
    askForFrame()
  }

  const size = () => {
    if (stopped) return
    const { clientWidth, clientHeight } = canvas
    const ratio = Math.min(window.devicePixelRatio || 1, dprMax, maxSide / Math.max(1, clientWidth, clientHeight))
    const width = Math.max(2, Math.round(clientWidth * ratio))
    const height = Math.max(2, Math.round(clientHeight * ratio))
    const changed = canvas.width !== width || canvas.height !== height
    if (canvas.width !== width) canvas.width = width
    if (canvas.height !== height) canvas.height = height
    Object.assign(sheet, { width, height, unit: Math.max(width / 1200, 0.62 * ratio) })
    // Draw immediately. The canvas is empty after its size has changed, and would flicker until the next frame.
    if (changed || frames === 0) redraw()
  }

  const sight = globalThis.IntersectionObserver
    ? new IntersectionObserver((entries) => {
        onScreen = entries.at(-1)?.isIntersecting ?? onScreen
        start()
      })
    : null
  const measure = globalThis.ResizeObserver ? new ResizeObserver(size) : null
  sight?.observe(canvas)
  measure?.observe(canvas)
  document.addEventListener('visibilitychange', start)

  if (sample) wall.fillSample?.()
  size()
  start()

  return {
    size,
    stop() {
      stopped = true
      cancelAnimationFrame(pending)
      sight?.disconnect()
      measure?.disconnect()
      document.removeEventListener('visibilitychange', start)
    },
    feed(timeline) {
      if (stopped || !wall.replay) return
      wall.replay(timeline, still)
      if (still && timeline) redraw()
    },
    burst(recordClass) {
      if (stopped || !wall.burst) return
      wall.burst(recordClass, still)
      if (still) redraw()
    },
    frames: () => frames,
  }
}
