// What the advisors say about zones, about what is wanted, and about what the city may build next.

import { capitalised } from '#common/texts/short-text.ts'
import { CITY_ERAS, clampEra, eraInSentence } from '../rules/calendar.ts'
import { CIVIC_BY_KIND, REWARD_KINDS } from '../rules/civic.ts'
import type { CityState } from '../state.ts'
import { commaNumber, moneyText, withArticle } from '../texts.ts'
import type { Say } from './notes.ts'
import type { Survey } from './survey.ts'

/**
 * While enough empty tiles of a zone are left, notePlanning does not ask for more of it, however
 * high the demand.
 */
const WANTED = [
  { key: 'r', enough: 12, what: 'homes', zone: 'residential' },
  { key: 'c', enough: 8, what: 'shops and offices', zone: 'commercial' },
  { key: 'i', enough: 8, what: 'factories', zone: 'industrial' },
] as const

/**
 * Says nothing if the era has no landmark, if it is built, or if too few people live here. After
 * that, the funds decide between "now" and "in reach"; having exactly the cost is enough.
 */
function noteLandmark({ era, built, stats, funds }: CityState, say: Say): void {
  const landmark = CIVIC_BY_KIND.get(CITY_ERAS[era].landmark ?? '')
  if (!landmark || built.includes(landmark.kind) || stats.pop < (landmark.need ?? 0)) return
  const called = withArticle(landmark.name(era).toLowerCase())
  const next = eraInSentence(clampEra(era + 1))
  say(
    'planning',
    'info',
    funds >= landmark.cost
      ? `The city can build ${called} now. It will move us on to ${next}.`
      : `${capitalised(called)} is in reach once we save ${moneyText(landmark.cost)}.`,
  )
}

export function notePlanning(state: CityState, { unreached, empty }: Survey, say: Say): void {
  const { demand, stats, marks, built, era } = state
  if (unreached >= 10) {
    const why = 'no road within 3 tiles, so nothing will grow there.'
    say('planning', 'warn', `${commaNumber(unreached)} zoned tiles have ${why}`)
  }
  // Each zone is judged by itself, so all three can be asked for at once. A demand of 1,201 is a
  // warning, 601 to 1,200 a hint.
  for (const { key, enough, what, zone } of WANTED) {
    if (empty[key] >= enough) continue
    if (demand[key] > 1_200) say('planning', 'warn', `People are asking for ${what}. Zone more ${zone}.`)
    else if (demand[key] > 600) say('planning', 'info', `There is room for more ${what}.`)
  }
  if (demand.r < -1_000)
    say('planning', 'info', 'More homes than people to fill them. The city needs jobs: zone commercial or industrial.')
  // Both must be low: if just one kind of business struggles, more homes are not suggested.
  if (demand.i < -1_000 && demand.c < -1_000)
    say('planning', 'info', 'Businesses are struggling to find customers and workers. Zone more homes.')
  if (stats.abandoned >= 5) {
    const advice = 'Look at what they lack with the query tool.'
    say('planning', 'warn', `${commaNumber(stats.abandoned)} buildings stand abandoned. ${advice}`)
  }
  for (const kind of REWARD_KINDS) {
    const reward = CIVIC_BY_KIND.get(kind)
    // A reward is on offer from the time its mark is set until it is built, so the note repeats in
    // every report until then.
    if (!reward || !marks.includes(`reward:${kind}`) || built.includes(kind)) continue
    const called = withArticle(reward.name(era).toLowerCase())
    say('planning', 'info', `On offer: ${called}. It costs little and lifts the neighborhood.`)
  }
  noteLandmark(state, say)
}
