// Where a walk begins, and what to call a place.
import { onMap, type Spot } from '../../map/projection.ts'
import { buildingName } from '../../sim/buildings.ts'
import { CITY_H, CITY_W, TERRAIN_TREES } from '../../sim/rules/map.ts'
import type { CityBuilding, CityState } from '../../sim/state.ts'
import { STREET_TILE } from '../mesh/mesh-builder.ts'
import { buildingOn } from './ground.ts'

export interface StreetStart {
  readonly x: number
  readonly z: number
  /** 0 looks north, more turns left. */
  readonly yaw: number
}

const middleOf = (tile: number) => (tile + 0.5) * STREET_TILE

function targetOf({ buildings }: CityState, near: Spot | null): Spot {
  if (near) return near
  const seat = buildings.find(({ kind }) => kind === 'seat')
  return seat
    ? { x: seat.x + Math.floor(seat.w / 2), y: seat.y + Math.floor(seat.h / 2) }
    : { x: CITY_W / 2, y: CITY_H / 2 }
}

/**
 * Seen from right in front, the town hall is just a wall. So a walk begins near its corner: this many tiles west and
 * as many tiles north of its middle.
 */
const HALL_CORNER = 3

/**
 * Where a walk begins: on the road nearest to the tile `near` or, if that is null, near a corner of the town hall. The
 * walker faces the tile or the town hall. If the tile itself is a road, the walker looks along it.
 */
export function streetStart(state: CityState, near: Spot | null): StreetStart {
  const target = targetOf(state, near)
  const away = near ? 0 : HALL_CORNER
  const isRoad = (x: number, y: number) => onMap(x, y) && state.road[y * CITY_W + x] === 1
  let start = target
  let least = Number.POSITIVE_INFINITY
  for (let y = 0; y < CITY_H; y++)
    for (let x = 0; x < CITY_W; x++) {
      const far = Math.abs(x - target.x + away) + Math.abs(y - target.y + away)
      if (far < least && isRoad(x, y)) [start, least] = [{ x, y }, far]
    }
  const x = middleOf(start.x)
  const z = middleOf(start.y)
  const dx = middleOf(target.x) - x
  const dz = middleOf(target.y) - z
  if (Math.hypot(dx, dz) >= 1) return { x, z, yaw: Math.atan2(-dx, -dz) }
  return { x, z, yaw: isRoad(start.x + 1, start.y) || isRoad(start.x - 1, start.y) ? -Math.PI / 2 : 0 }
}

function nearestBuilding(state: CityState, x: number, y: number): CityBuilding | undefined {
  let nearest = undefined as CityBuilding | undefined
  let least = 3
  for (const dy of [-1, 0, 1])
    for (const dx of [-1, 0, 1]) {
      const building = buildingOn(state, x + dx, y + dy)
      const far = Math.abs(dx) + Math.abs(dy)
      if (building && far < least) [nearest, least] = [building, far]
    }
  return nearest
}

/** "On the road by City hall". */
export function placeName(state: CityState, x: number, y: number): string {
  if (!onMap(x, y)) return 'Out past the city'
  const cell = y * CITY_W + x
  const here = buildingOn(state, x, y)
  if (here) return `By ${buildingName(here, state.era)}`
  if (state.road[cell]) {
    const beside = nearestBuilding(state, x, y)
    return beside ? `On the road by ${buildingName(beside, state.era)}` : 'On the road'
  }
  if (state.terrain[cell] === TERRAIN_TREES) return 'In the woods'
  return state.zone[cell] ? 'On land zoned for building' : 'On open land'
}
