// Looks at some zoned tiles every week. Empty tiles may get a building, full buildings may grow, and old ones may be
// renewed.
import { buildingAt, placeBuilding, removeBuilding } from '../../buildings.ts'
import { cellOf } from '../../grid.ts'
import type { Generator } from '../../random.ts'
import { zoneArtKey } from '../../rules/art-keys.ts'
import { CITY_W } from '../../rules/map.ts'
import { BUILD_TICKS_MAX, BUILD_TICKS_MIN, GROWTH_VISITS, RENEW_ODDS, UPGRADE_DEMAND } from '../../rules/tuning.ts'
import { ZONE_BUILDINGS, type ZoneBuilding } from '../../rules/zone-buildings.ts'
import { classKey, ZONE_LANDFILL, zoneClass } from '../../rules/zones.ts'
import type { CityBuilding, CityState } from '../../state.ts'
import { whileSame } from '../while-same.ts'
import { tileProblem } from './problems.ts'
import { fitSite, growthCandidates, isFree } from './sites.ts'

/** Whether an old building may be renewed at its present size if it should grow but has no room. */
const RENEWS_WHERE_NOTHING_BIGGER_FITS = true

/** The tiles zoned for homes, shops or industry, in order. */
const zonedTiles = whileSame((zone) => {
  // Long enough for the case that every cell is zoned. The returned view covers just the part in
  // use, so its length is the number of tiles.
  const tiles = new Uint16Array(zone.length)
  let count = 0
  for (let cell = 0; cell < zone.length; cell++) if (zone[cell] && zone[cell] !== ZONE_LANDFILL) tiles[count++] = cell
  return tiles.subarray(0, count)
})

export function zoneGrowthStep(state: CityState, draw: Generator): void {
  const zoned = zonedTiles(state.zone)
  const count = zoned.length
  if (!count) return
  // Visits grow with the zoned area up to a maximum, so in a large city each tile is looked at
  // less often.
  const visits = Math.min(GROWTH_VISITS.max, GROWTH_VISITS.base + Math.floor(count / GROWTH_VISITS.per))
  for (let visit = 0; visit < visits; visit++) {
    // Tiles are drawn with repetition, so one may come up twice in a step and another not at all.
    const cell = zoned[draw() % count] ?? 0
    // Drawn even if the tile turns out to be built on and the value goes unused. Moving it into
    // the branch would shift all later draws.
    const chance = draw() % 2_000
    const building = buildingAt(state, cell)
    if (!building) growOnTile(state, cell, chance, draw)
    else if (building.z && building.state === 'ok') growBuilding(state, building, draw)
  }
}

function growOnTile(state: CityState, cell: number, chance: number, draw: Generator): void {
  const { room, demand, era, powered, watered } = state
  const zone = state.zone[cell] ?? 0
  const key = classKey(zone)
  // Demand of 500 lets a quarter of the visits through, 2000 lets all through, and 0 or less none.
  // The problem check comes last, so it runs only for tiles that pass the rest.
  if (chance >= demand[key] || room[key] <= 0 || tileProblem(state, cell)) return
  for (const type of growthCandidates(state, zone, cell)) {
    const capacity = type.cap[era]
    // Half of the capacity must fit into the room. With room for 20, a building for 40 may start
    // and leaves -20, which stops further new buildings of this class.
    if (room[key] < Math.floor(capacity / 2)) continue
    const site = fitSite(state, cell % CITY_W, Math.floor(cell / CITY_W), zone, type.size)
    if (site < 0) continue
    start(state, type, site, powered[cell] ?? 0, watered[cell] ?? 0, draw)
    room[key] -= capacity
    return
  }
}

