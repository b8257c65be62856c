// What happens to buildings that a fire, a disaster or a riot destroys.
import { buildingName, findBuilding, setBuildingState } from '../../buildings.ts'
import { addEvent } from '../../city.ts'
import { cellOf, cellsAround } from '../../grid.ts'
import type { Generator } from '../../random.ts'
import { LANDMARK_KINDS } from '../../rules/civic.ts'
import { FIRE_SPREAD_ROLL } from '../../rules/tuning.ts'
import type { CityBuilding, CityState } from '../../state.ts'
import { sideOfTown } from '../../texts.ts'

/** Whether a disaster or a riot can destroy the building. Only the town hall and the landmarks are safe. */
export const canBurn = ({ kind }: CityBuilding): boolean => kind !== 'seat' && !LANDMARK_KINDS.includes(kind)

export function wreckBuilding(state: CityState, building: CityBuilding): void {
  setBuildingState(state, building, 'rubble')
  building.occ = 0
}

/** The buildings on some cells, each once, in the order of the cells. */
export function buildingsOn(state: CityState, cells: readonly number[]): CityBuilding[] {
  const ids = new Set(cells.map((cell) => state.bld[cell] ?? 0))
  return [...ids].flatMap((id) => findBuilding(state, id) ?? [])
}

/** Burns down a building, and perhaps some of the buildings next to it. */
export function burnBuilding(state: CityState, draw: Generator, building: CityBuilding): void {
  wreckBuilding(state, building)
  state.stats.fires++
  let spread = 0
  for (const other of buildingsOn(state, cellsAround(building, 1))) {
    if (other === building || !other.z || other.state !== 'ok') continue
    if (draw() % FIRE_SPREAD_ROLL >= 255 - (state.maps.fire[cellOf(other)] ?? 0)) continue
    wreckBuilding(state, other)
    spread++
  }
  const others = spread === 1 ? 'the building next door' : `${spread} buildings around it`
  const where = `${buildingName(building).toLowerCase()} ${sideOfTown(building.x, building.y)}`
  addEvent(state, 'fire', `Fire! The ${where} burned down${spread ? `, and ${others} with it` : ''}.`)
}
