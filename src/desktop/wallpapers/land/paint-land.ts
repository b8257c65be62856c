// Paints hills with pines in front of the sky, dot by dot. Each line of hills is darker than the one behind it, with
// mist in between. The colours come from the look's theme, and from its wallpaper or accent.

import { mulberry32 } from '#common/seeded.ts'

export type Colour = readonly [red: number, green: number, blue: number]

export interface LandColours {
  ground: Colour
  /** The colour of the mist between the hills. It matches the wallpaper behind them. */
  mist: Colour
  /** The colours of an evening sky. Leave them out if there is a wallpaper behind the hills. */
  dusk?: { desk: Colour; accent: Colour }
}

interface LandPlan {
  /** Dots. */
  width: number
  height: number
  /** How many dots at the bottom are behind the bar. */
  floor: number
  /** Where the vyk lies: 0 is the left edge, 1 the right one. */
  seat: number
  seed?: number
}

interface Land {
  pixels: ImageData
  /** Where the vyk lies, in dots from the left and from the bottom. */
  left: number
  bottom: number
}

const EMBER: Colour = [245, 135, 61]
const STARLIGHT: Colour = [235, 229, 244]

const mixed = (a: Colour, b: Colour, share: number): Colour => {
  const between = (from: number, to: number) => Math.round(from + (to - from) * share)
  return [between(a[0], b[0]), between(a[1], b[1]), between(a[2], b[2])]
}

/** Returns the colour of the evening mist: the look's own colours with some orange. */
export const duskMist = (desk: Colour, accent: Colour): Colour => mixed(mixed(desk, accent, 0.46), EMBER, 0.2)

/**
 * Where one colour fades into another, the dots in each square of 4 by 4 change colour one by one. This is the turn of
 * each dot.
 */
const ORDER = [0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5]
const isFilled = (x: number, y: number, share: number) => share * 16 > (ORDER[(y & 3) * 4 + (x & 3)] ?? 0) + 0.5

/** A soft curve through random heights from 0 to 1, one for every `step` dots. */
function softLine(seed: number, step: number): (x: number) => number {
  const random = mulberry32(seed)
  const heights: number[] = []
  const heightAt = (i: number) => {
    while (heights.length <= i) heights.push(random())
    return heights[i] ?? 0
  }
  return (x) => {
    const i = Math.floor(x / step)
    const t = x / step - i
    return heightAt(i) + (heightAt(i + 1) - heightAt(i)) * t * t * (3 - 2 * t)
  }
}

/** Returns an empty picture, and a function that paints one dot of it. */
function openPicture(width: number, height: number) {
  const pixels = new ImageData(width, height)
  const dots = new Uint32Array(pixels.data.buffer)
  return {
    pixels,
    put(x: number, y: number, [red, green, blue]: Colour) {
      if (x >= 0 && y >= 0 && x < width && y < height) {
        dots[y * width + x] = ((255 << 24) | (blue << 16) | (green << 8) | red) >>> 0
      }
    },
  }
}

type Put = ReturnType<typeof openPicture>['put']

const SHADES = 15

function paintDusk(
  put: Put,
  width: number,
  horizon: number,
  { desk, accent }: Record<'desk' | 'accent', Colour>,
): void {
  const shades = Array.from({ length: SHADES }, (_, i) => {
    const low = i / (SHADES - 1)
    return mixed(mixed(desk, accent, 0.42 * low ** 1.5), EMBER, 0.24 * low ** 5)
  })
  const reach = Math.max(8, horizon - 24)
  for (let y = 0; y < horizon; y++) {
    const depth = Math.min(1, y / reach) ** 1.3 * (SHADES - 1.001)
    const shade = Math.floor(depth)
    for (let x = 0; x < width; x++) put(x, y, shades[isFilled(x, y, depth - shade) ? shade + 1 : shade] ?? desk)
  }
  const random = mulberry32(7)
  for (let i = 0; i < (width * horizon) / 800; i++) {
    const x = random() * width
    const y = random() ** 1.5 * 0.75 * horizon
    const light = random()
    put(Math.floor(x), Math.floor(y), mixed(desk, STARLIGHT, 0.2 + 0.7 * light ** 3))
  }
}

