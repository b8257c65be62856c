// Follows trips from a sample of buildings along the roads, tile by tile, until they arrive or give up.
import { grown, NEIGHBORS } from '../../grid.ts'
import type { Generator } from '../../random.ts'
import { CITY_CELLS, CITY_H, CITY_W } from '../../rules/map.ts'
import { ROAD_REACH, TRIP_SAMPLES, TRIP_STEPS } from '../../rules/tuning.ts'
import { COMMERCIAL, RESIDENTIAL, zoneClass } from '../../rules/zones.ts'
import type { CityBuilding, CityState } from '../../state.ts'
import { nearestRoad } from '../roads.ts'
import { whileSame } from '../while-same.ts'

/** Flags for what a road tile leads to. */
const HOMES = 1
const SHOPS = 2
const INDUSTRY = 4
const EDGE = 8

/**
 * Whether a trip that gives up still draws a random number on its last tile. All later random numbers depend on that.
 */
const DRAWS_ON_LAST_TILE = true

const leadsTo = new Uint8Array(CITY_CELLS)
const trips = new Int32Array(CITY_CELLS)
/** For each cell, the number of the last trip that came by. */
const stamps = new Int32Array(CITY_CELLS)
let stamp = 0

const flagOf = (zone: number) => {
  const group = zoneClass(zone)
  return group === RESIDENTIAL ? HOMES : group === COMMERCIAL ? SHOPS : INDUSTRY
}

function markDestinations({ road }: CityState, lived: readonly CityBuilding[]): void {
  leadsTo.fill(0)
  for (const building of lived) {
    const flag = flagOf(building.z)
    const { left, top, right, bottom } = grown(building, ROAD_REACH)
    for (let y = top; y <= bottom; y++)
      for (let cell = y * CITY_W + left; cell <= y * CITY_W + right; cell++)
        if (road[cell]) leadsTo[cell] = (leadsTo[cell] ?? 0) | flag
  }
  for (let at = 0; at < CITY_W; at++)
    for (const cell of [at, (CITY_H - 1) * CITY_W + at, at * CITY_W, at * CITY_W + CITY_W - 1])
      if (road[cell]) leadsTo[cell] = (leadsTo[cell] ?? 0) | EDGE
}

/** Five entries for each cell: how many of its neighbours are roads, then those neighbours. */
const roadsFrom = whileSame((road) => {
  const steps = new Uint16Array(road.length * 5)
  for (let cell = 0; cell < road.length; cell++)
    for (let side = cell * 4; side < cell * 4 + 4; side++) {
      const next = NEIGHBORS[side] ?? -1
      if (next < 0 || !road[next]) continue
      const found = (steps[cell * 5] ?? 0) + 1
      steps[cell * 5] = found
      steps[cell * 5 + found] = next
    }
  return steps
})

const fresh = new Uint16Array(4)

/** Follows one trip; returns whether it arrives. */
function travel(steps: Uint16Array, start: number, wanted: number, weight: number, draw: Generator): boolean {
  stamp++
  let cell = start
  for (let step = 1; step <= TRIP_STEPS; step++) {
    stamps[cell] = stamp
    trips[cell] = (trips[cell] ?? 0) + weight
    if ((leadsTo[cell] ?? 0) & wanted) return true
    const first = cell * 5 + 1
    const all = steps[first - 1] ?? 0
    let freshOnes = 0
    for (let way = first; way < first + all; way++) {
      const next = steps[way] ?? 0
      if (stamps[next] !== stamp) fresh[freshOnes++] = next
    }
    if (!all || (step === TRIP_STEPS && !DRAWS_ON_LAST_TILE)) return false
    const drawn = draw()
    // Usually, only one road leads on. That case avoids the division, which is slow.
    if (freshOnes) cell = fresh[freshOnes === 1 ? 0 : drawn % freshOnes] ?? 0
    else cell = steps[first + (drawn % all)] ?? 0
  }
  return false
}

export function trafficPass(state: CityState, draw: Generator): void {
  const { road, buildings, funding, maps } = state
  const lived = buildings.filter(({ z, state: stands, occ }) => z !== 0 && stands === 'ok' && occ > 0)
  markDestinations(state, lived)
  trips.fill(0)
  const steps = roadsFrom(road)
  const traced = Math.min(lived.length, TRIP_SAMPLES)
  for (let trip = 0; trip < traced; trip++) {
    const building = lived[lived.length <= TRIP_SAMPLES ? trip : draw() % lived.length]
    if (!building) continue
    const wanted = zoneClass(building.z) === RESIDENTIAL ? SHOPS | INDUSTRY | EDGE : HOMES | EDGE
    const start = nearestRoad(state, building)
    const weight = Math.max(1, Math.floor((building.occ * lived.length) / (traced * 8)))
    const arrives = start >= 0 && travel(steps, start, wanted, weight, draw)
    building.trip = arrives ? 0 : Math.min(255, building.trip + 1)
  }
  const repair = Math.max(50, funding.roads)
  const { traffic } = maps
  for (let cell = 0; cell < traffic.length; cell++) {
    const cars = road[cell] ? ((traffic[cell] ?? 0) >> 1) + Math.floor((((trips[cell] ?? 0) >> 2) * 100) / repair) : 0
    traffic[cell] = Math.min(255, cars)
  }
}
