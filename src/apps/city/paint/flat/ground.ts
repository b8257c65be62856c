// Flat tiles: ground, zones, water and its banks, landfill. Each of them is worked out pixel by pixel.
import { shadeFootprint } from '../../map/sprites/canvas.ts'
import { cellHash, hexRgb, type Rgb, shadeRgb } from '../../map/sprites/colours.ts'
import { type Cover, GROUND_COVERS, WATER_COLOURS } from '../palettes.ts'
import { zoneTint } from '../zone-tints.ts'

/** A number from 0 to 99 for each pixel. It looks random, but the same seed always gives the same numbers. */
export const grain = (px: number, py: number, seed: number): number => cellHash(px, py, seed) % 100

const distanceToEdge = (u: number, v: number) => Math.min(u, v, 1 - u, 1 - v)

const coverOf = (look: string): Cover =>
  (Object.hasOwn(GROUND_COVERS, look) && GROUND_COVERS[look as keyof typeof GROUND_COVERS]) || GROUND_COVERS.grass

export function groundTile(look: string, seed: number): HTMLCanvasElement {
  const { base, dark, light } = coverOf(look)
  return shadeFootprint(1, 1, 0, (_u, _v, px, py) => {
    const at = grain(px, py, seed)
    return at < 9 ? dark : at > 94 ? light : base
  })
}

/** The ground of a lot: `percent` of its pixels have the colour `spots`, the others `colour`. */
export const yard = (w: number, h: number, lift: number, colour: Rgb, seed: number, percent: number, spots: Rgb) =>
  shadeFootprint(w, h, lift, (_u, _v, px, py) => (grain(px, py, seed) < percent ? spots : colour))

/** A zoned tile: a light colour, an outline, and a gap between the two. */
export function zoneTile(code: number): HTMLCanvasElement {
  const [r, g, b] = zoneTint(code)
  return shadeFootprint(1, 1, 0, (u, v) => {
    const edge = distanceToEdge(u, v)
    if (edge < 0.045) return [r, g, b, 205]
    return edge < 0.075 ? null : [r, g, b, 84]
  })
}

/** The shade over empty zoned land that is not joined to a power plant. */
export const darkTile = (): HTMLCanvasElement => shadeFootprint(1, 1, 0, () => [12, 16, 34, 92])

/** Glints run along one diagonal, dark streaks along the other. */
export function waterTile(frame: number): HTMLCanvasElement {
  const { base, dark, light } = WATER_COLOURS
  return shadeFootprint(1, 1, 0, (_u, _v, x, y) => {
    const glint = (x + 2 * y + 4 * frame) & 31
    const streak = (x - 2 * y + 64 - 2 * frame) & 31
    const chance = cellHash(x >> 1, y, 3) % 7
    if (glint < 2 && chance < 3) return light
    return streak < 3 && chance > 4 ? dark : base
  })
}

const SAND = hexRgb('#cdb68a')
const WET_SAND = hexRgb('#a99269')
const FOAM = hexRgb('#d9ecf2')

/** `mask` has the sides on which there is land: 1 north, 2 east, 4 south, 8 west. */
export function bankTile(mask: number): HTMLCanvasElement {
  return shadeFootprint(1, 1, 0, (u, v) => {
    const far = [v, 1 - u, 1 - v, u].reduce(
      (least, away, side) => (mask & (1 << side) ? Math.min(least, away) : least),
      1,
    )
    if (far < 0.1) return SAND
    if (far < 0.15) return WET_SAND
    return far < 0.2 ? [...FOAM, 170] : null
  })
}

const RIM = hexRgb('#6b5a40')
const PIT = hexRgb('#5e4a33')
const SOIL = hexRgb('#7d6446')
const RUBBISH = ['#a7a29a', '#c9b98a', '#7f8c97', '#9a6b52', '#b9c2c9'].map(hexRgb)

/** Stage 0 is an empty pit, 1 is half full, and 2 is full. */
export function landfillTile(stage: number, seed: number): HTMLCanvasElement {
  const covered = stage === 0 ? 0 : stage === 1 ? 22 : 55
  return shadeFootprint(1, 1, 0, (u, v, px, py) => {
    const edge = distanceToEdge(u, v)
    if (edge < 0.06) return RIM
    const hash = cellHash(px, py, seed)
    if (stage === 0) return edge > 0.2 && hash % 100 < 30 ? PIT : SOIL
    if (hash % 100 < covered) return RUBBISH[(hash >>> 8) % RUBBISH.length]
    return stage === 2 && (px + py) % 8 < 2 ? shadeRgb(SOIL, 1.1) : SOIL
  })
}