interface Ridge {
  seed: number
  /** How many dots there are between two of the ridge's random heights. */
  step: number
  low: number
  high: number
  /** How much of the mist's colour the ridge has, from 0 to 1. */
  haze: number
  /** Over how many dots the ridge fades into the mist at its foot; 0 for no mist. */
  fog: number
  pines: number
}

/** The lines of hills, from far to near. */
const RIDGES: readonly Ridge[] = [
  { seed: 3, step: 30, low: 24, high: 20, haze: 0.62, fog: 22, pines: 0 },
  { seed: 12, step: 19, low: 17, high: 12, haze: 0.3, fog: 16, pines: 0.5 },
  { seed: 29, step: 26, low: 11, high: 4, haze: 0, fog: 0, pines: 0.06 },
]
const KNOLL = { high: 6, wide: 22, free: 17 }
/** How many dots to the left of the knoll's middle the vyk's picture begins. */
const SEAT = 10

/** How far a pine's branches reach at each dot below its top. */
const PINE = [0, 0, 1, 1, 0, 1, 2, 2, 1, 2, 3, 3]
const PINE_HEIGHTS = [5, 8, 9, 12]

function paintPine(put: Put, x: number, foot: number, tall: number, colour: Colour): void {
  for (let y = 0; y < tall; y++) {
    const reach = y === tall - 1 ? 0 : (PINE[y] ?? 0)
    for (let side = -reach; side <= reach; side++) put(x + side, foot - tall + y + 1, colour)
  }
}

export function paintLand(
  { width, height, floor, seat, seed = 0 }: LandPlan,
  { ground, mist, dusk }: LandColours,
): Land {
  const { pixels, put } = openPicture(width, height)
  const horizon = height - floor
  // A small picture has small hills, and no pines.
  const size = Math.min(1, height / 160)
  const knoll = Math.round(seat * width) + SEAT
  const random = mulberry32(7 + seed)
  if (dusk) paintDusk(put, width, horizon, dusk)

  const topOf = (ridge: Ridge) => {
    const line = softLine(ridge.seed + seed, ridge.step)
    return (x: number) => {
      const rise = ridge.fog ? 0 : KNOLL.high * Math.exp(-(((x - knoll) / KNOLL.wide) ** 2))
      return horizon - Math.round(size * (ridge.low + line(x) * ridge.high + rise))
    }
  }
  let bottom = 0
  for (const ridge of RIDGES) {
    const top = topOf(ridge)
    const colour = mixed(ground, mist, ridge.haze)
    const misty = mixed(ground, mist, Math.min(1, ridge.haze + 0.34))
    const rim = mixed(colour, mist, 0.5)
    for (let x = 0; x < width; x++) {
      const first = top(x)
      put(x, first, rim)
      for (let y = first + 1; y < height; y++) {
        put(x, y, ridge.fog && isFilled(x, y, (y - first - 3) / ridge.fog) ? misty : colour)
      }
    }
    const groves = softLine(41 + seed + ridge.low, 13)
    for (let x = 2; x < width && size === 1; x += 2 + Math.floor(random() * 4)) {
      const isFree = ridge.fog > 0 || Math.abs(x - knoll) > KNOLL.free
      if (!isFree || random() > ridge.pines * 2.4 * Math.max(0, groves(x) - 0.35)) continue
      paintPine(put, x, top(x), PINE_HEIGHTS[Math.floor(random() * PINE_HEIGHTS.length)] ?? 5, colour)
    }
    bottom = height - top(knoll)
  }
  return { pixels, left: knoll - SEAT, bottom }
}
