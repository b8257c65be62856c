// Reports on one tile and what stands on it, for the query tool.
import { buildingAt, buildingName } from '../buildings.ts'
import { tileProblem } from '../passes/growth/problems.ts'
import { roadWithin } from '../passes/roads.ts'
import { reachesPower } from '../passes/utilities/power.ts'
import { needsWater, sourceOutput, touchesRoad } from '../passes/utilities/water.ts'
import { CITY_ERAS, type Era } from '../rules/calendar.ts'
import { CIVIC_BY_KIND } from '../rules/civic.ts'
import { CITY_H, CITY_W, GROUND_NAMES, MAP_LAYERS, type MapLayer } from '../rules/map.ts'
import { PROBLEM_TEXTS, PROBLEMS } from '../rules/problems.ts'
import { LAND_NEEDED } from '../rules/tuning.ts'
import { classKey, RESIDENTIAL, ZONE_LANDFILL, ZONE_NAMES, zoneClass, zoneDensity } from '../rules/zones.ts'
import type { CityBuilding, CityState } from '../state.ts'

const COPIED = ['id', 'kind', 'state', 'occ', 'cap', 'art', 'born', 'done', 'x', 'y', 'w', 'h'] as const

export interface BuildingReport extends Pick<CityBuilding, (typeof COPIED)[number]> {
  name: string
  era: Era
  eraName: string
  what: 'residents' | 'jobs' | null
  power: boolean
  water: boolean
  needsWater: boolean
  /** Whether the building is joined to a power plant, however little power is left. Always true for the town hall. */
  joined: boolean
  /**
   * For pumps and water towers: how much water they give if powered, and whether they touch a road, which has to carry
   * it.
   */
  source: { makes: number; road: boolean } | null
}

export interface TileReport extends Record<MapLayer, number> {
  x: number
  y: number
  ground: string
  zone: number
  zoneName: string
  road: boolean
  wire: boolean
  powered: boolean
  watered: boolean
  joined: boolean
  building: BuildingReport | null
  fill: number
  /** What holds the tile or its building back. */
  holding: string | null
}

const textOf = (problem: number): string | null => PROBLEM_TEXTS[problem] || null

/** What keeps a tile from growing as densely as it is zoned, or null if nothing does. */
function densityBlock({ watered, maps }: CityState, cell: number, zone: number): string | null {
  const density = zoneDensity(zone)
  if (density < 2) return null
  if (!watered[cell]) return textOf(PROBLEMS.water)
  return (maps.land[cell] ?? 0) < LAND_NEEDED[classKey(zone)][density] ? textOf(PROBLEMS.land) : null
}

/** What holds back an empty zoned tile, or null if nothing does. */
function whyTileWaits(state: CityState, cell: number): string | null {
  const zone = state.zone[cell] ?? 0
  const problem = textOf(tileProblem(state, cell))
  if (problem) return problem
  return state.demand[classKey(zone)] <= 0 ? textOf(PROBLEMS.demand) : densityBlock(state, cell, zone)
}

function holdsBuilding(state: CityState, building: CityBuilding, cell: number): string | null {
  const { z, state: stands, lack, occ, cap } = building
  if (!z || stands === 'up') return null
  const lacking = textOf(lack)
  if (lacking || stands !== 'ok') return lacking
  const isHome = zoneClass(z) === RESIDENTIAL
  if (occ < cap && (isHome ? state.homes : state.labor) < 100) return isHome ? 'no demand' : 'not enough workers'
  const zone = state.zone[cell] ?? 0
  const denser = zoneClass(zone) === zoneClass(z) && zoneDensity(zone) > zoneDensity(z)
  return denser ? densityBlock(state, cell, zone) : null
}

function holdsTile(state: CityState, x: number, y: number, cell: number): string | null {
  const zone = state.zone[cell] ?? 0
  if (zone === 0) return null
  if (zone !== ZONE_LANDFILL) return whyTileWaits(state, cell)
  if (state.fill[cell] === 255) return 'this landfill is full'
  return roadWithin(state, { x, y, w: 1, h: 1 }) ? null : textOf(PROBLEMS.road)
}

function reportBuilding(state: CityState, building: CityBuilding): BuildingReport {
  const { kind, x, y, w, h, z, power, water } = building
  const era = kind === 'seat' ? state.era : building.era
  const copied = Object.fromEntries(COPIED.map((field) => [field, building[field]])) as Pick<
    CityBuilding,
    (typeof COPIED)[number]
  >
  const givesWater = z === 0 && CIVIC_BY_KIND.get(kind)?.water
  return {
    ...copied,
    name: buildingName(building, state.era),
    era,
    eraName: CITY_ERAS[era].name,
    what: z === 0 ? null : zoneClass(z) === RESIDENTIAL ? 'residents' : 'jobs',
    power: power === 1,
    water: water === 1,
    needsWater: needsWater(building),
    joined: power === 1 || reachesPower(state, x, y, w, h),
    source: givesWater ? { makes: sourceOutput(state, building), road: touchesRoad(state, building) } : null,
  }
}

/** Returns null for a tile that is off the map. */
export function queryTile(state: CityState, x: number, y: number): TileReport | null {
  if (!Number.isInteger(x) || !Number.isInteger(y) || x < 0 || y < 0 || x >= CITY_W || y >= CITY_H) return null
  const cell = y * CITY_W + x
  const isSet = (cells: Uint8Array) => cells[cell] === 1
  const building = buildingAt(state, cell)
  const zone = state.zone[cell] ?? 0
  const layers = Object.fromEntries(MAP_LAYERS.map((layer) => [layer, state.maps[layer][cell] ?? 0]))
  return {
    ...(layers as Record<MapLayer, number>),
    x,
    y,
    ground: GROUND_NAMES[state.terrain[cell] ?? 0] ?? 'open',
    zone,
    zoneName: ZONE_NAMES[zone] ?? '',
    road: isSet(state.road),
    wire: isSet(state.wire),
    powered: isSet(state.powered),
    watered: isSet(state.watered),
    joined: isSet(state.wire) && (isSet(state.powered) || reachesPower(state, x, y)),
    building: building ? reportBuilding(state, building) : null,
    fill: state.fill[cell] ?? 0,
    holding: building ? holdsBuilding(state, building, cell) : holdsTile(state, x, y, cell),
  }
}
