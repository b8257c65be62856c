// Turns flat shapes into small lit reliefs: metal, ribbon, gems. The light comes from the upper left, as in all our
// pictures.
import { bytesOf, type Rgb } from './light.ts'
import type { Flat } from './solid/shapes.ts'

/** Lightness, chroma and hue of OKLCH. */
export type Lch = readonly [lightness: number, chroma: number, hue: number]

/**
 * A piece: its outline in pixels of the finished picture, and its colour, which may change towards the `right`. `bevel`
 * is the width of its rounded edge, `gloss` the strength of its shine. It first cuts a `gap` around itself out of the
 * pieces before it.
 */
export interface Piece {
  outline: readonly Flat[]
  /** More outlines that are joined to the first: the parts of a line. */
  more?: readonly (readonly Flat[])[]
  colour: Lch
  right?: Lch
  bevel?: number
  gloss?: number
  gap?: number
}

/** How deep a picture looks, in its pixels. */
export interface Depth {
  /** How far from its edge a piece still rises, and how high. */
  swell: number
  lift: number
  /** How soft the ridge of its edge is. */
  soft: number
  /** The shadow below: its width, and how far it falls. */
  shadow: number
  right: number
  down: number
}
const SMALL: Depth = { swell: 2.4, lift: 3, soft: 0.25, shadow: 1, right: 0.6, down: 1.4 }

/** Work pixels for one pixel of the picture, in each direction. */
const UNIT = 4

type Three = readonly [number, number, number]
const unit = ([x, y, z]: Three): Three => {
  const long = Math.hypot(x, y, z)
  return [x / long, y / long, z / long]
}
/** Here y counts downwards. */
const LIGHT = unit([-0.5, -0.75, 1])
const HALFWAY = unit([LIGHT[0], LIGHT[1], LIGHT[2] + 1])
/** Our violet, reflected from below. */
const BOUNCE: Three = [0.66, 0.52, 0.91]

/** A field of numbers, one for each work pixel. */
class Field {
  constructor(
    readonly wide: number,
    readonly high: number,
    readonly at = new Float32Array(wide * high),
  ) {}

  map(change: (value: number, i: number) => number) {
    return new Field(this.wide, this.high, this.at.map(change))
  }

  /** Calls `line` with the start and the step of every row, then of every column. */
  lines(line: (start: number, step: number, count: number) => void) {
    for (let y = 0; y < this.high; y++) line(y * this.wide, 1, this.wide)
    for (let x = 0; x < this.wide; x++) line(x, this.wide, this.high)
  }
}

/** How much of each pixel an outline covers, measured along four lines in each row. */
function cover(outline: readonly Flat[], wide: number, high: number): Field {
  const field = new Field(wide, high)
  const LINES = 4
  for (let line = 0; line < high * LINES; line++) {
    const y = (line + 0.5) / LINES / UNIT
    const crossings = outline
      .flatMap(([ax, ay], i) => {
        const [bx, by] = outline.at(i - 1) ?? [ax, ay]
        return ay > y === by > y ? [] : [(ax + ((bx - ax) * (y - ay)) / (by - ay)) * UNIT]
      })
      .sort((a, b) => a - b)
    for (let i = 0; i + 1 < crossings.length; i += 2) {
      const from = Math.max(0, crossings[i] ?? 0)
      const to = Math.min(wide, crossings[i + 1] ?? 0)
      for (let x = Math.floor(from); x < to; x++) {
        const part = Math.min(to, x + 1) - Math.max(from, x)
        const at = Math.floor(line / LINES) * wide + x
        field.at[at] = (field.at[at] ?? 0) + part / LINES
      }
    }
  }
  return field
}

/**
 * For each pixel, the exact distance to the nearest one that `isTarget`. Works along the rows, then along the columns.
 */
