// What is solid in a picture: whether a tap hits it, and where its chimneys end.
import { makeCanvas, penOf } from './canvas.ts'
import { drawSprite, type IsoSprite, type PicturePoint } from './sprite.ts'
import { keptUntilAtlas } from './until-atlas.ts'

const EMPTY = 0
const SOLID = 1
const PALE = 2

/** One byte a pixel: empty, solid, or solid and pale (light gray or white). */
interface PictureMask {
  readonly w: number
  readonly h: number
  readonly pixels: Uint8Array
}

export function maskOfPixels(w: number, h: number, rgba: Uint8ClampedArray): PictureMask {
  const pixels = new Uint8Array(w * h)
  for (let at = 0; at < pixels.length; at++) {
    if ((rgba[at * 4 + 3] ?? 0) <= 40) continue
    const r = rgba[at * 4] ?? 0
    const g = rgba[at * 4 + 1] ?? 0
    const b = rgba[at * 4 + 2] ?? 0
    const low = Math.min(r, g, b)
    const high = Math.max(r, g, b)
    pixels[at] = low > 165 && high - low < 40 ? PALE : SOLID
  }
  return { w, h, pixels }
}

const masks = keptUntilAtlas<PictureMask | null>()

/** Null when the picture's pixels can't be read. */
function spriteMask(sprite: IsoSprite): PictureMask | null {
  const { name, real, w, h } = sprite
  const key = `${name}|${real ? 1 : 0}|${w}x${h}`
  let mask = masks.get(key)
  if (mask === undefined) {
    mask = readMask(sprite)
    masks.set(key, mask)
  }
  return mask
}

function readMask(sprite: IsoSprite): PictureMask | null {
  const { w, h } = sprite
  const pen = penOf(makeCanvas(w, h), true)
  drawSprite(pen, sprite, 0, 0)
  try {
    return maskOfPixels(w, h, pen.getImageData(0, 0, w, h).data)
  } catch {
    return null
  }
}

/** Whether a pixel of the picture is solid. If the pixels can't be read, all count as solid. */
export function spriteSolidAt(sprite: IsoSprite, x: number, y: number): boolean {
  if (x < 0 || y < 0 || x >= sprite.w || y >= sprite.h) return false
  const mask = spriteMask(sprite)
  return !mask || mask.pixels[y * mask.w + x] !== EMPTY
}

const MOST_POINTS = 3

/** For each column, the first row that is not empty. */
const columnTops = ({ w, h, pixels }: PictureMask): number[] =>
  Array.from({ length: w }, (_, x) => {
    let y = 0
    while (y < h && pixels[y * w + x] === EMPTY) y++
    return y
  })

/**
 * Finds the highest points of a picture, at most three, each more than `apart` columns from the others. All but the
 * highest must also pass the test `fits`.
 */
function highest(tops: readonly number[], columns: number[], apart: number, fits: (x: number) => boolean) {
  const points: PicturePoint[] = []
  const top = (x: number) => tops[x] ?? 0
  for (const x of columns.sort((a, b) => top(a) - top(b) || a - b)) {
    if (points.length === MOST_POINTS) break
    if (points.some(([other]) => Math.abs(other - x) <= apart) || (points.length && !fits(x))) continue
    points.push([x, top(x)])
  }
  return points
}

/** Finds narrow things that stand out at the top of a picture. */
export function chimneysIn(mask: PictureMask): PicturePoint[] {
  const { w, h } = mask
  const tops = columnTops(mask)
  const top = (x: number) => tops[Math.max(0, Math.min(w - 1, x))] ?? h
  const columns = Array.from({ length: Math.max(0, w - 4) }, (_, at) => at + 2).filter((x) => {
    const y = top(x)
    return y < h - 20 && top(x - 5) - y >= 8 && top(x + 5) - y >= 8 && top(x - 1) >= y && top(x + 1) >= y
  })
  return highest(tops, columns, 6, () => true)
}

/** The highest point of the roof, and up to two more high points where the roof is pale. */
export function roofsIn(mask: PictureMask): PicturePoint[] {
  const { w, pixels } = mask
  const tops = columnTops(mask)
  const peak = Math.min(...tops)
  const columns = tops.flatMap((y, x) => (y <= peak + 12 ? [x] : []))
  const isPale = (x: number) => {
    const at = (tops[x] ?? 0) * w + x
    return pixels[at] === PALE || pixels[at + w] === PALE
  }
  return highest(tops, columns, 9, isPale)
}

const found = keptUntilAtlas<readonly PicturePoint[]>()

function points(sprite: IsoSprite, what: string, search: (mask: PictureMask) => PicturePoint[]) {
  const key = `${what}|${sprite.name}|${sprite.w}x${sprite.h}`
  let here = found.get(key)
  if (!here) {
    const mask = spriteMask(sprite)
    here = mask ? search(mask) : []
    found.set(key, here)
  }
  return here
}

/** Where a picture's chimneys end. */
export const chimneyPoints = (sprite: IsoSprite): readonly PicturePoint[] =>
  sprite.stacks ?? points(sprite, 'chimneys', chimneysIn)

export const roofPoints = (sprite: IsoSprite): readonly PicturePoint[] => points(sprite, 'roofs', roofsIn)
