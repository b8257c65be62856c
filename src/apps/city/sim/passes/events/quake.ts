// An earthquake fells buildings, old ones more often. Some of the fallen set fire to their neighbours.
import { buildingAt } from '../../buildings.ts'
import { addEvent } from '../../city.ts'
import { cellsAround, grown } from '../../grid.ts'
import type { Generator } from '../../random.ts'
import type { CityBuilding, CityState } from '../../state.ts'
import { commaNumber, pluralS } from '../../texts.ts'
import { burnBuilding, canBurn, wreckBuilding } from './wreck.ts'

/**
 * Spreads fire from a fallen building to its neighbours, at most one in each row of tiles. Returns how many it set on
 * fire.
 */
function spreadFrom(state: CityState, draw: Generator, fallen: CityBuilding): number {
  const { left, right } = grown(fallen, 1)
  const cells = cellsAround(fallen, 1)
  const across = right - left + 1
  let burned = 0
  for (let row = 0; row < cells.length; row += across)
    for (const cell of cells.slice(row, row + across)) {
      const building = buildingAt(state, cell)
      if (!building?.z || building.state !== 'ok' || draw() % 256 <= (state.maps.fire[cell] ?? 0)) continue
      burnBuilding(state, draw, building)
      burned++
      break
    }
  return burned
}

export function quakeDisaster(state: CityState, draw: Generator): number {
  const magnitude = 4 + (draw() % 4)
  const codes = state.ordinances.includes('codes')
  const burning: CityBuilding[] = []
  let fallen = 0
  for (const building of state.buildings) {
    if (!canBurn(building) || building.state === 'rubble') continue
    let odds = (magnitude - 3) * 20
    if (building.era <= state.era - 2) odds = (odds * 150) / 100
    if (codes) odds = (odds * 40) / 100
    if (draw() % 1_000 >= odds) continue
    wreckBuilding(state, building)
    fallen++
    if (building.z && draw() % 4 === 0) burning.push(building)
  }
  for (const building of burning) fallen += spreadFrom(state, draw, building)
  const damage = fallen ? `${commaNumber(fallen)} building${pluralS(fallen)} fell` : 'Dishes rattled, nothing fell'
  const held = codes ? '; the building codes held most up' : ''
  addEvent(state, 'disaster', `Earthquake, magnitude ${magnitude}! ${damage}${held}.`)
  return fallen
}
