// Builds one building in the street: rubble, a building site, or the finished building, which the map draws with the
// same code.
import { cellHash, nameSeed } from '../../map/sprites/colours.ts'
import { drawCivic } from '../../paint/drawings/civic/civic.ts'
import { drawSeatHall } from '../../paint/drawings/seat.ts'
import { drawZoneBuilding, isGlassTower, zoneLotOf } from '../../paint/drawings/zone-buildings.ts'
import { clampEra, type Era } from '../../sim/rules/calendar.ts'
import type { CityBuilding, CityState } from '../../sim/state.ts'
import type { MeshIsoPen } from '../mesh/mesh-pen.ts'
import type { Surface } from '../mesh/surfaces.ts'
import { civicArt } from './art.ts'

/** The era in whose style the building is built. The town hall always has the city's current style. */
export const eraOf = ({ kind, era }: CityBuilding, state: Pick<CityState, 'era'>): Era =>
  kind === 'seat' ? state.era : era

/** What a building's walls are made of. */
export function wallsOf(building: CityBuilding, state: Pick<CityState, 'era'>): Surface {
  const zone = zoneLotOf(building.art)
  const era = eraOf(building, state)
  if (zone && isGlassTower(zone)) return 'glass'
  if (era > 1) return 'panels'
  return zone?.density === 1 && (zone.zone === 'R' || era === 0) ? 'boards' : 'brick'
}

function buildRubble(pen: MeshIsoPen, { id, w, h }: CityBuilding): void {
  for (let heap = 0; heap < 4 + w * h; heap++) {
    const q = cellHash(id, heap, 4)
    const u = 0.2 + ((q % 60) / 100) * w
    const v = 0.2 + (((q >>> 8) % 60) / 100) * h
    const side = 0.08 + ((q >>> 16) % 10) / 60
    pen.box([u, u + side], [v, v + side], [0, 2 + (q % 6)], [128, 122, 112])
  }
}

/** Four posts, and a deck that rises with the work. */
function buildSite(pen: MeshIsoPen, { w, h, born, done }: CityBuilding, tick: number): void {
  const high = 8 + 24 * Math.max(0.1, (tick - born) / Math.max(1, done - born))
  for (const u of [0.15, w - 0.15])
    for (const v of [0.15, h - 0.15]) pen.box([u - 0.04, u + 0.04], [v - 0.04, v + 0.04], [0, high], [150, 112, 70])
  pen.box([0.15, w - 0.15], [0.15, h - 0.15], [high - 1, high], [170, 160, 150])
}

const isGoingUp = ({ state, done }: CityBuilding, tick: number): boolean => state === 'up' && done > tick

export function streetBuilding(pen: MeshIsoPen, building: CityBuilding, { era, tick }: CityState): void {
  const { art, w, h, kind } = building
  const zone = zoneLotOf(art)
  if (building.state === 'rubble') buildRubble(pen, building)
  else if (isGoingUp(building, tick)) buildSite(pen, building, tick)
  else if (zone) drawZoneBuilding(pen, zone, nameSeed(art))
  else if (kind === 'seat') drawSeatHall(pen, era, w, h, nameSeed(`seat-e${era}`))
  else buildCivic(pen, building)
}

function buildCivic(pen: MeshIsoPen, building: CityBuilding): void {
  const { art, w, h } = building
  const { kind, era } = civicArt(building)
  const isDrawn = drawCivic(kind, { pen, paper: null, w, h, era: clampEra(era), seed: nameSeed(art) })
  if (!isDrawn) pen.box([0.2, w - 0.2], [0.2, h - 0.2], [0, 20], [184, 168, 200])
}