function distanceTo(mask: Field, isTarget: (value: number) => boolean): Field {
  const FAR = 1e9
  const field = Float64Array.from(mask.at, (value) => (isTarget(value) ? 0 : FAR))
  const longest = Math.max(mask.wide, mask.high)
  const line = new Float64Array(longest)
  const place = new Int32Array(longest)
  const border = new Float64Array(longest + 1)
  const from = (list: Float64Array | Int32Array, i: number) => list[i] ?? 0
  mask.lines((start, step, count) => {
    for (let i = 0; i < count; i++) line[i] = from(field, start + i * step)
    const meets = (i: number, j: number) => (from(line, i) + i * i - from(line, j) - j * j) / (2 * i - 2 * j)
    let last = 0
    place[0] = 0
    border[0] = -FAR
    border[1] = FAR
    for (let i = 1; i < count; i++) {
      while (last > 0 && meets(i, from(place, last)) <= from(border, last)) last--
      const at = meets(i, from(place, last))
      if (at > from(border, last)) last++
      place[last] = i
      border[last] = last ? at : -FAR
      border[last + 1] = FAR
    }
    for (let i = 0, k = 0; i < count; i++) {
      while (from(border, k + 1) < i) k++
      const near = from(place, k)
      field[start + i * step] = (i - near) ** 2 + from(line, near)
    }
  })
  return new Field(mask.wide, mask.high, Float32Array.from(field, Math.sqrt))
}

/** The mean of a square around each pixel. */
function blurred(source: Field, reach: number): Field {
  const r = Math.round(reach)
  let values = source.at
  const pass = (lines: (line: (start: number, step: number, count: number) => void) => void) => {
    const result = new Float32Array(values.length)
    lines((start, step, count) => {
      let sum = 0
      for (let i = -r; i < count + r; i++) {
        if (i + r < count) sum += values[start + (i + r) * step] ?? 0
        if (i - r - 1 >= 0) sum -= values[start + (i - r - 1) * step] ?? 0
        if (i >= 0 && i < count) result[start + i * step] = sum / (2 * r + 1)
      }
    })
    values = result
  }
  const { wide, high } = source
  pass((line) => {
    for (let y = 0; y < high; y++) line(y * wide, 1, wide)
  })
  pass((line) => {
    for (let x = 0; x < wide; x++) line(x, wide, high)
  })
  return new Field(wide, high, values)
}

/** A narrow rounded edge, and a wide soft swelling of the whole piece. */
function heightOf(mask: Field, bevel: number, { swell, lift, soft }: Depth): Field {
  const edge = distanceTo(mask, (value) => value < 0.5).map((far) => {
    const left = 1 - Math.min(1, far / bevel)
    return bevel * 0.55 * Math.sqrt(1 - left * left)
  })
  let swelling = mask
  for (let round = 0; round < 3; round++) swelling = blurred(swelling, swell * UNIT)
  return blurred(edge, soft * UNIT).map((value, i) => value + lift * UNIT * (swelling.at[i] ?? 0))
}

/** 256 tones of a colour, from its shadow, which leans to violet, to its light, which is paler. */
function tonesOf([l, c, h]: Lch): Rgb[] {
  const a = c * Math.cos((h * Math.PI) / 180)
  const b = c * Math.sin((h * Math.PI) / 180)
  return Array.from({ length: 256 }, (_, i) => {
    const tone = (i - 128) / 128
    const pale = tone > 0 ? 1 - 0.5 * tone : 1
    const cool = Math.max(0, -tone)
    return bytesOf([l + tone * (tone > 0 ? 0.3 : 0.62), a * pale + cool * 0.03, b * pale - cool * 0.1])
  })
}

/** Red, green, blue and cover, 0 to 1, for each work pixel. */
type Paint = Float32Array

