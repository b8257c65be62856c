// A finished landmark moves the city on to its next era.
import { markDirty } from '../../buildings.ts'
import { addEvent, cityDate } from '../../city.ts'
import { civicArtKey } from '../../rules/art-keys.ts'
import { type ByEra, CITY_ERAS } from '../../rules/calendar.ts'
import type { CityState } from '../../state.ts'

const NEWS: ByEra<string> = [
  '',
  'The 1910s: the railroad has come, and the city moves on.',
  'The 1950s: the first planes land, and the city moves on.',
  'The present day: the tech campus opens its doors.',
]

/**
 * Call this right after setting the city's `era`. Gives the town hall its new look. If the calendar shows a year before
 * the era begins, moves it ahead to the era's first year.
 */
export function enterEra(state: CityState): void {
  const { era } = state
  state.skip += Math.max(0, CITY_ERAS[era].from - cityDate(state).year)
  const seat = state.buildings.find(({ kind }) => kind === 'seat')
  if (seat) {
    seat.art = civicArtKey('seat', era)
    markDirty(state, seat.x, seat.y, seat.w, seat.h)
  }
  addEvent(state, 'era', NEWS[era])
}