function start(
  state: CityState,
  type: ZoneBuilding,
  site: number,
  power: number,
  water: number,
  draw: Generator,
): void {
  const { era, tick } = state
  const { zone: kind, z, size } = type
  const v = draw() % type.variants
  // Both ends of the range are possible. The construction step finishes the building once the tick
  // reaches this value.
  const done = tick + BUILD_TICKS_MIN + (draw() % (BUILD_TICKS_MAX - BUILD_TICKS_MIN + 1))
  placeBuilding(state, {
    kind,
    x: site % CITY_W,
    y: Math.floor(site / CITY_W),
    w: size,
    h: size,
    era,
    born: tick,
    done,
    state: 'up',
    occ: 0,
    cap: type.cap[era],
    art: zoneArtKey(z, era, size, v),
    z,
    v,
    power,
    water,
    woe: 0,
    lack: 0,
    trip: 0,
    since: tick,
  })
}

interface Plan {
  type: ZoneBuilding
  site: number
}

/**
 * Finds a type of building that holds more, and a site for it on the building's own ground and free ground next to it.
 */
function biggerPlan(state: CityState, { x, y, w, z, id, cap }: CityBuilding, zone: number): Plan | null {
  const room = state.room[classKey(z)]
  for (const type of growthCandidates(state, zone, y * CITY_W + x)) {
    const gain = type.cap[state.era] - cap
    // A type narrower than the present building is skipped, and half of the gain must fit into the
    // room: a gain of 30 needs 15.
    if (type.size < w || gain <= 0 || Math.floor(gain / 2) > room) continue
    // Tries each position at which the new square still covers the old one. From size 1 to size 2
    // that makes four squares, at equal size just the present one.
    for (let top = y; top >= y - type.size + w; top--)
      for (let left = x; left >= x - type.size + w; left--)
        if (isFree(state, left, top, type.size, zone, id)) return { type, site: top * CITY_W + left }
  }
  return null
}

function growBuilding(state: CityState, building: CityBuilding, draw: Generator): void {
  const { z, w, occ, cap } = building
  const { demand, room, era } = state
  const key = classKey(z)
  // The building must be at least three quarters full: 30 of 40 is enough, 29 is not.
  const isWanted = demand[key] > UPGRADE_DEMAND && occ * 4 >= cap * 3 && room[key] > 0
  const isOld = building.era < era && demand[key] >= 0
  // Most buildings stay as they are, so check the ground only for the others.
  if (!isWanted && !isOld) return
  // The ground may be zoned differently from the code the building grew under. Another density of
  // the same class is fine, and a bigger building then follows the present zone.
  const zone = state.zone[cellOf(building)] ?? 0
  if (!zone || zoneClass(zone) !== zoneClass(z) || !isZonedAlike(state, building, zone)) return
  const bigger = isWanted ? biggerPlan(state, building, zone) : null
  if (bigger) rebuild(state, building, bigger, draw)
  // The draw comes last, so numbers are used only for old buildings that were not enlarged. One in
  // `RENEW_ODDS` of them goes on.
  if (bigger || !isOld || (isWanted && !RENEWS_WHERE_NOTHING_BIGGER_FITS) || draw() % RENEW_ODDS) return
  const type = ZONE_BUILDINGS.find((one) => one.z === z && one.size === w)
  // Here the whole gain must fit, not half of it. If the new building holds less than the old one,
  // it passes even when there is no room.
  if (type && room[key] >= type.cap[era] - cap) rebuild(state, building, { type, site: cellOf(building) }, draw)
}

/**
 * The old building has to go first, as the new one stands on the same ground. Its object is still
 * read afterwards for power, water and capacity.
 */
function rebuild(state: CityState, building: CityBuilding, { type, site }: Plan, draw: Generator): void {
  removeBuilding(state, building)
  start(state, type, site, building.power, building.water, draw)
  // Only the difference is charged, because the old capacity was already counted as held: going
  // from 40 to 100 takes 60.
  state.room[classKey(building.z)] -= type.cap[state.era] - building.cap
}

/**
 * Needed before a bigger site is sought, because `isFree` accepts the building's own cells
 * whatever their zone.
 */
function isZonedAlike({ zone }: CityState, { x, y, w, h }: CityBuilding, wanted: number): boolean {
  for (let row = y; row < y + h; row++)
    for (let cell = row * CITY_W + x; cell < row * CITY_W + x + w; cell++) if (zone[cell] !== wanted) return false
  return true
}
