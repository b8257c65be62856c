// What the advisors say about police, firemen, doctors and schools, and about departments that get too little money.

import { capitalised } from '#common/texts/short-text.ts'
import { CIVIC_BY_KIND } from '../rules/civic.ts'
import type { Department } from '../rules/money.ts'
import type { CityState } from '../state.ts'
import { commaNumber } from '../texts.ts'
import type { Advisor, Say } from './notes.ts'

/**
 * Turns city statistics and department funding into advisor notes, each passed to the caller's
 * `say` with an advisor, a level and a sentence. The three exported functions share no state and
 * return nothing, so a city with no trouble simply yields no notes. Percentages pass through
 * `onlySo` where the wording allows, which swaps in a separate sentence at 0 so that no note reads
 * "Only 0%".
 */
const onlySo = (percent: number, what: string, none: string) =>
  percent ? `Only ${percent}% of the city ${what}.` : none

export function noteSafety({ stats }: CityState, say: Say): void {
  const { avg, cover, pop, fires } = stats
  // High crime takes the place of the plain coverage warning, so police get at most one note. The
  // population limit applies only to the warning: at crime 91 even a tiny city gets the alarm.
  if (avg.crime > 90) {
    const advice =
      cover.police < 50 ? 'Most neighborhoods have no police nearby.' : 'More police, and more jobs, would help.'
    say('safety', 'alarm', `Crime is out of hand. ${advice}`)
  } else if (cover.police < 40 && pop > 1_500)
    say(
      'safety',
      'warn',
      onlySo(cover.police, 'has a police station nearby', 'No neighborhood has a police station nearby.'),
    )
  // With 3 fires and 45% cover this gives an alarm, "3 fires this year. Only 45% of the city is
  // near a fire station." One or two fires only warn.
  if (fires > 0) {
    const advice =
      cover.fire < 60
        ? onlySo(cover.fire, 'is near a fire station', 'No neighborhood is near a fire station.')
        : 'More fire stations would help.'
    const what = fires === 1 ? 'A fire' : `${commaNumber(fires)} fires`
    say('safety', fires > 2 ? 'alarm' : 'warn', `${what} this year. ${advice}`)
  } else if (cover.fire < 40 && pop > 1_500) {
    const few = onlySo(cover.fire, 'has a fire station nearby', 'No neighborhood has a fire station nearby.')
    say('safety', 'warn', `${few} Old wooden buildings burn.`)
  }
}

export function noteHealthAndSchools({ stats, era }: CityState, say: Say): void {
  const { health, education } = stats.cover
  if (stats.pop <= 2_000) return
  const care = era >= 1 ? 'a clinic or hospital' : "a doctor's office"
  // Both callers have already checked for less than 40, so 15 to 39 warns and 0 to 14 alarms.
  const levelOf = (percent: number) => (percent < 15 ? 'alarm' : 'warn')
  if (health < 40)
    say('health', levelOf(health), onlySo(health, `can reach ${care}`, `No neighborhood can reach ${care}.`))
  if (education < 40)
    say(
      'education',
      levelOf(education),
      education
        ? `Only ${education}% of the city's children are near a school.`
        : 'No child in the city is near a school.',
    )
}

/**
 * Police and fire share one advisor, so that advisor can give two funding notes. Notes come out in
 * this order.
 */
const ADVISORS: readonly (readonly [Department, Advisor])[] = [
  ['police', 'safety'],
  ['fire', 'safety'],
  ['health', 'health'],
  ['education', 'education'],
  ['parks', 'planning'],
]

export function noteFunding({ buildings, funding }: CityState, say: Say): void {
  for (const [department, who] of ADVISORS) {
    const percent = funding[department]
    // A department is mentioned only if the city has a building that depends on it. The building's
    // `dept` decides, not its group, so a museum counts for education and a zoo for parks. Kinds
    // missing from the table, such as the town hall, match no department. Funding of exactly 60%
    // passes.
    if (percent < 60 && buildings.some(({ kind }) => CIVIC_BY_KIND.get(kind)?.dept === department))
      say(who, 'warn', `${capitalised(department)} is funded at ${percent}%. It shows.`)
  }
}
