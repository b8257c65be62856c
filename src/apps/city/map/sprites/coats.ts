// Paints houses of the same look in several colours, so that a street doesn't look like one house copied over and over.
import { makeCanvas, penOf } from './canvas.ts'
import type { Rgb } from './colours.ts'
import { pageSprite } from './derived.ts'
import { drawSprite, type IsoSprite } from './sprite.ts'
import { keptUntilAtlas } from './until-atlas.ts'

/**
 * The colours of a house: `wall` for light walls, and `warm` for brick and red roofs. Null leaves brick and roofs as
 * they were drawn.
 */
interface Coat {
  readonly wall: Rgb
  readonly warm: Rgb | null
}

/** Null leaves a house as it was drawn. */
const COATS: readonly (Coat | null)[] = [
  null,
  { wall: [255, 226, 168], warm: null },
  { wall: [178, 208, 232], warm: [150, 178, 214] },
  { wall: [246, 190, 166], warm: [244, 190, 112] },
  { wall: [196, 220, 176], warm: [140, 196, 172] },
]

const LIGHT = 150
/**
 * How strong a colour is, from 0 for gray to 1. Light colours weaker than PALE are walls; reds stronger than STRONG are
 * brick or roofs.
 */
const PALE = 0.2
const STRONG = 0.34
/** Some shades of a roof are a little weaker than STRONG. So colours this close to STRONG are partly repainted. */
const SOFT = 0.12

const isPale = (r: number, g: number, b: number): boolean => {
  const most = Math.max(r, g, b)
  return most > LIGHT && most - Math.min(r, g, b) < PALE * most
}

/** Brick, tiles and red paint, but not orange treetops, which have far more green than blue. */
const isWarm = (r: number, g: number, b: number): boolean =>
  r > 70 && g < 0.78 * r && b < 0.78 * r && Math.abs(g - b) < 0.3 * r

/**
 * Returns what a colour of the drawing becomes in this coat of paint. Shaded parts stay darker than the rest. Plants,
 * water, windows and dark lines keep their colour.
 */
export function coated(colour: Rgb, { wall, warm }: Coat): Rgb {
  const [r, g, b] = colour
  if (isPale(r, g, b)) return [(r * wall[0]) / 255, (g * wall[1]) / 255, (b * wall[2]) / 255]
  const much = Math.min(1, Math.max(0, ((r - Math.min(g, b)) / r - STRONG + SOFT) / (2 * SOFT)))
  if (!warm || !isWarm(r, g, b) || much === 0) return colour
  const light = Math.min(1, (0.62 * r + 0.38 * g) / 190)
  const mixed = (from: number, to: number) => from + (to * light - from) * much
  return [mixed(r, warm[0]), mixed(g, warm[1]), mixed(b, warm[2])]
}

const kept = keptUntilAtlas<IsoSprite>()

/**
 * How many houses are painted between two calls of `nextCoats`. A large town has a hundred when it opens, too many to
 * do at once.
 */
const COATS_A_FRAME = 3
let left = COATS_A_FRAME
let isAnyDue = false

/** Call this in every frame. It lets more houses be painted, and returns whether any were waiting. */
export function nextCoats(): boolean {
  const wasAnyDue = isAnyDue
  left = COATS_A_FRAME
  isAnyDue = false
  return wasAnyDue
}

/**
 * Returns a house's picture in one of the `COATS`. Any whole number can be the `choice`. Until there is time to paint
 * the house, returns the picture as it was drawn.
 */
export function coatedSprite(sprite: IsoSprite, choice: number): IsoSprite {
  const which = choice % COATS.length
  const coat = COATS[which]
  if (!coat || !sprite.real) return sprite
  const name = `${sprite.name}:${which}`
  let copy = kept.get(name)
  if (!copy) {
    if (left === 0) {
      isAnyDue = true
      return sprite
    }
    left--
    copy = pageSprite({ ...sprite, name }, paintOver(sprite, coat))
    kept.set(name, copy)
  }
  return copy
}

interface Drawn {
  readonly image: ImageData
  readonly paved: Uint8Array
}
const drawn = keptUntilAtlas<Drawn>()

