// Checks once a month what the buildings in zones lack, and whether they catch fire or are given up. Also clears away
// old rubble.
import { removeBuilding, setBuildingState } from '../../buildings.ts'
import { isNewCharter, weatherNow } from '../../city.ts'
import { cellOf } from '../../grid.ts'
import type { Generator } from '../../random.ts'
import { TICKS_PER_MONTH } from '../../rules/calendar.ts'
import { CIVIC_BY_KIND } from '../../rules/civic.ts'
import { EMPTY_MONTHS, FIRE_DENSITY, FIRE_ERA, RUBBLE_MONTHS, WOE_MONTHS } from '../../rules/tuning.ts'
import { classKey, zoneDensity } from '../../rules/zones.ts'
import type { CityBuilding, CityState } from '../../state.ts'
import { buildingProblem } from '../growth/problems.ts'
import { burnBuilding } from './wreck.ts'

/** How likely fires are, in percent of the usual odds. */
function fireOdds(state: CityState): number {
  const { ordinances } = state
  // The ordinances subtract from 100 before the heat multiplies: with both, the odds are 35, and
  // 105 in a heat wave.
  const odds = 100 - (ordinances.includes('brigade') ? 25 : 0) - (ordinances.includes('smoke') ? 40 : 0)
  return weatherNow(state) === 'heat' ? odds * 3 : odds
}

function checkStanding(state: CityState, building: CityBuilding, odds: number, draw: Generator): void {
  const problem = buildingProblem(state, building)
  building.lack = problem
  // A good month takes back only one bad one, so a building with frequent trouble still gets
  // closer to being given up.
  building.woe = problem ? building.woe + 1 : Math.max(0, building.woe - 1)
  if (building.woe >= WOE_MONTHS) {
    setBuildingState(state, building, 'empty')
    building.occ = 0
    // From here on, `woe` counts the good months of an empty building, so it must start at 0. The
    // return also spares the building this month's fire draw.
    building.woe = 0
    building.trip = 0
    return
  }
  const exposed = 255 - (state.maps.fire[cellOf(building)] ?? 0)
  const density = FIRE_DENSITY[zoneDensity(building.z)]
  // The risk is in 100,000ths. With `FIRE_ERA` at 100, odds of 100 and no fire cover, it equals
  // the density figure; at a cover of 255, it is 0.
  const risk = Math.floor((density * FIRE_ERA[state.era] * odds * exposed) / 2_550_000)
  // Draws only if there is a risk. An extra draw here would shift all later ones and change how a
  // city's life comes out.
  if (risk > 0 && draw() % 100_000 < risk) burnBuilding(state, draw, building)
}

function checkEmpty(state: CityState, building: CityBuilding): void {
  building.lack = buildingProblem(state, building)
  if (!building.lack && state.demand[classKey(building.z)] > 0) {
    building.woe++
    // The first good month only counts. A bad month leaves `woe` as it is, so the two months need
    // not follow each other.
    if (building.woe < 2) return
    setBuildingState(state, building, 'ok')
    building.woe = 0
  } else if (state.tick - building.since >= EMPTY_MONTHS * TICKS_PER_MONTH) setBuildingState(state, building, 'rubble')
}

export function buildingCheckPass(state: CityState, draw: Generator): void {
  const odds = fireOdds(state)
  const oldRubble = ({ state: stands, since }: CityBuilding) =>
    stands === 'rubble' && state.tick - since >= RUBBLE_MONTHS * TICKS_PER_MONTH
  // Old rubble is collected first and removed after the loop, so that the list doesn't change
  // while it is walked.
  const cleared: CityBuilding[] = []
  let abandoned = 0
  for (const building of state.buildings) {
    // Rubble in zones is cleared under either charter, that of public buildings only under the new
    // one.
    if (oldRubble(building) && (building.z || isNewCharter(state))) cleared.push(building)
    else if (building.z && building.state === 'ok') checkStanding(state, building, odds, draw)
    else if (building.z && building.state === 'empty') {
      // Counts the buildings that were empty when their turn came, even if they fill up or fall
      // down now. One that is emptied in this pass counts from next month.
      abandoned++
      checkEmpty(state, building)
    }
  }
  for (const building of cleared) {
    removeBuilding(state, building)
    // A reward that was cleared away may be built again.
    if (CIVIC_BY_KIND.get(building.kind)?.group === 'reward')
      state.built = state.built.filter((kind) => kind !== building.kind)
  }
  state.stats.abandoned = abandoned
}
