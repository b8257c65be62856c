// Pumps and towers fill the roads that they touch with water. Buildings near these roads are supplied until the water
// runs short.
import { buildingAt } from '../../buildings.ts'
import { weatherNow } from '../../city.ts'
import { anyIn, cellsAround, grown, NEIGHBORS } from '../../grid.ts'
import { CIVIC_BY_KIND } from '../../rules/civic.ts'
import { CITY_CELLS, CITY_H, CITY_W, TERRAIN_WATER } from '../../rules/map.ts'
import { WATER_REACH, WATER_USE } from '../../rules/tuning.ts'
import { classKey, zoneDensity } from '../../rules/zones.ts'
import type { CityBuilding, CityState } from '../../state.ts'
import { whileSame } from '../while-same.ts'
import { groupCells } from './groups.ts'
import { serve } from './serve.ts'

/** Units of water that a pump or tower gives. A pump beside open water gives twice as many. */
export function sourceOutput({ terrain }: CityState, building: CityBuilding): number {
  const output = (building.z === 0 && CIVIC_BY_KIND.get(building.kind)?.water) || 0
  const onShore = building.kind === 'pump' && cellsAround(building, 1).some((cell) => terrain[cell] === TERRAIN_WATER)
  return onShore ? output * 2 : output
}

/** The road cells along a building's four sides, row by row. Cells that only touch a corner don't count. */
function touchingRoads({ road }: CityState, { x, y, w, h }: CityBuilding): number[] {
  const cells: number[] = []
  for (let row = y - 1; row <= y + h; row++)
    for (let column = x - 1; column <= x + w; column++) {
      if (row < 0 || row >= CITY_H || column < 0 || column >= CITY_W) continue
      const besides = (row < y || row === y + h ? 1 : 0) + (column < x || column === x + w ? 1 : 0)
      if (besides === 1 && road[row * CITY_W + column]) cells.push(row * CITY_W + column)
    }
  return cells
}

export const touchesRoad = (state: CityState, building: CityBuilding): boolean =>
  touchingRoads(state, building).length > 0

/** Whether a building needs water from the pumps. Only medium and dense zones do: wells serve the light ones. */
export const needsWater = ({ z }: CityBuilding): boolean => zoneDensity(z) >= 2

/** Units of water that a building uses. */
export function waterUse(state: CityState, building: CityBuilding): number {
  if (building.state !== 'ok' || !needsWater(building)) return 0
  let use = Math.max(1, Math.floor((building.cap * WATER_USE[classKey(building.z)]) / 100))
  if (state.ordinances.includes('conserve')) use = Math.max(1, Math.floor((use * 80) / 100))
  return weatherNow(state) === 'heat' ? Math.floor((use * 140) / 100) : use
}

interface Source {
  building: CityBuilding
  roads: readonly number[]
}

const groupsOf = whileSame(groupCells)

interface Pipes {
  /** For each group of joined roads, the number of its water network, counted from 1; 0 for none. */
  networks: Uint16Array
  /** How much water each network can give. */
  supplies: number[]
}

/**
 * A source joins the network of the first road beside it that has one. If none has one, the roads beside it form a new
 * network.
 */
function layPipes(state: CityState, sources: readonly Source[], groups: Uint16Array): Pipes {
  const networks = new Uint16Array(CITY_CELLS + 1)
  const supplies = [0]
  for (const { building, roads } of sources) {
    const touched = roads.map((cell) => groups[cell] ?? 0)
    const known = networks[touched.find((group) => networks[group]) ?? 0] ?? 0
    const network = known || supplies.push(0) - 1
    if (!known) for (const group of touched) networks[group] = network
    supplies[network] = (supplies[network] ?? 0) + sourceOutput(state, building)
  }
  return { networks, supplies }
}

/** The cells within reach of a road that carries water. */
const reachOf = whileSame((wet) => {
  const reached = new Uint8Array(CITY_CELLS)
  for (let cell = 0; cell < CITY_CELLS; cell++) {
    if (!wet[cell]) continue
    const road = { x: cell % CITY_W, y: Math.floor(cell / CITY_W), w: 1, h: 1 }
    for (const near of cellsAround(road, WATER_REACH)) reached[near] = 1
  }
  return reached
})

const wet = new Uint8Array(CITY_CELLS)

export function waterPass(state: CityState): void {
  const { buildings, road, stats } = state
  const groups = groupsOf(road)
  const sources = buildings
    .filter((one) => one.state === 'ok' && one.power && one.z === 0 && CIVIC_BY_KIND.get(one.kind)?.water)
    .map((building) => ({ building, roads: touchingRoads(state, building) }))
    .filter(({ roads }) => roads.length)
  const { networks, supplies } = layPipes(state, sources, groups)
  const networkOf = (cell = -1) => networks[groups[cell] ?? 0] ?? 0
  for (let cell = 0; cell < wet.length; cell++) wet[cell] = networks[groups[cell] ?? 0] ? 1 : 0
  // A source whose first road is in a network also fills the other roads it touches, but nothing beyond them.
  const started = sources.filter(({ roads }) => networkOf(roads[0]))
  for (const { roads } of started) for (const cell of roads) wet[cell] = 1

  let wanted = 0
  for (const building of buildings) wanted += waterUse(state, building)
  const used = supplies.slice(1).every((supply) => wanted <= supply)
    ? waterAll(state)
    : ration(state, started, networkOf, supplies)
  stats.dry = buildings.filter((one) => one.state === 'ok' && needsWater(one) && !one.water).length
  stats.water = [used, supplies.reduce((sum, supply) => sum + supply, 0)]
}

/**
 * Supplies everything near a road that carries water. Only call this if every network has enough for the whole city.
 * Returns the units used.
 */
function waterAll(state: CityState): number {
  const reached = reachOf(wet)
  state.watered.set(reached)
  let used = 0
  for (const building of state.buildings) {
    const water = anyIn(reached, grown(building, 0)) ? 1 : 0
    serve(state, building, 'water', water)
    if (water) used += waterUse(state, building)
  }
  return used
}

/**
 * Each network in turn supplies what is near its roads, from its sources outwards, until a building needs more water
 * than is left.
 */
function ration(
  state: CityState,
  sources: readonly Source[],
  networkOf: (cell?: number) => number,
  supplies: readonly number[],
): number {
  const watered = new Map<CityBuilding, 0 | 1>()
  state.watered.fill(0)
  let used = 0
  for (let network = 1; network < supplies.length; network++) {
    const own = sources.filter(({ roads }) => networkOf(roads[0]) === network)
    for (const { building } of own) watered.set(building, 1)
    const roads = new Set(own.flatMap((source) => source.roads))
    let left = supplies[network] ?? 0
    // The loop adds roads to this set while it runs.
    walk: for (const road of roads) {
      for (const cell of cellsAround({ x: road % CITY_W, y: Math.floor(road / CITY_W), w: 1, h: 1 }, WATER_REACH)) {
        const building = buildingAt(state, cell)
        if (!building) state.watered[cell] = 1
        if (!building || watered.has(building)) continue
        const use = waterUse(state, building)
        watered.set(building, use <= left ? 1 : 0)
        if (use > left) break walk
        left -= use
        used += use
      }
      for (let side = road * 4; side < road * 4 + 4; side++) {
        const next = NEIGHBORS[side] ?? -1
        if (next >= 0 && networkOf(next) === network) roads.add(next)
      }
    }
  }
  for (const building of state.buildings) serve(state, building, 'water', watered.get(building) ?? 0)
  return used
}
