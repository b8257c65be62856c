// Measures how fast 3D screens are drawn, and makes the picture less sharp on a device that is too slow.
import { every, now } from '#common/clock.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import './frame-rate.css'
import { findLowerLevel, gfxChoice, gfxLevel, gfxPixelRatio } from './quality.ts'

const FPS = 'quenrix.gfx.fps'

/** Whether the user wants to see the frame rate. */
export const fpsShown = (): boolean => readStored(FPS) === '1'

export function setFpsShown(on: boolean): void {
  writeStored(FPS, on ? '1' : null)
  if (!on) hideFps()
}

const MIN_FPS = 38
const WINDOW_MS = 3000
const WARM_UP_MS = 500
const READING_MS = 500
/** A longer wait than this between two frames means that the view was hidden, not that the device is slow. */
const PAUSE_MS = 1000

type Renderer = { setPixelRatio(ratio: number): void }

interface FrameRateOptions {
  now?: () => number
  dpr?: number
}

/**
 * Call the returned function once for each frame drawn. It shows the frame rate if the user wants to see it. If the
 * rate is too low and the user has not chosen a level of sharpness, it lowers the level.
 */
export function watchFrameRate(
  renderer: Renderer,
  touch: boolean,
  { now: clock = () => performance.now(), dpr }: FrameRateOptions = {},
): () => void {
  let last = clock()
  let warm = false
  const window = { since: last, frames: 0 }
  const reading = { since: last, frames: 0 }
  const restart = (count: typeof window) => {
    count.since = last
    count.frames = 0
  }
  const rate = ({ since, frames }: typeof window) => (frames * 1000) / (last - since)

  return () => {
    const before = last
    last = clock()
    if (last - before > PAUSE_MS) {
      warm = false
      restart(window)
      restart(reading)
      return
    }
    window.frames++
    reading.frames++
    if (last - reading.since >= READING_MS) {
      showFps(rate(reading))
      restart(reading)
    }
    if (last - window.since < (warm ? WINDOW_MS : WARM_UP_MS) || gfxChoice() !== 'auto') return
    const slow = warm && rate(window) < MIN_FPS
    warm = true
    restart(window)
    if (slow) stepDown(renderer, touch, dpr)
  }
}

function stepDown(renderer: Renderer, touch: boolean, dpr?: number): void {
  if (!findLowerLevel()) return
  try {
    renderer.setPixelRatio(gfxPixelRatio(touch, dpr))
  } catch {
    // This screen keeps its old pixel ratio. The next screen opens with the lower one.
  }
}

const STALE_MS = 1500
let overlay: HTMLElement | null = null
let shownAt = 0
let stopHiding: (() => void) | null = null

function showFps(rate: number): void {
  if (typeof document === 'undefined' || !fpsShown()) return
  if (!overlay) {
    overlay = document.createElement('div')
    overlay.className = 'gfx-fps'
    overlay.ariaHidden = 'true'
    document.body.append(overlay)
  }
  overlay.hidden = false
  overlay.textContent = `${Math.round(rate)} a second · ${gfxLevel()}${gfxChoice() === 'auto' ? ' (auto)' : ''}`
  shownAt = now()
  // Hide the frame rate soon after its screen has stopped drawing.
  stopHiding ??= every(700, () => {
    if (now() - shownAt > STALE_MS) hideFps()
  })
}

function hideFps(): void {
  stopHiding?.()
  stopHiding = null
  if (overlay) overlay.hidden = true
}
