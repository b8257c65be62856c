// Paints the snow of each kind of land once, as a picture with hills and bare patches. The slope is then drawn with
// copies of these pictures.
import { DISTRICT, slopeRandom } from '#games/ski/course.ts'
import { GROUNDS, type GroundGroup } from '#games/ski/ground.ts'

/** The width of a land picture in pixels. The slope repeats the picture after this distance. */
export const LAND_WIDE = 320
const SHADE = '#6f83c4'
const SUN = '#fffdf6'

/** The colours of the land that shows through thin snow, and of the plants on that land. */
const LANDS: Readonly<Record<GroundGroup, readonly [land: string, plant: string]>> = {
  pine: ['#6d8a68', '#3f6b45'],
  broad: ['#9a9a58', '#7a5a34'],
  jungle: ['#7fae58', '#3f8a40'],
  grass: ['#a9bd62', '#6f9a3c'],
  savanna: ['#cfae62', '#a8782e'],
  hot: ['#e0a866', '#b8703c'],
  cold: ['#c0a888', '#8a7258'],
  ice: ['#a2d0ec', '#7fb6dc'],
  tundra: ['#a08f86', '#8a4a52'],
  wet: ['#7fa092', '#55774a'],
  sea: ['#a9d2ea', '#86b9dc'],
  alpine: ['#a3a6b0', '#6d707c'],
  void: ['#9c9484', '#6a6258'],
  unknown: ['#c2cad8', '#aab4c6'],
}

/** Turns an even rise from 0 to 1 into a smooth one, so that hills have round tops. */
const rise = (part: number) => part * part * (3 - 2 * part)

/**
 * Adds soft hills to the land, in `down` rows of `across` hills. The hills continue from the right edge to the left
 * one, because the picture repeats.
 */
function raise(land: Float32Array, weight: number, seed: number, across: number, down: number): void {
  const draw = slopeRandom(seed)
  const tops = Float32Array.from({ length: across * (down + 1) }, () => weight * draw())
  const row = new Float32Array(across)
  for (let y = 0; y < DISTRICT; y++) {
    const line = (y * down) / DISTRICT
    const above = Math.floor(line) * across
    const low = rise(line % 1)
    for (let top = 0; top < across; top++) {
      const high = tops[above + top] ?? 0
      row[top] = high + low * ((tops[above + across + top] ?? 0) - high)
    }
    for (let x = 0; x < LAND_WIDE; x++) {
      const column = (x * across) / LAND_WIDE
      const left = Math.floor(column)
      const from = row[left] ?? 0
      const to = row[(left + 1) % across] ?? 0
      const at = y * LAND_WIDE + x
      land[at] = (land[at] ?? 0) + from + rise(column - left) * (to - from)
    }
  }
}

/** A pattern of four by four pixels. It mixes the dots of two shades, so that one fades into the other. */
const DOTS = [0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5].map((dot) => (dot + 0.5) / 16 - 0.5)

/**
 * Numbers for the colours of a land picture: snow in deep and in light shade, plain snow, sunlit snow, thin snow, bare
 * ground, and bare ground in the shade.
 */
const DEEP = 0
const DIM = 1
const SNOW = 2
const LIT = 3
const THIN = 4
const BARE = 5
const DARK = 6

let known: Uint8Array | null = null

/** Returns the number of the colour for each pixel. The hills are the same for all kinds of land. */
function relief(): Uint8Array {
  if (known) return known
  const height = new Float32Array(LAND_WIDE * DISTRICT)
  raise(height, 1, 11, 4, 6)
  raise(height, 0.45, 12, 9, 14)
  raise(height, 0.16, 13, 22, 34)
  const bare = new Float32Array(height.length)
  raise(bare, 1, 21, 5, 8)
  raise(bare, 0.55, 22, 13, 19)
  raise(bare, 0.25, 23, 40, 48)
  const tones = new Uint8Array(height.length)
  for (let y = 0; y < DISTRICT; y++)
    for (let x = 0; x < LAND_WIDE; x++) {
      const at = y * LAND_WIDE + x
      const dot = DOTS[(y % 4) * 4 + (x % 4)] ?? 0
      // The hills are flattened near the border between two districts.
      const calm = Math.min(1, y / 30, (DISTRICT - y) / 30)
      const below = Math.min(DISTRICT - 1, y + 4) * LAND_WIDE + ((x + 4) % LAND_WIDE)
      const light = 9 * calm * ((height[at] ?? 0) - (height[below] ?? 0)) + 0.5 * dot
      const open = (bare[at] ?? 0) * calm + 0.12 * dot
      const shade = light < -0.95 ? DEEP : light < -0.4 ? DIM : light > 0.6 ? LIT : SNOW
      tones[at] = open > 1.17 ? (light < -0.4 ? DARK : BARE) : open > 1.05 ? THIN : shade
    }
  known = tones
  return tones
}

const partsOf = (color: string) => [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16))

/** Mixes two colours; `share` is how much of the second one to take. Returns the colour as a number for `ImageData`. */
function between(from: string, to: string, share: number): number {
  const other = partsOf(to)
  const [red = 0, green = 0, blue = 0] = partsOf(from).map((part, at) =>
    Math.round(part + share * ((other[at] ?? 0) - part)),
  )
  return ((255 << 24) | (blue << 16) | (green << 8) | red) >>> 0
}

function paint(group: GroundGroup): HTMLCanvasElement {
  const { snow } = GROUNDS[group]
  const [land, plant] = LANDS[group]
  const colors = [
    between(snow, SHADE, 0.3),
    between(snow, SHADE, 0.15),
    between(snow, snow, 0),
    between(snow, SUN, 0.85),
    between(snow, land, 0.3),
    between(snow, land, 0.65),
    between(land, SHADE, 0.2),
  ]
  const tones = relief()
  const pixels = new Uint32Array(tones.length)
  for (let at = 0; at < tones.length; at++) pixels[at] = colors[tones[at] ?? SNOW] ?? 0
  const blade = between(plant, snow, 0.15)
  const draw = slopeRandom(31)
  for (let plants = 0; plants < 640; plants++) {
    const at = (4 + Math.floor(draw() * (DISTRICT - 8))) * LAND_WIDE + 2 + Math.floor(draw() * (LAND_WIDE - 4))
    if ((tones[at] ?? 0) < THIN) continue
    for (const part of [0, 2, -LAND_WIDE + 1, -LAND_WIDE - (plants % 2), -2 * LAND_WIDE + 1]) pixels[at + part] = blade
  }
  const canvas = document.createElement('canvas')
  canvas.width = LAND_WIDE
  canvas.height = DISTRICT
  const bytes = new Uint8ClampedArray(pixels.buffer)
  canvas.getContext('2d')?.putImageData(new ImageData(bytes, LAND_WIDE, DISTRICT), 0, 0)
  return canvas
}

const pictures = new Map<GroundGroup, HTMLCanvasElement>()

export function landPicture(group: GroundGroup): HTMLCanvasElement {
  const picture = pictures.get(group) ?? paint(group)
  pictures.set(group, picture)
  return picture
}
