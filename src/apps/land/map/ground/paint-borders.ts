// Draws borders over the land seen from above: around the land of each nation, around other founded land, and around
// the user's own.
import { cellDistrict } from '#games/land/cells.ts'
import { type Facts, reachOf } from '../../data/facts.ts'
import { COLORS } from '../colors.ts'
import { pixelOf, rgbOf } from './ink.ts'
import { colorsOf } from './paint-grid.ts'
import { edgeOf, type Paint } from './tile.ts'

/** Districts drawn smaller than this have no borders. */
export const BORDER_CELL = 6

const HELD = pixelOf(rgbOf(COLORS.held))
const MINE = pixelOf(rgbOf(COLORS.mine))

const NOBODY = 0
const ANYBODY = 1
const FIRST_NATION = 2

/** Returns a number for the holder of a district. There is no border between neighbours with the same number. */
function classOf({ layers, realms, founded }: Facts, height: number): number {
  const nation = layers.world ? (realms.lands.get(height)?.[0]?.nation ?? realms.seats.get(height)) : undefined
  if (nation !== undefined) return FIRST_NATION + nation
  return layers.land && founded.founded[height] ? ANYBODY : NOBODY
}

export const paintBorders: Paint = function* (tile, facts) {
  const { sheet, cell, ratio, squares } = tile
  sheet.pixels.fill(0)
  const { layers, founded } = facts
  if (!layers.land && !layers.world) return
  const reach = reachOf(facts)
  const nations = colorsOf(facts.realms).map(pixelOf)
  const rim = Math.round((cell >= 14 ? 2 : 1.5) * ratio)
  const ownRim = Math.round((cell >= 14 ? 2.5 : 2) * ratio)

  // The districts of the tile, and one row of neighbours on each side.
  const side = squares + 2
  const classes = new Uint16Array(side * side)
  const mine = new Uint8Array(side * side)
  for (let row = 0; row < side; row++) {
    for (let column = 0; column < side; column++) {
      const height = cellDistrict(tile.x + column - 1, tile.y + row - 1)
      if (height > reach) continue
      classes[row * side + column] = classOf(facts, height)
      mine[row * side + column] = layers.land && founded.mine[height] ? 1 : 0
    }
    yield
  }

  for (const [owners, wide] of [[classes, rim] as const, [mine, ownRim] as const])
    for (let row = 0; row < squares; row++) {
      for (let column = 0; column < squares; column++) {
        const at = (row + 1) * side + column + 1
        const owner = owners[at] ?? 0
        if (owner === NOBODY) continue
        const pixel = owners === mine ? MINE : owner === ANYBODY ? HELD : (nations[owner - FIRST_NATION] ?? HELD)
        const left = edgeOf(tile, column)
        const top = edgeOf(tile, row)
        const right = edgeOf(tile, column + 1)
        const bottom = edgeOf(tile, row + 1)
        if (owners[at - side] !== owner) sheet.fill(pixel, left, top, right, top + wide)
        if (owners[at + side] !== owner) sheet.fill(pixel, left, bottom - wide, right, bottom)
        if (owners[at - 1] !== owner) sheet.fill(pixel, left, top, left + wide, bottom)
        if (owners[at + 1] !== owner) sheet.fill(pixel, right - wide, top, right, bottom)
      }
      yield
    }
}
