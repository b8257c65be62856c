// Places, finds and removes buildings. Use these functions, so that the city's map and its list of buildings always
// agree.
import { clampEra } from './rules/calendar.ts'
import { CIVIC_BY_KIND, SEAT_NAMES } from './rules/civic.ts'
import { CITY_W, DIRTY_CHUNK } from './rules/map.ts'
import { ZONE_BUILDINGS } from './rules/zone-buildings.ts'
import { ZONE_NAMES } from './rules/zones.ts'
import type { BuildingState, CityBuilding, CityState } from './state.ts'

const CHUNKS_ACROSS = CITY_W / DIRTY_CHUNK

const chunkOf = (at: number) => Math.floor(Math.max(0, Math.min(CITY_W - 1, at)) / DIRTY_CHUNK)

/** Marks cells to be drawn again. Call this after every change to how they look. */
export function markDirty(state: CityState, x: number, y: number, w = 1, h = 1): void {
  state.version++
  const right = chunkOf(x + w - 1)
  const bottom = chunkOf(y + h - 1)
  for (let row = chunkOf(y); row <= bottom; row++)
    for (let column = chunkOf(x); column <= right; column++) state.dirty[row * CHUNKS_ACROSS + column] = 1
}

export function findBuilding({ buildings }: CityState, id: number): CityBuilding | undefined {
  let low = 0
  let high = buildings.length - 1
  while (low <= high) {
    const middle = (low + high) >> 1
    const found = buildings[middle]
    if (!found || found.id === id) return found
    if (found.id < id) low = middle + 1
    else high = middle - 1
  }
  return undefined
}

/** The building on a cell. */
export const buildingAt = (state: CityState, cell: number): CityBuilding | undefined =>
  findBuilding(state, state.bld[cell] ?? 0)

/** Places a building without checking the ground: the caller has done that. */
export function placeBuilding(state: CityState, fields: Omit<CityBuilding, 'id'>): CityBuilding {
  const building = { id: 0, ...fields }
  building.id = state.nextId++
  state.buildings.push(building)
  cover(state, building, 0, building.id)
  return building
}

export function removeBuilding(state: CityState, building: CityBuilding): void {
  const at = state.buildings.indexOf(building)
  if (at < 0) return
  state.buildings.splice(at, 1)
  cover(state, building, building.id, 0)
}

function cover(state: CityState, { x, y, w, h }: CityBuilding, from: number, to: number): void {
  for (let row = y; row < y + h; row++)
    for (let cell = row * CITY_W + x; cell < row * CITY_W + x + w; cell++)
      if (from === 0 || state.bld[cell] === from) state.bld[cell] = to
  markDirty(state, x, y, w, h)
}

export function setBuildingState(state: CityState, building: CityBuilding, next: BuildingState): void {
  if (building.state === next) return
  building.state = next
  building.since = state.tick
  markDirty(state, building.x, building.y, building.w, building.h)
}

/** What a building is called on the screen. Pass the city's `era`: the town hall's name changes with it. */
export function buildingName(building: CityBuilding, era?: unknown): string {
  const { kind, z, w, v } = building
  if (kind === 'seat') return SEAT_NAMES[clampEra(era ?? building.era)]
  if (z === 0) return CIVIC_BY_KIND.get(kind)?.name(building.era) ?? kind
  const grown = ZONE_BUILDINGS.find((one) => one.z === z && one.size === w)
  return grown?.names[building.era][v] ?? ZONE_NAMES[z] ?? kind
}
