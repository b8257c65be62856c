// The water rises around one place on the shore.
import { setBuildingState } from '../../buildings.ts'
import { addEvent } from '../../city.ts'
import { cellsAround, NEIGHBORS } from '../../grid.ts'
import type { Generator } from '../../random.ts'
import { CITY_W, TERRAIN_WATER } from '../../rules/map.ts'
import type { CityState } from '../../state.ts'
import { commaNumber, pluralS, sideOfTown } from '../../texts.ts'
import { canBurn, wreckBuilding } from './wreck.ts'

/**
 * Picks a random dry cell that borders water and puts the buildings in a square around it at risk.
 * The shore list comes first: without a shore nothing is drawn, no event is added and the result
 * is 0. A building in reach that touches water may be wrecked, and a zoned one a little further
 * from water may only lose its occupants. Both tallies feed the event text and the returned score.
 */
function shoreOf({ terrain }: CityState): number[] {
  const isWater = (cell: number) => terrain[cell] === TERRAIN_WATER
  const cells = Array.from(terrain.keys())
  return cells.filter((cell) => !isWater(cell) && NEIGHBORS.subarray(cell * 4, cell * 4 + 4).some(isWater))
}

export function floodDisaster(state: CityState, draw: Generator): number {
  const { terrain, ordinances, buildings } = state
  const shore = shoreOf(state)
  if (!shore.length) return 0
  const centre = shore[draw() % shore.length] ?? 0
  const x = centre % CITY_W
  const y = Math.floor(centre / CITY_W)
  const radius = 6 + (draw() % 5)
  const levees = ordinances.includes('levees')
  let lost = 0
  let emptied = 0
  for (const building of buildings) {
    // The larger of the two distances makes the reach a square. It is measured from the building's
    // x and y, not from its nearest edge.
    const away = Math.max(Math.abs(building.x - x), Math.abs(building.y - y))
    if (!canBurn(building) || building.state === 'rubble' || away > radius) continue
    const wet = (within: number) => cellsAround(building, within).some((cell) => terrain[cell] === TERRAIN_WATER)
    if (wet(1)) {
      // A building that withstands this roll is passed over, so it is not tried for emptying
      // either.
      if (draw() % 100 >= (levees ? 15 : 60)) continue
      wreckBuilding(state, building)
      lost++
    } else if (building.z && building.state === 'ok' && wet(2)) {
      if (draw() % 100 >= (levees ? 10 : 40)) continue
      setBuildingState(state, building, 'empty')
      building.occ = 0
      emptied++
    }
  }
  const damage = [
    ...(lost ? [`${commaNumber(lost)} building${pluralS(lost)} lost`] : []),
    ...(emptied ? [`${commaNumber(emptied)} left empty`] : []),
  ]
  const outcome = damage.length ? `: ${damage.join(', ')}` : ', and went down again'
  const held = levees ? '. The levees held most of it back' : ''
  addEvent(state, 'disaster', `Flood! The water rose ${sideOfTown(x, y)}${outcome}${held}.`)
  // Two emptied buildings weigh as much as one lost: 3 lost and 5 emptied return 5.
  return lost + (emptied >> 1)
}