/** A picture's pixels, which are read once for all the colours that it is painted in. */
function pixelsOf(sprite: IsoSprite): Drawn {
  let known = drawn.get(sprite.name)
  if (!known) {
    const pen = penOf(makeCanvas(sprite.w, sprite.h), true)
    drawSprite(pen, sprite, 0, 0)
    const image = pen.getImageData(0, 0, sprite.w, sprite.h)
    const paved = pavement(image.data, image.width)
    keepSigns(paved, image)
    known = { image, paved }
    drawn.set(sprite.name, known)
  }
  return known
}

function paintOver(sprite: IsoSprite, coat: Coat): HTMLCanvasElement {
  const { image, paved } = pixelsOf(sprite)
  const { data, width, height } = image
  const painted = new ImageData(new Uint8ClampedArray(data), width, height)
  // The pictures have few colours, so work out each one only once.
  const known = new Map<number, Rgb>()
  for (let pixel = 0; pixel < paved.length; pixel++) {
    const at = 4 * pixel
    if (paved[pixel] || !data[at + 3]) continue
    const r = data[at] ?? 0
    const g = data[at + 1] ?? 0
    const b = data[at + 2] ?? 0
    const key = (r << 16) | (g << 8) | b
    let colour = known.get(key)
    if (!colour) {
      colour = coated([r, g, b], coat)
      known.set(key, colour)
    }
    painted.data[at] = colour[0]
    painted.data[at + 1] = colour[1]
    painted.data[at + 2] = colour[2]
  }
  const canvas = makeCanvas(width, height)
  penOf(canvas, true).putImageData(painted, 0, 0)
  return canvas
}

/** How much two neighbouring pixels of the same paving can differ, over all three channels together. */
const ONE_GROUND = 60

/** 1 for the paving around a house: the pale pixels that join up with the picture's lower edge. */
function pavement(data: Uint8ClampedArray, width: number): Uint8Array {
  const count = data.length / 4
  const found = new Uint8Array(count)
  const next: number[] = []
  const visit = (pixel: number, from: number) => {
    if (pixel < 0 || pixel >= count || found[pixel]) return
    const at = 4 * pixel
    if (!data[at + 3] || !isPale(data[at] ?? 0, data[at + 1] ?? 0, data[at + 2] ?? 0)) return
    let away = 0
    for (let channel = 0; channel < 3; channel++)
      away += Math.abs((data[at + channel] ?? 0) - (data[4 * from + channel] ?? 0))
    if (away > ONE_GROUND) return
    found[pixel] = 1
    next.push(pixel)
  }
  for (let x = 0; x < width; x++) {
    let pixel = count - width + x
    while (pixel >= 0 && (data[4 * pixel + 3] ?? 0) < 255) pixel -= width
    visit(pixel, pixel)
  }
  for (let pixel = next.pop(); pixel !== undefined; pixel = next.pop())
    for (const step of [-1, 1, -width, width]) visit(pixel + step, pixel)
  return found
}

/**
 * An area of one colour counts as a sign with a word on it if it is at least twice as wide as high, has at least
 * `pixels` pixels and at most `high` rows, and fills at least the part `share` of the rectangle around it.
 */
const SIGN = { pixels: 60, high: 12, share: 0.4 }

/**
 * Leaves red signs as they are drawn: their board and their word would get the same colour, and nobody could read them.
 */
function keepSigns(kept: Uint8Array, { data, width }: ImageData): void {
  const colours = new Uint32Array(data.buffer)
  const seen = new Uint8Array(colours.length)
  for (let first = 0; first < colours.length; first++) {
    const [r = 0, g = 0, b = 0, alpha = 0] = data.subarray(4 * first, 4 * first + 4)
    if (seen[first] || !alpha || !isWarm(r, g, b)) continue
    const board = [first]
    seen[first] = 1
    let left = first % width
    let right = first % width
    let last = first
    for (const pixel of board) {
      left = Math.min(left, pixel % width)
      right = Math.max(right, pixel % width)
      last = Math.max(last, pixel)
      for (const next of [pixel - 1, pixel + 1, pixel - width, pixel + width]) {
        if (seen[next] || colours[next] !== colours[first]) continue
        seen[next] = 1
        board.push(next)
      }
    }
    const top = Math.floor(first / width)
    const bottom = Math.floor(last / width)
    const wide = right - left + 1
    const high = bottom - top + 1
    if (board.length < Math.max(SIGN.pixels, SIGN.share * wide * high) || high > SIGN.high || wide < 2 * high) continue
    for (let y = top; y <= bottom; y++) kept.fill(1, y * width + left, y * width + right + 1)
  }
}
