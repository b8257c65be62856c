// Which news is shown as a banner over the city.

import { ERA_ICONS } from '../../icons/icons.ts'
import type { Era } from '../../sim/rules/calendar.ts'
import type { CityEvent, CityState, EventKind } from '../../sim/state.ts'
import { eraBannerText } from './era-words.ts'

export interface BannerText {
  title: string
  sub?: string
  icon: string
  /** Across the whole screen. */
  big?: boolean
  /** For things that happen all the time in a large city. News with the same word here is only shown now and then. */
  often?: string
}

const DISASTER_ICONS = [
  ['Tornado', 'tornado'],
  ['Earthquake', 'quake'],
  ['Flood', 'flood'],
  ['Wildfire', 'wildfire'],
  ['Blizzard', 'snow'],
  ['Heat', 'heat'],
] as const

const disasterIcon = (text: string) => DISASTER_ICONS.find(([word]) => text.startsWith(word))?.[1] ?? 'alert'

/** Splits "Flood! The river is over its banks." into what happened and a smaller line below it. */
function disasterBanner(text: string): BannerText {
  const [, title = text, sub = ''] = text.match(/^(.*?!)(.*)$/s) ?? []
  return { big: true, title, icon: disasterIcon(text), ...(sub.trim() && { sub: sub.trim() }) }
}

type Teller = (text: string, state: CityState, era: Era) => BannerText | null
const told =
  (icon: string): Teller =>
  (title) => ({ title, icon })

const BANNERS: Readonly<Partial<Record<EventKind, Teller>>> = {
  era: (_, { name }, era) => ({ big: true, ...eraBannerText(era, name), icon: ERA_ICONS[era] }),
  reward: (title) => ({ title, sub: 'It is waiting under Rewards.', icon: 'rewards' }),
  milestone: told('people'),
  landmark: told('hourglass'),
  army: (title) =>
    /joins? the army\.$/.test(title)
      ? { title, icon: 'army' }
      : title.includes('sent home')
        ? { title, icon: 'alert' }
        : null,
  shortage: (title) => ({ title, icon: 'alert', often: title }),
  fire: (title) => ({ title, icon: 'fire', often: 'fire' }),
  budget: (title, { funds }) => (funds < 0 ? { title, icon: 'alert' } : null),
  disaster: disasterBanner,
  riot: told('riot'),
  protest: (title) => ({ title, icon: 'protest', often: 'protest' }),
  festival: (title) => ({ title, icon: 'festival', often: 'festival' }),
}

/** Tells the mayor of an older city that it has taken its new charter. */
export const charterBanner = ({ name }: CityState): BannerText => ({
  big: true,
  title: `${name || 'The city'} takes its new charter`,
  sub: 'People want things to do now: build venues under Fun and culture. Bored or angry, they protest, riot and leave. Disasters can strike. And each year the city can take in only as much money as its taxes brought in the year before.',
  icon: 'leisure',
})

/** Null for news that gets no banner. */
export const eventBanner = (state: CityState, { kind, text }: CityEvent, era: Era = state.era): BannerText | null =>
  BANNERS[kind]?.(text, state, era) ?? null

const OFTEN_MS = 90_000

/**
 * Leaves out news whose word in `often` was already shown in the last 90 seconds. `last` keeps when each word was
 * shown.
 */
export const withoutRepeats = (texts: readonly BannerText[], last: Map<string, number>, now: number): BannerText[] =>
  texts.filter(({ often }) => {
    if (!often) return true
    if (now - (last.get(often) ?? Number.NEGATIVE_INFINITY) < OFTEN_MS) return false
    last.set(often, now)
    return true
  })
