// The grid: each district a square in its biome's colour, and what people hold laid over it.
import { BIOME_TABLE } from '#games/land/biomes.ts'
import { cellDistrict, districtRing } from '#games/land/cells.ts'
import { FLAGS, gridColor } from '#games/land/district.ts'
import { type Facts, type Realms, reachOf } from '../../data/facts.ts'
import { COLORS } from '../colors.ts'
import { Ink, pixelOf, type Rgb, rgbOf } from './ink.ts'
import { edgeOf, type Paint, type Tile } from './tile.ts'

const NIGHT = rgbOf(COLORS.night)
const UNREAD = rgbOf(COLORS.unread)
const UNREAD_SECTOR = rgbOf('#1a1710')
const FREE = rgbOf(COLORS.free)
const HELD = rgbOf(COLORS.held)
const MINE = rgbOf(COLORS.mine)
const HELD_PIXEL = pixelOf(HELD)
const MINE_PIXEL = pixelOf(MINE)
const LIGHT: Rgb = [255, 240, 180]

/** Colours by a district's flags and biome. */
const GRID: readonly (readonly Rgb[])[] = Array.from({ length: 32 }, (_, flags) =>
  BIOME_TABLE.map((_row, row) => rgbOf(gridColor(row, flags))),
)
const gridRgb = (flags: number, row: number): Rgb => GRID[flags]?.[row] ?? NIGHT
/** The same in one row of numbers, for the million that are seen at once: flags, then biome. */
const GRID_PIXELS = Uint32Array.from({ length: 32 * 32 }, (_, at) => pixelOf(gridRgb(at >> 5, at & 31)))

export const colorsOf = ({ colors }: Realms): readonly Rgb[] => colors.map(rgbOf)

const ink = new Ink()

/** One district on its way to the sheet; one record for all of them. */
const now = { height: 0, flags: 0, held: 0, isFull: false }

/** Sets the ink to the district's ground. */
function takeGround({ store }: Facts): void {
  const { flags, height } = now
  ink.set(flags ? gridRgb(flags, store.biomes[height] ?? 0) : UNREAD)
  if (flags & FLAGS.ancients && !(flags & FLAGS.sea)) ink.cover(HELD, 0.3)
}

/** What people hold lies over the ground, and over the dots on it. */
function coverWithHoldings({ layers, realms }: Facts, nations: readonly Rgb[], cell: number): void {
  const { height, flags, held, isFull } = now
  if (layers.land) {
    ink.cover(NIGHT, cell < 16 ? 0.42 : 0.22)
    if (held > 0) ink.cover(HELD, isFull ? 0.6 : 0.36)
    else if (flags) ink.cover(FREE, 0.3)
  } else if (isFull) ink.cover(HELD, 0.28)
  if (!layers.world) return
  const most = realms.lands.get(height)?.[0]
  const seat = realms.seats.get(height)
  if (most) ink.cover(nations[most.nation] ?? NIGHT, Math.min(0.55, 0.28 + 0.03 * most.plots))
  else if (seat !== undefined) ink.cover(nations[seat] ?? NIGHT, 0.28)
}

