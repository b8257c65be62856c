// Grown towns of any era on any land, to look at and to measure: planned, then run by the rules for a week.
import { placeBuilding } from '../sim/buildings.ts'
import { cellsAround } from '../sim/grid.ts'
import { generatePlot } from '../sim/ground/plot.ts'
import { newCityState } from '../sim/new-city.ts'
import type { Era } from '../sim/rules/calendar.ts'
import { CITY_CELLS, TERRAIN_OPEN, TERRAIN_ROCK, TERRAIN_TREES, TERRAIN_WATER } from '../sim/rules/map.ts'
import { ZONE_BUILDINGS } from '../sim/rules/zone-buildings.ts'
import type { CityState } from '../sim/state.ts'
import { tickCity } from '../sim/tick.ts'
import { planTown } from './town-plan.testing.ts'

/** What a district's record says about each kind of land. */
const DISTRICTS = {
  plain: { terrain: 'Plain', biome: 'Grassland' },
  forest: { terrain: 'Forest', biome: 'Woodland' },
  cold: { terrain: 'Tundra', biome: 'Snowfield' },
  sunk: { terrain: 'Seabed', biome: 'Reef' },
  dry: { terrain: 'Badland', biome: 'Steppe' },
  wet: { terrain: 'Marsh', biome: 'Wetland' },
  desert: { terrain: 'Desert', biome: 'Dunes' },
} as const
export type TownLand = keyof typeof DISTRICTS

export function grownTown(era: Era, land: TownLand = 'plain', seed = [7, 21, 9, 10][era] ?? 1) {
  const district = { hash: '00000000000000000a1b2c3d', ...DISTRICTS[land] }
  const plot = generatePlot('700000.12', district)
  const city = newCityState(plot, { parcel: plot.parcel, hash: district.hash, tier: 0 })
  const town = planTown(era, seed)
  Object.assign(city, { era, tick: 0, funds: 48_200, name: 'Juniper Crossing', road: town.road, wire: town.wire })
  for (let cell = 0; cell < CITY_CELLS; cell++)
    city.terrain[cell] = town.water[cell]
      ? TERRAIN_WATER
      : town.trees[cell]
        ? TERRAIN_TREES
        : town.rock[cell]
          ? TERRAIN_ROCK
          : TERRAIN_OPEN
  for (const { name, x, y, w, h } of town.buildings) if (!name.startsWith('seat')) stand(city, name, x, y, w, h)
  // The first week runs the monthly passes, which fill the maps: traffic, power, land value.
  tickCity(city)
  // Give the town power, because it has no power station, and the traffic that it would have after some years.
  for (const building of city.buildings) building.power = 1
  for (let cell = 0; cell < CITY_CELLS; cell++) if (city.road[cell]) city.maps.traffic[cell] = 40
  city.version++
  return { city, plot }
}

function stand(city: CityState, art: string, x: number, y: number, w: number, h: number): void {
  const [, kind = '', built = ''] = art.split('-')
  const era = Number(built[1]) as Era
  const type = ZONE_BUILDINGS.find((one) => one.zone === kind && one.size === w)
  const z = type?.z ?? 0
  const cap = type?.cap[era] ?? 0
  const building = placeBuilding(city, {
    kind,
    x,
    y,
    w,
    h,
    era,
    art,
    born: 0,
    done: 0,
    state: 'ok',
    occ: cap,
    cap,
    z,
    v: Number(art.at(-1)) || 0,
    power: 1,
    water: 1,
    woe: 0,
    lack: 0,
    trip: 0,
    since: 0,
  })
  if (z) for (const cell of cellsAround(building)) city.zone[cell] = z
}
