// What land is worth: more near the town hall, water, trees and services, less in smoke, crime and traffic.
import { type Footprint, grown } from '../../grid.ts'
import { CIVIC_BY_KIND } from '../../rules/civic.ts'
import { CITY_CELLS, CITY_W, SEAT_RECT, TERRAIN_TREES, TERRAIN_WATER } from '../../rules/map.ts'
import { LAND_WEIGHTS } from '../../rules/tuning.ts'
import type { CityState } from '../../state.ts'
import { whileSame } from '../while-same.ts'
import { byteTable, sumAround, terrainCountNear } from './around.ts'

const lift = new Int32Array(CITY_CELLS)
const raw = new Int32Array(CITY_CELLS)
const around = new Int32Array(CITY_CELLS)

const { parks, care, police, fire, jamFrom } = LAND_WEIGHTS
const fromParks = byteTable((value) => Math.floor((value * parks) / 255))
const fromPolice = byteTable((value) => Math.floor((value * police) / 255))
const fromFiremen = byteTable((value) => Math.floor((value * fire) / 255))
const lostToCrime = byteTable((value) => Math.floor(value / 3))
const lostToJams = byteTable((value) => Math.floor(Math.max(0, value - jamFrom) / 3))

/** The larger of the distances across and down between a cell and a footprint, 0 inside it. */
const distance = (column: number, row: number, { x, y, w, h }: Footprint) =>
  Math.max(x - column, column - (x + w - 1), y - row, row - (y + h - 1), 0)

/**
 * `worth` is what a cell gains from the town hall, water and trees nearby. `weights` is what to divide by when the cell
 * is averaged with its neighbours; 0 for water.
 */
const groundOf = whileSame((terrain) => {
  const { seat, seatFall, water, waterMax, trees, treesMax } = LAND_WEIGHTS
  const waterNear = new Uint8Array(CITY_CELLS)
  const treesNear = new Uint8Array(CITY_CELLS)
  terrainCountNear({ terrain }, TERRAIN_WATER, 3, waterNear)
  terrainCountNear({ terrain }, TERRAIN_TREES, 2, treesNear)
  const worth = waterNear.map((waters, cell) => {
    const away = distance(cell % CITY_W, Math.floor(cell / CITY_W), SEAT_RECT)
    const woods = Math.min(treesMax, trees * (treesNear[cell] ?? 0))
    return Math.max(0, seat - seatFall * away) + Math.min(waterMax, water * waters) + woods
  })
  const dry = terrain.map((code) => (code === TERRAIN_WATER ? 0 : 1))
  // A cell counts four times, each neighbour on dry land once; water has no value.
  const weights = new Int32Array(CITY_CELLS)
  sumAround(dry, weights)
  return { worth, weights: weights.map((sum, cell) => (dry[cell] ? sum + 3 : 0)) }
})

/**
 * Fills `lift` with what some public buildings add to the value of the land around them. Returns what others add to all
 * land.
 */
function liftAround({ buildings }: CityState): number {
  lift.fill(0)
  let everywhere = 0
  for (const building of buildings) {
    const lifts = building.z === 0 && building.state === 'ok' ? CIVIC_BY_KIND.get(building.kind)?.lift : undefined
    if (!lifts) continue
    const { amount, radius } = lifts
    if (!radius) everywhere += amount
    const { left, top, right, bottom } = grown(building, radius)
    for (let y = top; y <= bottom && radius; y++)
      for (let x = left; x <= right; x++) {
        const near = Math.max(0, radius - distance(x, y, building))
        lift[y * CITY_W + x] = (lift[y * CITY_W + x] ?? 0) + Math.floor((amount * near) / radius)
      }
  }
  return everywhere
}

export function landValuePass(state: CityState): void {
  const { maps, stats, funding, era } = state
  const { worth, weights } = groundOf(state.terrain)
  const [made] = stats.garbage
  const { junkMax, junkPer } = LAND_WEIGHTS
  const junk = Math.min(junkMax, Math.floor((stats.backlog * junkPer) / Math.max(150, made)))
  const neglect = funding.roads < 100 ? (100 - funding.roads) >> 2 : 0
  const base = LAND_WEIGHTS.base + era * LAND_WEIGHTS.perEra + liftAround(state) - junk - neglect
  addServices(maps, base, worth, weights)
  sumAround(raw, around)
  const { land } = maps
  for (let cell = 0; cell < land.length; cell++) {
    const weight = weights[cell] ?? 0
    const value = weight && ((around[cell] ?? 0) + 3 * (raw[cell] ?? 0)) / weight
    land[cell] = Math.max(0, Math.min(255, value))
  }
}

/** Fills `raw` with the value of each dry cell by itself, before it is averaged with its neighbours. */
function addServices(maps: CityState['maps'], base: number, worth: Uint8Array, weights: Int32Array): void {
  const { parks, health, education, police, fire, pollution, crime, traffic } = maps
  for (let cell = 0; cell < worth.length; cell++) {
    if (!weights[cell]) {
      raw[cell] = 0
      continue
    }
    const cared = (health[cell] ?? 0) + (education[cell] ?? 0)
    let value = base + (worth[cell] ?? 0) + (lift[cell] ?? 0) + (fromParks[parks[cell] ?? 0] ?? 0)
    value += Math.floor((cared * care) / 255)
    value += (fromPolice[police[cell] ?? 0] ?? 0) + (fromFiremen[fire[cell] ?? 0] ?? 0)
    value -=
      ((pollution[cell] ?? 0) >> 1) + (lostToCrime[crime[cell] ?? 0] ?? 0) + (lostToJams[traffic[cell] ?? 0] ?? 0)
    raw[cell] = value
  }
}
