// What keeps a tile from growing, and a building from thriving.
import { cellOf } from '../../grid.ts'
import { PROBLEMS } from '../../rules/problems.ts'
import { CRIME_LIMIT, DEMAND_FLOOR, POLLUTION_LIMIT, TRIP_FAILS } from '../../rules/tuning.ts'
import { classKey, INDUSTRIAL, zoneClass } from '../../rules/zones.ts'
import type { CityBuilding, CityState } from '../../state.ts'
import { roadWithin } from '../roads.ts'
import { needsWater } from '../utilities/water.ts'

type Problem = (typeof PROBLEMS)[keyof typeof PROBLEMS]

function airAndStreets({ maps }: CityState, cell: number, zone: number): Problem {
  if ((maps.crime[cell] ?? 0) >= CRIME_LIMIT) return PROBLEMS.crime
  const breathes = zoneClass(zone) !== INDUSTRIAL
  return breathes && (maps.pollution[cell] ?? 0) >= POLLUTION_LIMIT ? PROBLEMS.pollution : PROBLEMS.none
}

/** What keeps an empty zoned tile from growing. Water is left out: it only limits how densely the tile grows. */
export function tileProblem(state: CityState, cell: number): Problem {
  const { W, powered, zone } = state
  if (!roadWithin(state, { x: cell % W, y: Math.floor(cell / W), w: 1, h: 1 })) return PROBLEMS.road
  return powered[cell] ? airAndStreets(state, cell, zone[cell] ?? 0) : PROBLEMS.power
}

/** What keeps a grown building from thriving. */
export function buildingProblem(state: CityState, building: CityBuilding): Problem {
  if (!building.power) return PROBLEMS.power
  if (needsWater(building) && !building.water) return PROBLEMS.water
  if (!roadWithin(state, building)) return PROBLEMS.road
  const outside = airAndStreets(state, cellOf(building), building.z)
  if (outside) return outside
  if (building.trip >= TRIP_FAILS) return PROBLEMS.traffic
  return state.demand[classKey(building.z)] <= DEMAND_FLOOR ? PROBLEMS.demand : PROBLEMS.none
}
