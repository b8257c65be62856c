// Smoke drifts, and most of it is still there the next month. It is worked out for squares of 2 by 2 tiles.
import { clampByte } from '../../grid.ts'
import { CIVIC_BY_KIND } from '../../rules/civic.ts'
import { CITY_CELLS, CITY_W } from '../../rules/map.ts'
import { INDUSTRY_SMOKE, INDUSTRY_SMOKE_ERA, LANDFILL_SMOKE, POLLUTION_KEEP } from '../../rules/tuning.ts'
import { INDUSTRIAL, ZONE_LANDFILL, zoneClass, zoneDensity } from '../../rules/zones.ts'
import type { CityBuilding, CityState } from '../../state.ts'

const SIDE = CITY_W / 2
const smoke = new Int32Array(SIDE * SIDE)
const blurred = new Int32Array(SIDE * SIDE)

const coarse = (x: number, y: number) => (y >> 1) * SIDE + (x >> 1)

/** How much smoke each tile of a building gives off. */
function smokeOfTile({ ordinances }: CityState, building: CityBuilding): number {
  const { state, z, occ, era, kind, power, w, h } = building
  if (state !== 'ok') return 0
  if (z) {
    if (zoneClass(z) !== INDUSTRIAL || occ <= 0) return 0
    const made = Math.floor((INDUSTRY_SMOKE[zoneDensity(z)] * INDUSTRY_SMOKE_ERA[era]) / 100)
    return ordinances.includes('cleanair') ? Math.floor((made * 70) / 100) : made
  }
  const entry = CIVIC_BY_KIND.get(kind)
  return entry?.smoke && (!entry.burns || power) ? Math.floor(entry.smoke / (w * h)) : 0
}

/**
 * Blurs in one direction: mixes each cell with the ones before and after it, which are `step` places away in the array.
 * At the edge, the cell itself counts in place of the missing one.
 */
function blur(from: Int32Array, to: Int32Array, step: number, across: number): void {
  for (let line = 0; line < SIDE; line++)
    for (let at = 0; at < SIDE; at++) {
      const cell = line * across + at * step
      const here = from[cell] ?? 0
      const before = at > 0 ? (from[cell - step] ?? 0) : here
      const after = at < SIDE - 1 ? (from[cell + step] ?? 0) : here
      to[cell] = (before + 2 * here + after) >> 2
    }
}

export function pollutionPass(state: CityState): void {
  const { maps, buildings, zone, fill, road } = state
  const { pollution, traffic } = maps
  smoke.fill(0)
  for (const building of buildings) {
    const made = smokeOfTile(state, building)
    if (!made) continue
    const { x, y, w, h } = building
    for (let row = y; row < y + h; row++)
      for (let column = x; column < x + w; column++)
        smoke[coarse(column, row)] = (smoke[coarse(column, row)] ?? 0) + made
  }
  for (let cell = 0; cell < CITY_CELLS; cell++) {
    let made = zone[cell] === ZONE_LANDFILL && fill[cell] ? LANDFILL_SMOKE : 0
    const cars = traffic[cell] ?? 0
    if (cars > 64 && road[cell]) made += (cars - 64) >> 3
    if (!made) continue
    const to = coarse(cell % CITY_W, Math.floor(cell / CITY_W))
    smoke[to] = (smoke[to] ?? 0) + made
  }
  for (let cell = 0; cell < SIDE * SIDE; cell++) {
    const corner = Math.floor(cell / SIDE) * 2 * CITY_W + (cell % SIDE) * 2
    smoke[cell] = (smoke[cell] ?? 0) + ((POLLUTION_KEEP * (pollution[corner] ?? 0)) >> 3)
  }
  for (let times = 0; times < 2; times++) {
    blur(smoke, blurred, 1, SIDE)
    blur(blurred, smoke, SIDE, 1)
  }
  for (let cell = 0; cell < CITY_CELLS; cell++)
    pollution[cell] = clampByte(smoke[coarse(cell % CITY_W, Math.floor(cell / CITY_W))] ?? 0)
}
