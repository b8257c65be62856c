// Which buildings a tile may grow, and where they have room.
import { CITY_H, CITY_W, TERRAIN_OPEN } from '../../rules/map.ts'
import { LAND_NEEDED, LARGE_SIZE_LAND } from '../../rules/tuning.ts'
import { ZONE_BUILDINGS, type ZoneBuilding } from '../../rules/zone-buildings.ts'
import { classKey, ZONE_CODES, zoneDensity } from '../../rules/zones.ts'
import type { CityState } from '../../state.ts'

/** The types of buildings that each zone code grows, biggest first. */
const TYPES: readonly (readonly ZoneBuilding[])[] = ZONE_CODES.map((_, zone) =>
  ZONE_BUILDINGS.filter(({ z }) => z === zone).sort((one, other) => other.size - one.size),
)

const candidates: ZoneBuilding[] = []

/**
 * The types of buildings that may grow on a tile, in the order to try them. In a dense zone, lighter buildings come
 * last. The next call overwrites the list.
 */
export function growthCandidates({ maps, watered }: CityState, zone: number, cell: number): readonly ZoneBuilding[] {
  candidates.length = 0
  const land = maps.land[cell] ?? 0
  const key = classKey(zone)
  for (let lighter = 0; lighter < zoneDensity(zone); lighter++) {
    const density = zoneDensity(zone - lighter)
    if (land < LAND_NEEDED[key][density] || (density > 1 && !watered[cell])) continue
    const types = TYPES[zone - lighter] ?? []
    const roomy = land >= LARGE_SIZE_LAND[key][density]
    const smallest = types.at(-1)?.size
    for (const type of types) if (roomy || type.size === smallest) candidates.push(type)
  }
  return candidates
}

/**
 * Whether a square is on the map, free, and zoned as `zone` all over. Cells under the building with the id `own` are
 * fine, too.
 */
export function isFree(state: CityState, x: number, y: number, size: number, zone: number, own = 0): boolean {
  if (x < 0 || y < 0 || x + size > CITY_W || y + size > CITY_H) return false
  const { bld, road, wire, terrain } = state
  for (let row = y; row < y + size; row++)
    for (let cell = row * CITY_W + x; cell < row * CITY_W + x + size; cell++) {
      if (own && bld[cell] === own) continue
      if (state.zone[cell] !== zone || bld[cell] || road[cell] || wire[cell] || terrain[cell] !== TERRAIN_OPEN)
        return false
    }
  return true
}

/** Finds a free square that has (x, y) in one of its corners. Returns its top left cell, or -1 if there is none. */
export function fitSite(state: CityState, x: number, y: number, zone: number, size: number): number {
  for (const top of [y, y - size + 1])
    for (const left of [x, x - size + 1]) if (isFree(state, left, top, size, zone)) return top * CITY_W + left
  return -1
}
