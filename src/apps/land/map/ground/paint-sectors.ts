// Paints the map from far away. Each square stands for several districts, and shows their average colour, how much of
// the land is founded, and the strongest nation.
import { BIOME_TABLE } from '#games/land/biomes.ts'
import { cellDistrict, districtCell, districtRing, ringSpan, sectorStart } from '#games/land/cells.ts'
import { gridColor } from '#games/land/district.ts'
import { type Facts, type Realms, reachOf } from '../../data/facts.ts'
import { COLORS } from '../colors.ts'
import { Ink, pixelOf, type Rgb, rgbOf } from './ink.ts'
import { colorsOf } from './paint-grid.ts'
import { ringsOf } from './rings.ts'
import { edgeOf, type Paint } from './tile.ts'

const NIGHT = rgbOf(COLORS.night)
const UNREAD = rgbOf('#1a1710')
const FREE = rgbOf(COLORS.free)
const HELD = rgbOf(COLORS.held)
const MINE = rgbOf(COLORS.mine)

/**
 * The colour for each combination of flags and biome. It is a flat list of numbers for speed: there may be a million
 * districts in view.
 */
const PIXELS = Uint32Array.from({ length: 32 * 32 }, (_, at) =>
  (at & 31) < BIOME_TABLE.length ? pixelOf(rgbOf(gridColor(at & 31, at >> 5))) : 0,
)

const ink = new Ink()

export const paintSectors: Paint = function* (tile, facts) {
  const { sheet, sector, ratio, squares } = tile
  const { layers, realms } = facts
  const nations = colorsOf(realms)
  const line = Math.max(1, Math.round(ratio))
  sheet.pixels.fill(pixelOf(NIGHT))
  for (let row = 0; row < squares; row++) {
    for (let column = 0; column < squares; column++) {
      const sum = sectorSummary(facts, tile.x + column * sector, tile.y + row * sector, sector)
      if (!sum) continue
      const left = edgeOf(tile, column)
      const top = edgeOf(tile, row)
      const right = edgeOf(tile, column + 1)
      const bottom = edgeOf(tile, row + 1)
      ink.set(sum.color)
      if (sum.fog) ink.cover(NIGHT, 0.55)
      if (layers.land) {
        ink.cover(NIGHT, 0.45)
        if (sum.taken > 0) ink.cover(HELD, Math.min(0.85, 0.3 + (0.55 * sum.taken) / sum.districts))
        else ink.cover(FREE, 0.22)
      }
      const strongest = sum.strongest === null ? undefined : nations[sum.strongest]
      if (strongest) ink.cover(strongest, 0.6)
      sheet.fill(ink.pixel, left, top, right, bottom)
      const rim = sum.mine > 0 ? MINE : !layers.land && sum.taken > 0 ? HELD : null
      if (!rim) continue
      ink.set(rim)
      if (strongest) ink.cover(strongest, 0.6)
      sheet.frame(ink.pixel, line, left, top, right, bottom)
    }
    yield
  }
}

interface SectorSummary {
  /** How many of the square's districts exist. */
  readonly districts: number
  readonly color: Rgb
  /** Whether some of these districts were not read yet. */
  readonly fog: boolean
  /** In how many of these districts plots are founded. */
  readonly taken: number
  /** How many plots are the user's. */
  readonly mine: number
  /** The strongest nation in the square (see `strongestIn`); null if there is none, or if nations are not shown. */
  readonly strongest: number | null
}

/** Summarises a square of `size` by `size` districts; returns null if none of them exists yet. */
export function sectorSummary(facts: Facts, x0: number, y0: number, size: number): SectorSummary | null {
  const { store, founded, realms, layers } = facts
  const reach = reachOf(facts)
  const [nearest, furthest] = ringsOf(x0, y0, size)
  const frontier = districtRing(reach)
  if (nearest > frontier) return null
  const strongest = layers.world ? (strongestIn(realms, size).get(keyOf(x0, y0)) ?? null) : null
  const lowest = ringSpan(nearest, nearest).from
  // If nothing in this square was read or founded yet, there is no need to look at each district. While the survey is
  // being read, this is true of most squares.
  if (lowest > store.highest && lowest >= founded.end && furthest < frontier)
    return { districts: size * size, color: UNREAD, fog: true, taken: 0, mine: 0, strongest }

  let districts = 0
  let read = 0
  let taken = 0
  let mine = 0
  let red = 0
  let green = 0
  let blue = 0
  for (let y = y0; y < y0 + size; y++)
    for (let x = x0; x < x0 + size; x++) {
      const height = cellDistrict(x, y)
      if (height > reach) continue
      districts++
      const flags = store.flags[height] ?? 0
      if (flags) {
        const color = PIXELS[(flags << 5) | (store.biomes[height] ?? 0)] ?? 0
        read++
        red += color & 255
        green += (color >> 8) & 255
        blue += (color >> 16) & 255
      }
      if (height < founded.end && founded.founded[height]) {
        taken++
        mine += founded.mine[height] ?? 0
      }
    }
  if (districts === 0) return null
  const color: Rgb = read > 0 ? [Math.round(red / read), Math.round(green / read), Math.round(blue / read)] : UNREAD
  return { districts, color, fog: read < districts, taken, mine, strongest }
}

const SEAT_SCORE = 50

const keyOf = (x: number, y: number): number => (x + 2 ** 20) * 2 ** 21 + y + 2 ** 20

type Strongest = ReadonlyMap<number, number>
let known: { readonly realms: Realms; readonly size: number; readonly strongest: Strongest } | null = null

/**
 * Returns the strongest nation in each square. A nation gets a point for each plot, up to 50 in a district, and 50 more
 * for a district's first plot. Squares without any nation are left out.
 */
function strongestIn(realms: Realms, size: number): Strongest {
  if (known?.realms === realms && known.size === size) return known.strongest
  const scores = new Map<number, Map<number, number>>()
  const score = (height: number, nation: number, points: number) => {
    const { x, y } = districtCell(height)
    const key = keyOf(sectorStart(x, size), sectorStart(y, size))
    const here = scores.get(key) ?? new Map<number, number>()
    here.set(nation, (here.get(nation) ?? 0) + points)
    scores.set(key, here)
  }
  for (const [height, holdings] of realms.lands)
    for (const { nation, plots } of holdings) score(height, nation, Math.min(plots, SEAT_SCORE))
  for (const [height, nation] of realms.seats) score(height, nation, SEAT_SCORE)
  const most = (here: Map<number, number>) => [...here].reduce((best, one) => (one[1] > best[1] ? one : best))[0]
  const strongest = new Map([...scores].map(([key, here]) => [key, most(here)]))
  known = { realms, size, strongest }
  return strongest
}
