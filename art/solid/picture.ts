// Pictures of palette numbers, and what can be done with them; number 0 is see-through, 1 the ink.
import type { Rgb } from '../light.ts'

export interface Picture {
  w: number
  h: number
  px: Uint8Array
}

/** Eight tones for each ramp by name, after the see-through 0 and the ink. */
export class Palette {
  readonly colours: readonly (readonly [...Rgb, number])[]
  private readonly names: readonly string[]

  constructor(ink: Rgb, ramps: Readonly<Record<string, readonly Rgb[]>>) {
    this.names = Object.keys(ramps)
    const tones = this.names.flatMap((name) => ramps[name] ?? [])
    this.colours = [[0, 0, 0, 0], ...[ink, ...tones].map((colour) => [...colour, 255] as const)]
  }

  /** The number of a ramp's tone, 0 (dark) to 7. */
  number(ramp: string, tone: number) {
    return 2 + this.names.indexOf(ramp) * 8 + Math.max(0, Math.min(7, Math.round(tone)))
  }

  /** The ramp that a number belongs to; empty for see-through and ink. */
  rampOf(number: number) {
    return this.names[(number - 2) >> 3] ?? ''
  }
}

export const INK = 1
export const blank = (w: number, h: number): Picture => ({ w, h, px: new Uint8Array(w * h) })

/** Lays `from` over `to` with its corner at (x, y); `number` can turn its numbers into others. */
export function lay(to: Picture, from: Picture, x: number, y: number, number = (c: number) => c) {
  from.px.forEach((c, i) => {
    if (c) to.px[(y + Math.floor(i / from.w)) * to.w + x + (i % from.w)] = number(c)
  })
}

/** The smallest rectangle that holds what is drawn: [x0, y0, x1, y1], the last two beyond it. */
export function bounds({ w, px }: Picture): [number, number, number, number] {
  let x0 = Number.POSITIVE_INFINITY
  let y0 = Number.POSITIVE_INFINITY
  let x1 = 0
  let y1 = 0
  px.forEach((c, i) => {
    if (!c) return
    const x = i % w
    const y = Math.floor(i / w)
    x0 = Math.min(x0, x)
    y0 = Math.min(y0, y)
    x1 = Math.max(x1, x + 1)
    y1 = Math.max(y1, y + 1)
  })
  return [x0, y0, x1, y1]
}

export function cut({ w, px }: Picture, x0: number, y0: number, x1: number, y1: number): Picture {
  const out = blank(x1 - x0, y1 - y0)
  for (let y = 0; y < out.h; y++) out.px.set(px.subarray((y0 + y) * w + x0, (y0 + y) * w + x1), y * out.w)
  return out
}

/** Cuts away what is empty, but keeps the middle in the middle and the lowest pixel on the lower edge. */
export function trimmed(picture: Picture): Picture {
  const middle = picture.w / 2
  const [x0, y0, x1, y1] = bounds(picture)
  const half = Math.max(middle - x0, x1 - middle)
  return cut(picture, middle - half, y0, middle + half, y1)
}

export const mirrored = ({ w, h, px }: Picture): Picture => ({
  w,
  h,
  px: px.map((_, i) => px[i - 2 * (i % w) + w - 1] ?? 0),
})

/** Makes every pixel `size` times as wide and high, and cuts the picture to [w, h]. */
export function enlarged({ w, px }: Picture, { size, to }: Coarse): Picture {
  const out = blank(...to)
  for (let i = 0; i < out.px.length; i++)
    out.px[i] = px[Math.floor(Math.floor(i / out.w) / size) * w + Math.floor((i % out.w) / size)] ?? 0
  return out
}
export interface Coarse {
  size: number
  to: readonly [number, number]
}
