// A riot breaks out where crime is worst outside industrial zones. Police nearby prevent it.
import { addEvent } from '../../city.ts'
import { cellOf, cellsAround } from '../../grid.ts'
import type { Generator } from '../../random.ts'
import { INDUSTRIAL, zoneClass } from '../../rules/zones.ts'
import type { CityBuilding, CityMood, CityState } from '../../state.ts'
import { sideOfTown } from '../../texts.ts'
import { buildingsOn, canBurn, wreckBuilding } from '../events/wreck.ts'

const KEPT_BY_POLICE = 150

/**
 * Only a higher crime value replaces the choice, so on a tie the building that comes first in the
 * list wins. Starting at -1 lets a building with no crime at all be chosen.
 */
function worstPlace({ buildings, maps }: CityState): CityBuilding | undefined {
  let worst: CityBuilding | undefined
  let most = -1
  for (const building of buildings) {
    if (!building.z || building.state !== 'ok' || zoneClass(building.z) === INDUSTRIAL) continue
    const crime = maps.crime[cellOf(building)] ?? 0
    if (crime <= most) continue
    most = crime
    worst = building
  }
  return worst
}

export function startRiot(state: CityState, mood: CityMood, draw: Generator): void {
  const place = worstPlace(state)
  if (!place) return
  const where = sideOfTown(place.x, place.y)
  if ((state.maps.police[cellOf(place)] ?? 0) >= KEPT_BY_POLICE) {
    // A riot that is held back still takes 5 points off the unrest, but it adds no shock and does
    // not count in the riots.
    mood.unrest = Math.max(0, mood.unrest - 5)
    addEvent(state, 'riot', `A riot nearly broke out ${where}; the police kept the peace.`)
    return
  }
  let burned = 0
  for (const building of buildingsOn(state, cellsAround({ x: place.x, y: place.y, w: 1, h: 1 }, 2))) {
    // Buildings that cannot burn and rubble use up no draw. For the rest, an odd draw spares the
    // building and an even one burns it.
    if (!canBurn(building) || building.state === 'rubble' || draw() % 2) continue
    wreckBuilding(state, building)
    burned++
  }
  state.stats.riots = (state.stats.riots ?? 0) + 1
  mood.unrest = Math.max(0, mood.unrest - 10)
  // The next moodPass counts each point of shock as a point of unrest. The sum stops at 40, so 38
  // becomes 40 and not 43.
  mood.shock = Math.min(40, mood.shock + 5)
  const what = burned === 1 ? 'A building was' : `${burned} buildings were`
  const outcome = burned ? `${what} burned before it was over.` : 'Windows broken, nothing burned.'
  addEvent(state, 'riot', `Riot ${where}! ${outcome}`)
}