function paint(picture: Paint, mask: Field, piece: Piece, depth: Depth) {
  const { colour, right = colour, bevel = 2.2, gloss = 0.55 } = piece
  const { at: height } = heightOf(mask, bevel * UNIT, depth)
  const { wide, high } = mask
  const leftTones = tonesOf(colour)
  const rightTones = tonesOf(right)
  const slope = (i: number, step: number) => ((height[i - step] ?? 0) - (height[i + step] ?? 0)) / 2
  for (let i = wide; i < wide * (high - 1); i++) {
    const part = mask.at[i] ?? 0
    if (part <= 0) continue
    const normal = unit([slope(i, 1), slope(i, wide), 1])
    const facing = (way: Three) => normal[0] * way[0] + normal[1] * way[1] + normal[2] * way[2]
    const across = (i % wide) / wide
    const fall = 0.12 - 0.24 * (0.35 * across + (0.65 * i) / wide / high)
    const tone = (facing(LIGHT) - LIGHT[2]) * 1.1 + fall
    const step = Math.max(0, Math.min(255, Math.round(128 + tone * 128)))
    const shine = gloss * Math.max(0, facing(HALFWAY) ** 50 - HALFWAY[2] ** 50)
    const bounce = 0.3 * Math.max(0, normal[0] * 0.5 + normal[1] * 0.85 - 0.3)
    for (const k of [0, 1, 2] as const) {
      const plain = ((leftTones[step]?.[k] ?? 0) * (1 - across) + (rightTones[step]?.[k] ?? 0) * across) / 255
      const lit = Math.min(1, plain + shine * (1 - plain) + bounce * BOUNCE[k])
      picture[i * 4 + k] = (picture[i * 4 + k] ?? 0) * (1 - part) + lit * part
    }
    picture[i * 4 + 3] = (picture[i * 4 + 3] ?? 0) * (1 - part) + part
  }
}

/** A soft shadow under everything, down and to the right. */
function castShadow(picture: Paint, wide: number, high: number, depth: Depth) {
  const solid = new Field(wide, high).map((_, i) => picture[i * 4 + 3] ?? 0)
  const shadow = blurred(blurred(solid, depth.shadow * UNIT), depth.shadow * UNIT)
  const right = Math.round(depth.right * UNIT)
  const down = Math.round(depth.down * UNIT)
  solid.at.forEach((part, i) => {
    const from = i - down * wide - right
    const dark = i % wide < right || from < 0 ? 0 : 0.5 * (shadow.at[from] ?? 0)
    picture[i * 4 + 3] = part + (1 - part) * dark
  })
}

/** The picture, four bytes for each pixel. */
export function relief(pieces: readonly Piece[], width: number, height: number, depth = SMALL): Uint8ClampedArray {
  const wide = width * UNIT
  const high = height * UNIT
  const masks = pieces.map(({ outline, more = [] }) =>
    more
      .map((part) => cover(part, wide, high).at)
      .reduce((whole, part) => whole.map((value, i) => Math.max(value, part[i] ?? 0)), cover(outline, wide, high)),
  )
  pieces.forEach(({ gap = 1.6 }, above) => {
    const mask = masks[above]
    if (!gap || !mask) return
    const away = distanceTo(mask, (value) => value > 0.5).at
    for (const { at } of masks.slice(0, above))
      at.forEach((part, i) => {
        at[i] = Math.min(part, Math.max(0, Math.min(1, (away[i] ?? 0) - gap * UNIT)))
      })
  })
  const picture = new Float32Array(wide * high * 4)
  pieces.forEach((piece, i) => {
    const mask = masks[i]
    if (mask) paint(picture, mask, piece, depth)
  })
  castShadow(picture, wide, high, depth)
  return reduced(picture, width, height)
}

function reduced(picture: Paint, width: number, height: number): Uint8ClampedArray {
  const result = new Uint8ClampedArray(width * height * 4)
  for (let i = 0; i < width * height; i++) {
    const left = (i % width) * UNIT
    const top = Math.floor(i / width) * UNIT
    const sum = [0, 0, 0, 0]
    for (let n = 0; n < UNIT * UNIT; n++) {
      const from = ((top + Math.floor(n / UNIT)) * width * UNIT + left + (n % UNIT)) * 4
      sum.forEach((value, k) => {
        sum[k] = value + (picture[from + k] ?? 0)
      })
    }
    const [r = 0, g = 0, b = 0, part = 0] = sum
    if (part)
      result.set(
        [r, g, b].map((value) => (value / part) * 255),
        i * 4,
      )
    result[i * 4 + 3] = (part / UNIT ** 2) * 255
  }
  return result
}
