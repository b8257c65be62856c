// Cities for trying out the rules.
import { placeBuilding } from './buildings.ts'
import { cellsAround } from './grid.ts'
import { generatePlot } from './ground/plot.ts'
import { newCityState } from './new-city.ts'
import { civicArtKey } from './rules/art-keys.ts'
import { CIVIC_BY_KIND } from './rules/civic.ts'
import { TERRAIN_OPEN } from './rules/map.ts'
import { ZONE_BUILDINGS } from './rules/zone-buildings.ts'
import type { CityBuilding, CityState } from './state.ts'

const district = { hash: '00000000000000000a1b2c3d', terrain: 'Plain', biome: 'Grassland' }
export const samplePlot = generatePlot('700000.12', district)
export const sampleOrigin = { parcel: '700000.12', hash: district.hash, tier: 0 }
export const newSampleCity = (): CityState => newCityState(samplePlot, sampleOrigin)

/** A rich city on open land, with the changes that a case needs. */
export function openCity(changes: Partial<CityState> = {}): CityState {
  const city = newSampleCity()
  city.terrain.fill(TERRAIN_OPEN)
  return Object.assign(city, { funds: 1_000_000 }, changes)
}

/**
 * Puts a finished building at (x, y), whatever the rules say. For a zone's code such as "R3", builds the biggest
 * building of that zone.
 */
export function stand(
  city: CityState,
  kind: string,
  x: number,
  y: number,
  changes: Partial<CityBuilding> = {},
): CityBuilding {
  const type = ZONE_BUILDINGS.findLast(({ zone }) => zone === kind)
  const [w, h] = CIVIC_BY_KIND.get(kind)?.size ?? [type?.size ?? 1, type?.size ?? 1]
  const { era, tick } = city
  const cap = type?.cap[era] ?? 0
  const building = placeBuilding(city, {
    kind,
    x,
    y,
    w,
    h,
    era,
    born: tick,
    done: tick,
    state: 'ok',
    occ: cap,
    cap,
    art: civicArtKey(kind, era),
    z: type?.z ?? 0,
    v: 0,
    power: 1,
    water: 1,
    woe: 0,
    lack: 0,
    trip: 0,
    since: tick,
    ...changes,
  })
  if (type) for (const cell of cellsAround(building)) city.zone[cell] = type.z
  return building
}
