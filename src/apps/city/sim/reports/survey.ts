// Counts the city's tiles and buildings once, for all advisors.
import { roadWithin } from '../passes/roads.ts'
import { CITY_CELLS, CITY_W } from '../rules/map.ts'
import { TRIP_FAILS } from '../rules/tuning.ts'
import { classKey, ZONE_LANDFILL, zoneDensity } from '../rules/zones.ts'
import type { CityState } from '../state.ts'
import { darkGround } from './dark-ground.ts'

export interface Survey {
  /** Tiles zoned for homes, shops or industry. */
  zoned: number
  /**
   * Zoned tiles without a building: by class (`empty`), only medium and dense ones (`emptyDense`), and of these the
   * ones without water (`dryDense`).
   */
  empty: Record<'r' | 'c' | 'i', number>
  emptyDense: number
  dryDense: number
  /** Zoned tiles without a building that are too far from any road. */
  unreached: number
  /** Zoned tiles without a building that have a road nearby, but are not joined to a power plant. */
  unlit: number
  /** Grown buildings, without those in rubble. */
  standing: number
  /** Grown buildings whose people can't get anywhere. */
  stuck: number
}

export function surveyCity(state: CityState): Survey {
  const { zone, bld, watered, buildings } = state
  const empty = { r: 0, c: 0, i: 0 }
  let zoned = 0
  let emptyDense = 0
  let dryDense = 0
  let unreached = 0
  let unlit = 0
  const dark = darkGround(state)
  for (let cell = 0; cell < CITY_CELLS; cell++) {
    const code = zone[cell] ?? 0
    if (code === 0 || code === ZONE_LANDFILL) continue
    zoned++
    if (bld[cell]) continue
    empty[classKey(code)]++
    if (zoneDensity(code) >= 2) {
      emptyDense++
      if (!watered[cell]) dryDense++
    }
    if (!roadWithin(state, { x: cell % CITY_W, y: Math.floor(cell / CITY_W), w: 1, h: 1 })) unreached++
    else if (dark[cell]) unlit++
  }
  const grown = buildings.filter(({ z, state: stands }) => z !== 0 && stands !== 'rubble')
  const stuck = grown.filter(({ state: stands, trip }) => stands === 'ok' && trip >= TRIP_FAILS).length
  return { zoned, empty, emptyDense, dryDense, unreached, unlit, standing: grown.length, stuck }
}
