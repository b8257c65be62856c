// The news ticker: what happened, what goes wrong, and the small news of the time.
import { isNewCharter } from '../city.ts'
import { seededRandom } from '../random.ts'
import { eraInSentence, TICKS_PER_MONTH } from '../rules/calendar.ts'
import type { CityState } from '../state.ts'
import { commaNumber, moneyText } from '../texts.ts'
import { knownFor } from './culture.ts'
import { ERA_HEADLINES } from './era-headlines.ts'

const RECENT_TICKS = 96
const MOST = 10

function recentEvents({ events, tick }: CityState): string[] {
  // An event stays in the news up to and including an age of 96 ticks: at tick 97, one from tick 1
  // is told and one from tick 0 is not.
  const texts = events.filter(({ t }) => tick - t <= RECENT_TICKS).map(({ text }) => text)
  // Events are stored oldest first. Reversing before the Set removes repeats keeps the newest
  // place of a repeated text.
  return [...new Set(texts.reverse())].slice(0, 6)
}

function troubles(state: CityState): string[] {
  const { stats, funds, mood } = state
  const lines: string[] = []
  if (stats.dark > 0) lines.push(`Lights out on ${commaNumber(stats.dark)} buildings as the power runs short.`)
  if (funds < 0) lines.push(`City hall in the red by ${moneyText(-funds)}; the mayor checks under the cushions.`)
  if (stats.backlog > 500) lines.push('Garbage piles up at the curb. Raccoons hold a celebration.')
  if (!isNewCharter(state) || !mood) return lines
  if (mood.unrest >= 50) lines.push('Tempers flare at the council meeting; the gallery is standing room only.')
  else if (mood.bore >= 60) lines.push('Nothing to do on a Saturday night, residents say. Again.')
  return lines
}

/** At most ten lines. The small news of the time is picked once a month. */
export function cityHeadlines(state: CityState): string[] {
  const { seed, tick, era, stats, name } = state
  const lines = recentEvents(state)
  // Events and troubles share 8 lines. As there are at most 6 events, at least 2 lines are left
  // for troubles.
  lines.push(...troubles(state).slice(0, 8 - lines.length))
  const small = ERA_HEADLINES[era]
  // The seed holds the month and not the tick, so the small news stays the same all month.
  const start = seededRandom(`${seed}/news/${Math.floor(tick / TICKS_PER_MONTH)}`)() % small.length
  // Fills up to 4 lines on a quiet day, else adds 3 up to the limit: 7 lines get 3 more, 8 get 2.
  const wanted = Math.max(4, Math.min(MOST, lines.length + 3)) - lines.length
  lines.push(...[...small.slice(start), ...small.slice(0, start)].slice(0, wanted))
  if (stats.pop > 0 && lines.length < MOST) {
    const known = knownFor(state)
    lines.push(`${name}: population ${commaNumber(stats.pop)}, ${eraInSentence(era)}${known ? `, ${known}` : ''}.`)
  }
  return lines.slice(0, MOST)
}
