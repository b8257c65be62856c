// The hero's two sheets: the pictures of the hero, and a mask that says which pixels are shirt, hair, legs or eyes.
import { later } from '#common/clock.ts'
import { loadPicture } from '#common/picture.ts'
import { cutOut, type SpriteRect } from '../sheet.ts'
import { HERO_FRAMES } from './frames.ts'
import type { HeroLook } from './looks.ts'
import { recolour } from './recolour.ts'

interface HeroSheets {
  colours: HTMLImageElement | null
  parts: HTMLImageElement | null
  /** Whether both pictures have loaded. */
  in: boolean
  /** Resolves when both pictures have loaded or failed. */
  ready: Promise<void>
}

let sheets: HeroSheets | undefined

const RETRY_MS = 10_000

/**
 * Returns the sheets, and starts to load them at the first call. If a picture fails, a call after ten seconds tries
 * again.
 */
export function loadHeroSheets(): HeroSheets {
  if (sheets) return sheets
  const loading: HeroSheets = { colours: null, parts: null, in: false, ready: Promise.resolve() }
  sheets = loading
  const pictureOf = (name: string) => loadPicture(`./games/${name}.png`).catch(() => null)
  const pictures = Promise.all([pictureOf('hero'), pictureOf('hero-parts')])
  loading.ready = pictures.then(([colours, parts]) => {
    Object.assign(loading, { colours, parts, in: Boolean(colours && parts) })
    if (!loading.in)
      later(RETRY_MS, () => {
        sheets = undefined
      })
  })
  return loading
}

export const heroSheetReady = (): Promise<void> => loadHeroSheets().ready

/** The bytes of a frame, four for each pixel. */
const pixelsOf = (sheet: HTMLImageElement, frame: SpriteRect): Uint8ClampedArray =>
  cutOut(sheet, frame).getContext('2d')?.getImageData(0, 0, frame.w, frame.h).data ?? new Uint8ClampedArray()

function canvasOf(width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  return canvas
}

/** Returns a frame in a person's colours; null until the sheets have loaded, or if they don't have this frame. */
export function paintHeroFrame(name: string, look: HeroLook, scale = 1): HTMLCanvasElement | null {
  const frame = HERO_FRAMES.get(name)
  const { colours, parts } = loadHeroSheets()
  if (!frame || !colours || !parts) return null
  const { w, h } = frame
  const drawn = pixelsOf(colours, frame)
  const masks = pixelsOf(parts, frame)
  const painted = new ImageData(w, h)
  for (let at = 0; at < drawn.length; at += 4) {
    const [r = 0, g = 0, b = 0, alpha = 0] = drawn.subarray(at, at + 4)
    if (!alpha) continue
    const [shirt = 0, hair = 0, legs = 0, seen = 255] = masks.subarray(at, at + 4)
    const weights = { shirt: shirt / 255, hair: hair / 255, legs: legs / 255, eyes: 1 - seen / 255 }
    const colour = recolour([r / 255, g / 255, b / 255], weights, look)
    painted.data.set([...colour.map((channel) => Math.round(channel * 255)), alpha], at)
  }
  const canvas = canvasOf(w, h)
  canvas.getContext('2d')?.putImageData(painted, 0, 0)
  return scale === 1 ? canvas : enlarged(canvas, scale)
}

/** Enlarges a picture so that each pixel stays a sharp square. */
function enlarged(picture: HTMLCanvasElement, scale: number): HTMLCanvasElement {
  const canvas = canvasOf(Math.round(picture.width * scale), Math.round(picture.height * scale))
  const context = canvas.getContext('2d')
  if (!context) return canvas
  context.imageSmoothingEnabled = false
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}
