// Every week buildings are finished, and people move in and out.
import { setBuildingState } from '../../buildings.ts'
import { CIVIC_BY_KIND } from '../../rules/civic.ts'
import { RESIDENTIAL, zoneClass } from '../../rules/zones.ts'
import type { CityBuilding, CityState } from '../../state.ts'
import { enterEra } from '../events/eras.ts'
import { needsWater } from '../utilities/water.ts'

/**
 * Finishes buildings whose time has come, and moves the occupants of finished zoned buildings
 * towards the share that `homes` or `labor` allows. A building finished in this run starts to fill
 * in the next one.
 */
export function constructionStep(state: CityState): void {
  for (const building of state.buildings) {
    if (building.state === 'up' && building.done <= state.tick) finish(state, building)
    else if (building.state === 'ok' && building.z) settle(state, building)
  }
}

function finish(state: CityState, building: CityBuilding): void {
  setBuildingState(state, building, 'ok')
  const opens = building.z ? undefined : CIVIC_BY_KIND.get(building.kind)?.opens
  // The era only moves forward, so a second building of the same kind changes nothing.
  if (opens === undefined || opens <= state.era) return
  state.era = opens
  enterEra(state)
}

function settle({ homes, labor }: CityState, building: CityBuilding): void {
  const { z, cap, occ, power, water } = building
  const served = power && (water || !needsWater(building))
  // Without power or needed water the target is 0, and the building drains step by step.
  const target = served ? Math.floor((cap * (zoneClass(z) === RESIDENTIAL ? homes : labor)) / 100) : 0
  // Filling is about twice as fast as emptying: with a capacity of 160, 10 move in or 5 move out.
  // At least 1 moves, so small buildings do not get stuck.
  if (occ < target) building.occ = Math.min(target, occ + Math.max(1, cap >> 4))
  else if (occ > target) building.occ = Math.max(target, occ - Math.max(1, cap >> 5))
}
