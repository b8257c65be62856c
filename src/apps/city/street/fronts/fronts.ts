// Gives buildings a front towards the street, even if their drawing has none: a door, steps, shop windows, a gate.
import { onMap } from '../../map/projection.ts'
import { cellHash, type Rgb } from '../../map/sprites/colours.ts'
import { zoneLotOf } from '../../paint/drawings/zone-buildings.ts'
import { CITY_W } from '../../sim/rules/map.ts'
import type { CityBuilding } from '../../sim/state.ts'
import { dullColour } from '../mesh/colours.ts'
import { STREET_TILE } from '../mesh/mesh-builder.ts'
import type { Foot, MeshIsoPen, Side } from '../mesh/mesh-pen.ts'
import { eraOf } from '../scene/buildings.ts'
import type { Site } from '../scene/ground.ts'
import { hall } from './halls.ts'
import { bareWindows, cottageWindows, home, works } from './homes.ts'
import { shop } from './shops.ts'
import type { Wall } from './wall.ts'

/**
 * Buildings lower than LEAST_HIGH have no room for a door, so they get no fronts. Neither do walls shorter than
 * LEAST_LONG.
 */
const LEAST_HIGH = 2.4
const LEAST_LONG = 3
const FRONTS = { R: home, C: shop, I: works } as const

interface BodySide extends Pick<Wall, 'long' | 'toLotEdge' | 'at'> {
  readonly side: Side
  /** Whether there is a street in front of the middle of this side. */
  readonly open: boolean
}

/** The four walls of a building's largest block. */
function sidesOf({ x, y, w, h }: CityBuilding, [x0, z0, x1, z1]: Foot, road: Uint8Array): readonly BodySide[] {
  const isStreet = (column: number, row: number) => onMap(column, row) && road[row * CITY_W + column] === 1
  const middleX = x + Math.floor(w / 2)
  const middleY = y + Math.floor(h / 2)
  const across = x1 - x0
  const along = z1 - z0
  const left = x0 - x * STREET_TILE
  const top = z0 - y * STREET_TILE
  const right = (x + w) * STREET_TILE - x1
  const bottom = (y + h) * STREET_TILE - z1
  return [
    {
      side: 'south',
      open: isStreet(middleX, y + h),
      long: across,
      toLotEdge: bottom,
      at: (a, up, out) => [x0 + a, up, z1 + out],
    },
    {
      side: 'east',
      open: isStreet(x + w, middleY),
      long: along,
      toLotEdge: right,
      at: (a, up, out) => [x1 + out, up, z1 - a],
    },
    {
      side: 'north',
      open: isStreet(middleX, y - 1),
      long: across,
      toLotEdge: top,
      at: (a, up, out) => [x1 - a, up, z0 - out],
    },
    {
      side: 'west',
      open: isStreet(x - 1, middleY),
      long: along,
      toLotEdge: left,
      at: (a, up, out) => [x0 - out, up, z0 + a],
    },
  ]
}

export function addFronts({ state, builder, obstacles }: Site, building: CityBuilding, drawn: MeshIsoPen): void {
  const { body, glazed } = drawn
  if (!body || body.high < LEAST_HIGH || building.state === 'rubble' || building.state === 'up') return
  const zone = zoneLotOf(building.art)
  const front = zone ? FRONTS[zone.zone] : hall
  const isLow = zone?.density === 1
  const worn = building.state === 'empty' ? dullColour : (rgb: Rgb) => rgb
  const house = { builder, obstacles, worn, isLow, isOld: eraOf(building, state) < 2, high: body.high }
  for (const [index, { side, open, ...place }] of sidesOf(building, body.foot, state.road).entries()) {
    if (place.long < LEAST_LONG) continue
    const wall: Wall = { ...house, ...place, hash: cellHash(building.id, index, 61) }
    const hasOwnDoor = front === hall && side === 'south' && drawn.hasDoor
    // The map shows a cottage's door on its south side, whether there is a street or not.
    const hasDoor = open || (isLow && side === 'south')
    if (hasDoor && !hasOwnDoor) front(wall)
    if (isLow && zone.zone !== 'C') cottageWindows(wall, hasDoor)
    else if (!glazed.has(side) && !hasOwnDoor && (!open || front !== shop)) bareWindows(wall, open)
  }
}
