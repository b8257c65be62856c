// Which festivals a city can have depends on its venues.
import { monthOfYear } from '../../city.ts'
import type { Generator } from '../../random.ts'
import type { CityState } from '../../state.ts'

/**
 * Months count from 0 here, so July is 6.
 */
const JULY = 6

/**
 * Gathers the lines that fit the city now. The last entry holds for every city, so the list is
 * never empty and festivalText can safely take a remainder by its length.
 */
function festivals(state: CityState): string[] {
  const { era, buildings } = state
  // One standing building of any of the kinds is enough; whether it has power makes no difference.
  const has = (...kinds: readonly string[]) =>
    buildings.some(({ z, kind, state: stands }) => z === 0 && stands === 'ok' && kinds.includes(kind))
  const lines: readonly (readonly [boolean, string])[] = [
    [
      has('fairground'),
      era >= 3
        ? 'The music festival fills the festival grounds for a weekend.'
        : 'The county fair: prize hogs, pies and a Ferris wheel.',
    ],
    [
      has('stadium', 'arena', 'ballfield'),
      era === 0
        ? 'The home nine win the pennant; the whole town turns out.'
        : 'The home team wins the championship. Parade on Main Street!',
    ],
    [
      has('theater', 'concert'),
      era === 0
        ? 'Opening night at the music hall: standing room only.'
        : 'Opening night downtown: every seat is sold.',
    ],
    [
      has('cinema', 'drivein'),
      era === 1
        ? 'A premiere at the picture house, with a live orchestra.'
        : 'A movie premiere, with searchlights in the sky.',
    ],
    [has('racetrack'), 'Race day: the grandstand is full and so are the hotels.'],
    [
      true,
      monthOfYear(state) === JULY
        ? 'Fireworks over the city for the Fourth of July.'
        : 'A parade down Main Street, with a brass band and every child in town.',
    ],
  ]
  return lines.filter(([held]) => held).map(([, text]) => text)
}

/** The news about a festival, not the same as last time if there is a choice. */
export function festivalText(state: CityState, draw: Generator): string {
  // The last festival is compared by its text, not its venue, and with no earlier one nothing is
  // dropped. A city without venues may have only the parade line, so the full list is used again
  // then; a remainder by 0 would pick nothing.
  const all = festivals(state)
  const last = state.events.findLast(({ kind }) => kind === 'festival')?.text
  const others = all.filter((text) => text !== last)
  const choice = others.length ? others : all
  return choice[draw() % choice.length] ?? ''
}
