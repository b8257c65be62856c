// The hero's two sheets: the pictures of the hero, and a mask that says which pixels are shirt, hair, legs or eyes.
import { later } from '#common/clock.ts'
import { loadPicture } from '#common/picture.ts'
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

/** The bytes of both sheets, four for each pixel. */
interface HeroPixels {
  readonly colours: Uint8ClampedArray
  readonly parts: Uint8ClampedArray
  readonly width: number
}

let pixels: HeroPixels | undefined

/** Null while the sheets are not loaded. */
function heroPixels(): HeroPixels | null {
  const { colours, parts } = loadHeroSheets()
  if (pixels || !colours || !parts) return pixels ?? null
  const bytes = (picture: HTMLImageElement) => {
    const context = canvasOf(picture.naturalWidth, picture.naturalHeight).getContext('2d', { willReadFrequently: true })
    context?.drawImage(picture, 0, 0)
    return context?.getImageData(0, 0, picture.naturalWidth, picture.naturalHeight).data ?? new Uint8ClampedArray()
  }
  pixels = { colours: bytes(colours), parts: bytes(parts), width: colours.naturalWidth }
  return pixels
}

function canvasOf(width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  return canvas
}

/** Returns a frame in a person's colours; null until the sheets have loaded, or if they don't have this frame. */
export function paintHeroFrame(name: string, look: HeroLook, scale = 1): HTMLCanvasElement | null {
  const frame = HERO_FRAMES.get(name)
  const sheet = heroPixels()
  if (!frame || !sheet) return null
  const { x, y, w, h } = frame
  const painted = new ImageData(w, h)
  for (let row = 0; row < h; row++)
    for (let column = 0; column < w; column++) {
      const from = ((y + row) * sheet.width + x + column) * 4
      const [r = 0, g = 0, b = 0, alpha = 0] = sheet.colours.subarray(from, from + 4)
      if (!alpha) continue
      const [shirt = 0, hair = 0, legs = 0, seen = 255] = sheet.parts.subarray(from, from + 4)
      const parts = { shirt: shirt / 255, hair: hair / 255, legs: legs / 255, eyes: 1 - seen / 255 }
      const colour = recolour([r / 255, g / 255, b / 255], parts, look)
      painted.data.set([...colour.map((channel) => Math.round(channel * 255)), alpha], (row * w + column) * 4)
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