/** Districts of their own square: from 4 pixels on. */
export const paintDistricts: Paint = (tile, facts) => {
  const { sheet, cell, ratio, squares } = tile
  const { store, founded, layers, realms } = facts
  const reach = reachOf(facts)
  const nations = colorsOf(realms)
  sheet.pixels.fill(pixelOf(NIGHT))
  // Larger squares stand a little apart.
  const [near, far] = cell >= 10 ? [Math.ceil(ratio / 2), Math.floor(ratio / 2)] : [0, 0]
  const rim = Math.round((cell >= 10 ? 2 : 1) * ratio)

  for (let row = 0; row < squares; row++) {
    const top = edgeOf(tile, row) + near
    const bottom = edgeOf(tile, row + 1) - far
    for (let column = 0; column < squares; column++) {
      const height = cellDistrict(tile.x + column, tile.y + row)
      if (height > reach) continue
      const left = edgeOf(tile, column) + near
      const right = edgeOf(tile, column + 1) - far
      now.height = height
      now.flags = store.flags[height] ?? 0
      now.held = founded.founded[height] ?? 0
      now.isFull = now.held > 0 && now.held >= (store.parcels[height] || Number.POSITIVE_INFINITY)
      takeGround(facts)
      coverWithHoldings(facts, nations, cell)
      sheet.fill(ink.pixel, left, top, right, bottom)
      if (!now.flags && cell >= 8) paintSlope(tile, left, top, right, bottom)
      if (cell >= 6) paintDot(tile, facts, nations, (left + right) >> 1, (top + bottom) >> 1)
      if (now.held > 0) sheet.frame(founded.mine[height] ? MINE_PIXEL : HELD_PIXEL, rim, left, top, right, bottom)
      if (layers.world && realms.seats.has(height))
        paintSeat(tile, facts, nations, [tile.x + column, tile.y + row], [left, top, right, bottom])
    }
  }
}

/** Lights of a town; something pale in the void. */
function paintDot({ sheet, cell, ratio }: Tile, facts: Facts, nations: readonly Rgb[], x: number, y: number): void {
  const tier = facts.store.tiers[now.height] ?? 0
  const isVoid = (now.flags & FLAGS.void) !== 0 && cell >= 8
  if (tier < 4 && !isVoid) return
  takeGround(facts)
  if (isVoid) ink.cover(MINE, 0.12)
  if (tier >= 4) ink.cover(LIGHT, Math.min(0.8, tier / 10))
  coverWithHoldings(facts, nations, cell)
  const half = Math.round(ratio)
  sheet.fill(ink.pixel, x - half, y - half, x + half, y + half)
}

/** A district whose first plot a nation holds has a border where the neighbour's is another's. */
function paintSeat(
  { sheet, cell, ratio }: Tile,
  { realms: { seats } }: Facts,
  nations: readonly Rgb[],
  [x, y]: readonly [number, number],
  [left, top, right, bottom]: readonly [number, number, number, number],
): void {
  const nation = seats.get(now.height)
  const pixel = pixelOf(nations[nation ?? 0] ?? NIGHT)
  const wide = Math.round((cell >= 12 ? 3 : cell >= 7 ? 2 : 1) * ratio)
  const isOther = (dx: number, dy: number) => seats.get(cellDistrict(x + dx, y + dy)) !== nation
  if (isOther(0, -1)) sheet.fill(pixel, left, top, right, Math.min(bottom, top + wide))
  if (isOther(0, 1)) sheet.fill(pixel, left, Math.max(top, bottom - wide), right, bottom)
  if (isOther(-1, 0)) sheet.fill(pixel, left, top, Math.min(right, left + wide), bottom)
  if (isOther(1, 0)) sheet.fill(pixel, Math.max(left, right - wide), top, right, bottom)
}

const SLOPE = (() => {
  ink.set(UNREAD)
  ink.cover(MINE, 0.06)
  return ink.pixel
})()

/** A faint line from the lower left corner to the upper right one: not read yet. */
function paintSlope({ sheet, ratio }: Tile, left: number, top: number, right: number, bottom: number): void {
  const wide = Math.round(ratio)
  const steps = bottom - top
  for (let row = 0; row < steps; row++) {
    const at = right - Math.round(((row + 1) * (right - left)) / steps)
    sheet.fill(SLOPE, at, top + row, Math.min(right, at + wide), top + row + 1)
  }
}

