// The city in a few figures: averages over its built tiles (for traffic, over the roads in use), and the share of the
// built tiles that each service reaches.
import { CITY_CELLS, SERVICE_MAPS } from '../../rules/map.ts'
import { ZONE_LANDFILL } from '../../rules/zones.ts'
import type { CityState } from '../../state.ts'

/** The least value on a service's map at which a tile counts as served. */
const SERVED_FROM = { police: 60, fire: 60, health: 60, education: 60, parks: 40 } as const

const built = new Uint16Array(CITY_CELLS)

/** Lists the zoned tiles that have a building, without landfills. Returns how many there are. */
function listBuilt({ zone, bld }: CityState): number {
  let count = 0
  for (let cell = 0; cell < zone.length; cell++)
    if (zone[cell] && bld[cell] && zone[cell] !== ZONE_LANDFILL) built[count++] = cell
  return count
}

function meanTraffic({ road, maps: { traffic } }: CityState): number {
  let sum = 0
  let busy = 0
  for (let cell = 0; cell < traffic.length; cell++) {
    if (!traffic[cell] || !road[cell]) continue
    busy++
    sum += traffic[cell] ?? 0
  }
  return Math.floor(sum / Math.max(1, busy))
}

export function mapAveragesPass(state: CityState): void {
  const { maps, stats } = state
  const tiles = listBuilt(state)
  const share = (sum: number) => Math.floor(sum / Math.max(1, tiles))
  const mean = (layer: Uint8Array) => {
    let sum = 0
    for (let at = 0; at < tiles; at++) sum += layer[built[at] ?? 0] ?? 0
    return share(sum)
  }
  stats.avg = {
    land: mean(maps.land),
    crime: mean(maps.crime),
    pollution: mean(maps.pollution),
    traffic: meanTraffic(state),
  }
  for (const map of SERVICE_MAPS) {
    const layer = maps[map]
    const from = SERVED_FROM[map]
    let served = 0
    for (let at = 0; at < tiles; at++) if ((layer[built[at] ?? 0] ?? 0) >= from) served++
    stats.cover[map] = share(served * 100)
  }
}
