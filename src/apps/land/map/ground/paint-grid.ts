// Paints the grid: a square for each district, in the colours of its biome and of its holders.
import { BIOME_TABLE } from '#games/land/biomes.ts'
import { cellDistrict } from '#games/land/cells.ts'
import { FLAGS, gridColor } from '#games/land/district.ts'
import { type Facts, type Realms, reachOf } from '../../data/facts.ts'
import { COLORS } from '../colors.ts'
import { Ink, pixelOf, type Rgb, rgbOf } from './ink.ts'
import { edgeOf, type Paint, type Tile } from './tile.ts'

const NIGHT = rgbOf(COLORS.night)
const UNREAD = rgbOf(COLORS.unread)
const FREE = rgbOf(COLORS.free)
const HELD = rgbOf(COLORS.held)
const MINE = rgbOf(COLORS.mine)
const HELD_PIXEL = pixelOf(HELD)
const MINE_PIXEL = pixelOf(MINE)
const LIGHT: Rgb = [255, 240, 180]

/** The colour for each combination of flags and biome. */
const GRID: readonly (readonly Rgb[])[] = Array.from({ length: 32 }, (_, flags) =>
  BIOME_TABLE.map((_row, row) => rgbOf(gridColor(row, flags))),
)
const gridRgb = (flags: number, row: number): Rgb => GRID[flags]?.[row] ?? NIGHT

export const colorsOf = ({ colors }: Realms): readonly Rgb[] => colors.map(rgbOf)

const ink = new Ink()

/** The district that is being painted. The object is reused, because creating one for each district would be slow. */
const now = { height: 0, flags: 0, held: 0, isFull: false }

/** Sets the ink to the colour of the district's ground. */
function takeGround({ store }: Facts): void {
  const { flags, height } = now
  ink.set(flags ? gridRgb(flags, store.biomes[height] ?? 0) : UNREAD)
  if (flags & FLAGS.ancients && !(flags & FLAGS.sea)) ink.cover(HELD, 0.3)
}

/** Covers the ink with colours that show who holds the district, or that it is free. */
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

/** Paints one square for each district. Used if districts are at least 4 pixels wide. */
export const paintDistricts: Paint = function* (tile, facts) {
  const { sheet, cell, ratio, squares } = tile
  const { store, founded, layers, realms } = facts
  const reach = reachOf(facts)
  const nations = colorsOf(realms)
  sheet.pixels.fill(pixelOf(NIGHT))
  // Leave a small gap between larger squares.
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
    yield
  }
}

/** Draws a dot in the middle of a district if it has a large settlement or, seen from closer up, a void. */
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

/** Draws a line on each side of a district where the neighbour's first plot does not belong to the same nation. */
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

/** A faint line from the lower left corner to the upper right one, for a district that was not read yet. */
function paintSlope({ sheet, ratio }: Tile, left: number, top: number, right: number, bottom: number): void {
  const wide = Math.round(ratio)
  const steps = bottom - top
  for (let row = 0; row < steps; row++) {
    const at = right - Math.round(((row + 1) * (right - left)) / steps)
    sheet.fill(SLOPE, at, top + row, Math.min(right, at + wide), top + row + 1)
  }
}
