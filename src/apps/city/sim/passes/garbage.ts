// Garbage is burned first, then buried. The rest lies in the streets.
import { markDirty } from '../buildings.ts'
import { CIVIC_BY_KIND } from '../rules/civic.ts'
import { CITY_CELLS, CITY_W } from '../rules/map.ts'
import { GARBAGE_RATES, LANDFILL_PER_MONTH, LANDFILL_UNIT, RECYCLING_CUT } from '../rules/tuning.ts'
import { classKey, ZONE_LANDFILL } from '../rules/zones.ts'
import type { CityState } from '../state.ts'
import { roadWithin } from './roads.ts'

/**
 * Adds the month's new garbage to the backlog and works the sum down in two steps. Powered civic
 * buildings burn their share first, then landfill cells with a road nearby fill up in map order
 * until nothing is left. What remains becomes the next backlog, so each run depends on the one
 * before.
 */
const FULL = 255

function garbageMade({ buildings, ordinances }: CityState): number {
  let hundredths = 0
  for (const { z, state, occ } of buildings) if (z && state === 'ok') hundredths += occ * GARBAGE_RATES[classKey(z)]
  let made = Math.floor(hundredths / 100)
  // One working plant is enough, more add nothing. The ordinance below then cuts what the plant
  // has left, so the two cuts multiply.
  if (buildings.some(({ kind, state, power }) => kind === 'recycling' && state === 'ok' && power))
    made = Math.floor((made * (100 - RECYCLING_CUT)) / 100)
  return ordinances.includes('recycle') ? Math.floor((made * 80) / 100) : made
}

export function garbagePass(state: CityState): void {
  const { buildings, zone, fill, stats } = state
  const made = garbageMade(state)
  const all = made + stats.backlog
  let left = all
  for (const { kind, z, state: stands, power } of buildings)
    if (!z && stands === 'ok' && power) left -= Math.min(left, CIVIC_BY_KIND.get(kind)?.burns ?? 0)
  for (let cell = 0; cell < CITY_CELLS && left > 0; cell++) {
    const held = fill[cell] ?? 0
    if (zone[cell] !== ZONE_LANDFILL || held === FULL) continue
    const x = cell % CITY_W
    const y = Math.floor(cell / CITY_W)
    if (!roadWithin(state, { x, y, w: 1, h: 1 })) continue
    const units = Math.min(LANDFILL_PER_MONTH, FULL - held, Math.ceil(left / LANDFILL_UNIT))
    fill[cell] = held + units
    // The last unit may be only partly used.
    left = Math.max(0, left - units * LANDFILL_UNIT)
    // The tile is marked only when its fill passes a multiple of 64: 60 to 70 counts, 70 to 80
    // does not.
    if (held >> 6 !== (held + units) >> 6) markDirty(state, x, y)
  }
  stats.garbage = [made, all - left]
  // A sixteenth of the rest disappears: 100 becomes 94. Below 16 the shift gives 0, so a small
  // backlog stays whole.
  stats.backlog = left - (left >> 4)
}
