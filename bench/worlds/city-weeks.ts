// What `city-rules.ts` measures, built as one script.
import { playUntil } from '../../src/apps/city/sim/mayor.testing.ts'
import { newSampleCity } from '../../src/apps/city/sim/samples.testing.ts'
import { encodeSnapshot, parseSnapshot } from '../../src/apps/city/sim/saved/snapshot.ts'
import type { CityState } from '../../src/apps/city/sim/state.ts'
import { tickCity } from '../../src/apps/city/sim/tick.ts'

/** Returns a function that makes a new copy of the city at each call. */
export function cityOf300(): () => CityState {
  const city = newSampleCity()
  while (city.buildings.length < 300) playUntil(city, city.tick + 1)
  const kept = encodeSnapshot(city)
  return () => parseSnapshot(null, kept)
}

export function weeksLater(city: CityState, weeks: number): void {
  for (let week = 0; week < weeks; week++) tickCity(city)
}
