// Which kinds of fun a city lacks, what it is known for, and why its people are angry.

import { capitalised } from '#common/texts/short-text.ts'
import { isNewCharter, weatherNow } from '../city.ts'
import { isCalming, seatsWanted } from '../passes/mood/leisure.ts'
import { blamedCauses, unrestCauses } from '../passes/mood/unrest.ts'
import { CIVIC_BUILDINGS, CIVIC_BY_KIND, type CivicKind } from '../rules/civic.ts'
import { LEISURE_KINDS, LEISURE_WORDS, type LeisureKind } from '../rules/leisure.ts'
import { TERRAIN_TREES, TERRAIN_WATER } from '../rules/map.ts'
import { PROTEST_FROM, RIOT_FROM } from '../rules/tuning.ts'
import type { CityState } from '../state.ts'
import { joinWithAnd, withArticle } from '../texts.ts'
import type { Say } from './notes.ts'

export interface LeisureGap {
  kind: LeisureKind
  words: string
  /** Something that would fill the gap: "a bandstand". */
  example: string
}

/**
 * The kinds of fun with the fewest seats, the fewest first. Leaves out kinds that have enough, and kinds that no
 * building offers yet.
 */
export function leisureGaps(state: CityState, count = 3): LeisureGap[] {
  const { stats, era } = state
  if (stats.pop <= 0) return []
  // One number of seats that every kind is measured against; a kind that reaches it is no gap.
  const { cap } = seatsWanted(state)
  const have = (kind: LeisureKind) => stats.seats?.[kind] ?? 0
  return LEISURE_KINDS.filter((kind) => have(kind) < cap)
    .flatMap((kind) => {
      // Offers of a later era and buildings that stand on water are passed over, so the example
      // suits the present era and does not depend on a shore.
      const offered = CIVIC_BUILDINGS.filter((one) => one.fun?.kind === kind && one.era <= era && !one.onWater)
      // Rewards and landmarks have conditions of their own, so they are no use as an example. Of
      // the rest the cheapest is named.
      const [cheapest] = offered
        .filter(({ group }) => group !== 'reward' && group !== 'landmark')
        .toSorted((one, other) => one.cost - other.cost)
      // An empty list makes flatMap drop the kind. This happens before the list is cut to count,
      // so kinds without an offer take no place from others.
      if (!cheapest) return []
      return { kind, words: LEISURE_WORDS[kind][era], example: withArticle(cheapest.name(era).toLowerCase()) }
    })
    .toSorted((one, other) => have(one.kind) - have(other.kind))
    .slice(0, count)
}

/**
 * Kinds that knownFor passes over, whatever their score.
 */
const TOO_COMMON: readonly string[] = ['park', 'library', 'hall']

/** "known for its zoo and museum of art"; null if there is nothing to say. */
export function knownFor(state: CityState): string | null {
  if (!isNewCharter(state) || state.stats.pop <= 0) return null
  const sights = new Map<string, { score: number; name: string }>()
  for (const { z, state: stands, kind, era } of state.buildings) {
    const entry = z === 0 && stands === 'ok' && !TOO_COMMON.includes(kind) ? CIVIC_BY_KIND.get(kind) : undefined
    // A point of culture weighs as much as 100 seats.
    const score = (entry?.fun?.seats ?? 0) + (entry?.culture ?? 0) * 100
    // The first building of a kind stands for all of them and gives the name of its own era, so a
    // second zoo adds nothing.
    if (entry && score > 0 && !sights.has(kind)) sights.set(kind, { score, name: entry.name(era).toLowerCase() })
  }
  // Equal scores are settled by name, so the order of building does not decide between them.
  const best = [...sights.values()].sort((one, other) => other.score - one.score || (one.name < other.name ? -1 : 1))
  return best.length ? `known for its ${joinWithAnd(best.slice(0, 2).map(({ name }) => name))}` : null
}

/**
 * Every text here names examples, so nothing is said when there are no gaps, however low the fun.
 * Otherwise fun below 40 is an alarm and below 70 a warning; above that, a city of 1,000 or more
 * hears about too little variety.
 */
function noteLeisure(state: CityState, say: Say): void {
  const { fun = 100, variety = 0, pop } = state.stats
  const gaps = leisureGaps(state)
  const list = joinWithAnd(gaps.map(({ words, example }) => `${words} (${example})`))
  if (gaps.length === 0) return
  if (fun < 40)
    say('culture', 'alarm', `People have little to do, and it shows: fewer want to move here. Give them ${list}.`)
  else if (fun < 70) say('culture', 'warn', `People want more to do. Think about ${list}.`)
  else if (variety < 3 && pop >= 1_000)
    say('culture', 'info', `Everyone goes to the same few places. Something different would help: ${list}.`)
}

const CULTURE_PLACES: readonly CivicKind[] = ['library', 'museum', 'theater', 'garden']