/** Far out some districts share a square: what they are on average. */
export const paintSectors: Paint = (tile, facts) => {
  const { sheet, sector, ratio, squares } = tile
  const { layers, realms } = facts
  const nations = colorsOf(realms)
  const line = Math.max(1, Math.round(ratio))
  sheet.pixels.fill(pixelOf(NIGHT))
  for (let row = 0; row < squares; row++)
    for (let column = 0; column < squares; column++) {
      const sum = sectorSummary(facts, tile.x + column * sector, tile.y + row * sector, sector)
      if (!sum) continue
      const [left, top] = [edgeOf(tile, column), edgeOf(tile, row)]
      const [right, bottom] = [edgeOf(tile, column + 1), edgeOf(tile, row + 1)]
      ink.set(sum.color)
      if (sum.fog) ink.cover(NIGHT, 0.55)
      if (layers.land) {
        ink.cover(NIGHT, 0.45)
        if (sum.taken > 0) ink.cover(HELD, Math.min(0.85, 0.3 + (0.55 * sum.taken) / sum.districts))
        else ink.cover(FREE, 0.22)
      }
      const strongest = layers.world && sum.strongest !== null ? nations[sum.strongest] : undefined
      if (strongest) ink.cover(strongest, 0.6)
      sheet.fill(ink.pixel, left, top, right, bottom)
      const rim = sum.mine > 0 ? MINE : !layers.land && sum.taken > 0 ? HELD : null
      if (!rim) continue
      ink.set(rim)
      if (strongest) ink.cover(strongest, 0.6)
      sheet.frame(ink.pixel, line, left, top, right, bottom)
    }
}

interface SectorSummary {
  /** How many lie within the map's reach. */
  readonly districts: number
  readonly color: Rgb
  /** Some are not read yet. */
  readonly fog: boolean
  /** Districts in which anything is founded. */
  readonly taken: number
  /** Plots of the user. */
  readonly mine: number
  /** The nation that holds the most here. */
  readonly strongest: number | null
}

const SEAT_SCORE = 50

/** How near to Genesis `size` cells from one on come, along one axis. */
const distance = (from: number, size: number): number => Math.max(0, from, 1 - from - size)

/** The districts of `size` by `size` cells from (x0, y0) on; null where the land has not grown to. */
export function sectorSummary(facts: Facts, x0: number, y0: number, size: number): SectorSummary | null {
  const { store, founded, realms, layers } = facts
  const reach = reachOf(facts)
  if (Math.max(distance(x0, size), distance(y0, size)) > districtRing(reach)) return null
  let [districts, read, taken, mine] = [0, 0, 0, 0]
  let [red, green, blue] = [0, 0, 0]
  const scores = layers.world && realms.nations.length > 0 ? new Map<number, number>() : null
  const score = (nation: number, points: number) => scores?.set(nation, (scores.get(nation) ?? 0) + points)
  for (let y = y0; y < y0 + size; y++)
    for (let x = x0; x < x0 + size; x++) {
      const height = cellDistrict(x, y)
      if (height > reach) continue
      districts++
      const flags = store.flags[height] ?? 0
      if (flags) {
        const color = GRID_PIXELS[(flags << 5) | (store.biomes[height] ?? 0)] ?? 0
        read++
        red += color & 255
        green += (color >> 8) & 255
        blue += (color >> 16) & 255
      }
      if (founded.founded[height]) {
        taken++
        mine += founded.mine[height] ?? 0
      }
      if (!scores) continue
      const seat = realms.seats.get(height)
      for (const { nation, plots } of realms.lands.get(height) ?? []) score(nation, Math.min(plots, SEAT_SCORE))
      if (seat !== undefined) score(seat, SEAT_SCORE)
    }
  if (districts === 0) return null
  const color: Rgb =
    read > 0 ? [Math.round(red / read), Math.round(green / read), Math.round(blue / read)] : UNREAD_SECTOR
  let [strongest, most]: [number | null, number] = [null, 0]
  for (const [nation, points] of scores ?? []) if (points > most) [strongest, most] = [nation, points]
  return { districts, color, fog: read < districts, taken, mine, strongest }
}
