// Power flows from the plants over lines, zones and buildings, nearest first, until it runs short.
import { buildingAt } from '../../buildings.ts'
import { weatherNow } from '../../city.ts'
import { cellOf, cellsAround, NEIGHBORS } from '../../grid.ts'
import { CIVIC_BY_KIND } from '../../rules/civic.ts'
import { CITY_CELLS } from '../../rules/map.ts'
import { POWER_USE } from '../../rules/tuning.ts'
import { classKey } from '../../rules/zones.ts'
import type { CityBuilding, CityState } from '../../state.ts'
import { whileSame } from '../while-same.ts'
import { groupCells } from './groups.ts'
import { serve } from './serve.ts'

/** 1 for cells that conduct power. A road only conducts it where a power line crosses. */
const conducting = new Uint8Array(CITY_CELLS)
const groupsOf = whileSame(groupCells)

function findGroups({ wire, zone, bld }: CityState): Uint16Array {
  for (let cell = 0; cell < conducting.length; cell++) conducting[cell] = wire[cell] || zone[cell] || bld[cell] ? 1 : 0
  return groupsOf(conducting)
}

const powerMade = ({ z, state, kind }: CityBuilding) =>
  z === 0 && state === 'ok' ? (CIVIC_BY_KIND.get(kind)?.power ?? 0) : 0

function plantOutput(state: CityState, plant: CityBuilding): number {
  const output = powerMade(plant)
  if (weatherNow(state) !== 'snow') return output
  return Math.floor((output * (state.ordinances.includes('snow') ? 80 : 60)) / 100)
}

/** Units of power that a building draws. */
function powerUse(state: CityState, building: CityBuilding): number {
  if (building.state !== 'ok') return 0
  const use = building.z
    ? Math.max(1, Math.floor((building.cap * POWER_USE[classKey(building.z)]) / 100))
    : (CIVIC_BY_KIND.get(building.kind)?.use ?? 0)
  return use && state.ordinances.includes('efficiency') ? Math.max(1, Math.floor((use * 85) / 100)) : use
}

/** What the plants of each group make, and what its buildings draw. */
const made = new Int32Array(CITY_CELLS + 1)
const wanted = new Int32Array(CITY_CELLS + 1)

export function powerPass(state: CityState): void {
  const { buildings, powered, stats } = state
  const groups = findGroups(state)
  const groupOf = (building: CityBuilding) => groups[cellOf(building)] ?? 0
  made.fill(0)
  wanted.fill(0)
  const plants = buildings.filter(powerMade)
  for (const plant of plants) made[groupOf(plant)] = (made[groupOf(plant)] ?? 0) + plantOutput(state, plant)
  for (const building of buildings)
    wanted[groupOf(building)] = (wanted[groupOf(building)] ?? 0) + powerUse(state, building)
  for (let cell = 0; cell < powered.length; cell++) powered[cell] = made[groups[cell] ?? 0] ? 1 : 0
  // In a group with enough power for all its buildings, it does not matter which are served first.
  const isShort = (group: number) => made[group] !== 0 && (wanted[group] ?? 0) > (made[group] ?? 0)
  for (const building of buildings) {
    const group = groupOf(building)
    if (!isShort(group)) serve(state, building, 'power', made[group] || building.kind === 'seat' ? 1 : 0)
  }
  stats.power = [0, 0]
  for (const group of new Set(plants.map(groupOf))) {
    const supply = made[group] ?? 0
    const own = plants.filter((plant) => groupOf(plant) === group)
    stats.power[0] += isShort(group) ? ration(state, own, supply) : (wanted[group] ?? 0)
    stats.power[1] += supply
  }
  stats.dark = buildings.filter((one) => one.z && one.state === 'ok' && !one.power).length
}

/**
 * Serves the buildings of a group in the order in which power reaches them from the plants. As soon as a building needs
 * more than is left, neither that building nor any later one gets power, except the town hall.
 */
function ration(state: CityState, plants: readonly CityBuilding[], supply: number): number {
  const reached = plants.flatMap((plant) => cellsAround(plant))
  const seen = new Set(reached)
  const served = new Set(plants)
  let left = supply
  let short = false
  for (const plant of plants) serve(state, plant, 'power', 1)
  for (const cell of reached) {
    const building = buildingAt(state, cell)
    if (!building) state.powered[cell] = short ? 0 : 1
    else if (!served.has(building)) {
      served.add(building)
      const use = powerUse(state, building)
      const isSeat = building.kind === 'seat'
      if (!isSeat && use > left) short = true
      if (!short) left -= use
      serve(state, building, 'power', isSeat || !short ? 1 : 0)
    }
    for (let side = cell * 4; side < cell * 4 + 4; side++) {
      const next = NEIGHBORS[side] ?? -1
      if (next < 0 || !conducting[next] || seen.has(next)) continue
      seen.add(next)
      reached.push(next)
    }
  }
  return supply - left
}

/** 1 on each cell that is joined to a working plant through lines, zones or buildings, however little power is left. */
export function joinedToPower(state: CityState): Uint8Array {
  const groups = findGroups(state)
  const joined = new Set(state.buildings.filter(powerMade).map((plant) => groups[cellOf(plant)]))
  return Uint8Array.from(groups, (group) => (group && joined.has(group) ? 1 : 0))
}

/** Whether any cell of the area is joined to a working plant. */
export function reachesPower(state: CityState, x: number, y: number, w = 1, h = 1): boolean {
  const joined = joinedToPower(state)
  return cellsAround({ x, y, w, h }).some((cell) => joined[cell] === 1)
}