function noteCulture({ stats, era }: CityState, say: Say): void {
  const { culture = 100, pop } = stats
  // A missing figure for culture counts as 100, so such a city stays quiet, as do towns below
  // 3,000 people.
  if (culture >= 30 || pop < 3_000) return
  const places = CULTURE_PLACES.flatMap((kind) => CIVIC_BY_KIND.get(kind) ?? [])
    .filter((entry) => entry.era <= era)
    .map((entry) => withArticle(entry.name(era).toLowerCase()))
  const names = capitalised(joinWithAnd(places))
  say('culture', 'info', `The city has little culture. ${names} would draw visitors and calm tempers.`)
}

/**
 * The keys must match the words of the causes from unrest.ts letter by letter. The type does not
 * check this, and a cause that is not found here is answered with advice against heat.
 */
const REMEDIES: Readonly<Record<string, string>> = {
  boredom: 'more to do',
  'people out of work': 'more jobs',
  'taxes over 9%': 'lower taxes',
  crime: 'more police',
  pollution: 'cleaner air',
  'crowded tenements and towers': 'room to breathe: parks between the towers',
  'buildings without power or water': 'power and water for every building',
  'a recent disaster or riot': 'time and rebuilding',
}

/**
 * Silent below an unrest of 30. Above that, the two causes that blamedCauses lists first are
 * named, each with its remedy in the same order, and the hall is recommended in any case.
 */
function noteUnrest(state: CityState, say: Say): void {
  const { era, buildings, ordinances } = state
  const unrest = state.mood?.unrest ?? 0
  if (unrest < 30) return
  const causes = unrestCauses(state, buildings.filter(isCalming).length)
  const blamed = blamedCauses(causes).slice(0, 2)
  // Causes without an entry get cooling centers from era 3 on; before that, people can just wait
  // for the heat to break.
  const remedies = blamed.map((what) => REMEDIES[what] ?? (era >= 3 ? 'cooling centers' : 'the heat to break'))
  const hall = withArticle(CIVIC_BY_KIND.get('hall')?.name(era).toLowerCase() ?? '')
  const blame = blamed.length ? ` The crowd blames ${joinWithAnd(blamed)}.` : ''
  const help = remedies.length
    ? ` ${capitalised(joinWithAnd(remedies))} would help, and ${hall} calms things down.`
    : ` ${capitalised(hall)} calms things down.`
  const curfew = ordinances.includes('curfew') ? '' : ' A curfew would keep the worst of it down.'
  // The level of riots is tested first, so that it does not end in the milder text on protests.
  // The hint at a curfew goes into this text alone.
  if (unrest >= RIOT_FROM)
    say('safety', 'alarm', `Unrest is at ${unrest}. A riot could break out any month.${blame}${help}${curfew}`)
  else if (unrest >= PROTEST_FROM)
    say('safety', 'warn', `Unrest is at ${unrest}, and there are protests.${blame}${help}`)
  else say('safety', 'info', `Tempers are rising.${blame}${help}`)
}

/** The next precaution that the city should take; null if there is none. */
function precaution({ terrain, era, ordinances }: CityState): string | null {
  // Goes through the whole map, so the callers below test the ordinance first, and && skips the
  // count once it is in force.
  const count = (code: number) => terrain.filter((one) => one === code).length
  const lacks = (id: string) => !ordinances.includes(id)
  // The first match wins, so a city hears of one precaution at a time and of the next after it has
  // passed that one.
  if (lacks('levees') && era >= 1 && count(TERRAIN_WATER) >= 40)
    return 'The river and the shore flood in a wet spring. Flood levees would hold most of the water back.'
  if (lacks('firebreaks') && count(TERRAIN_TREES) >= 100)
    return 'The woods round the city can burn in a dry summer. Firebreaks would keep a wildfire small.'
  if (lacks('sirens') && era >= 2) return "Storm sirens would get people out of a tornado's way."
  return lacks('codes') && era >= 2 ? 'Building codes would keep most buildings standing in an earthquake.' : null
}

/** Adds what the advisors only say under the new charter. */
export function cultureNotes(state: CityState, say: Say): void {
  const { stats, mood } = state
  if (stats.pop <= 0) return
  noteLeisure(state, say)
  // Below a fun of 40, noteLeisure has its own alarm, so this warning is left out.
  if ((mood?.bore ?? 0) >= 50 && (stats.fun ?? 100) >= 40)
    say('culture', 'warn', 'Boredom is spreading. Civic festivals help while new places are built.')
  noteCulture(state, say)
  noteUnrest(state, say)
  if ((mood?.shock ?? 0) >= 15)
    say('safety', 'info', 'People are still shaken by the disaster. It passes with time, faster as the city rebuilds.')
  const weather = weatherNow(state)
  if (weather === 'snow')
    say('utilities', 'warn', 'Blizzard: lines are down and some buildings are dark until it passes.')
  if (weather === 'heat') say('utilities', 'warn', 'Heat wave: the pumps are working hard and tempers are short.')
  const advice = stats.pop >= 2_000 ? precaution(state) : null
  if (advice) say('safety', 'info', advice)
}
