// What every part of the rules needs to know about a city.
import { START_YEAR, TICKS_PER_MONTH, TICKS_PER_YEAR } from './rules/calendar.ts'
import { NEW_CHARTER_RULES } from './rules/charters.ts'
import type { CityState, CityWeather, EventKind } from './state.ts'

const NEWS_KEPT = 60

export function addEvent(state: CityState, kind: EventKind, text: string): void {
  state.events.push({ t: state.tick, kind, text })
  if (state.events.length > NEWS_KEPT) state.events.splice(0, state.events.length - NEWS_KEPT)
}

export const isNewCharter = (state: CityState): boolean => state.rules === NEW_CHARTER_RULES

/** 0 is January. */
export const monthOfYear = ({ tick }: CityState): number => Math.floor(tick / TICKS_PER_MONTH) % 12

/** The date on the city's calendar, including the years that it has jumped ahead. Month 0 is January. */
export const cityDate = (state: CityState): { year: number; month: number } => ({
  year: START_YEAR + Math.floor(state.tick / TICKS_PER_YEAR) + state.skip,
  month: monthOfYear(state),
})

/** How many years of 48 ticks have passed, whatever the calendar shows. Limits on bought money go by these years. */
export const tickYear = ({ tick }: CityState): number => Math.floor(tick / TICKS_PER_YEAR)

/** The blizzard or heat wave that the city has now, or null. Only cities under the new charter get any. */
export const weatherNow = ({ weather, tick }: CityState): CityWeather['kind'] | null =>
  weather && weather.until > tick ? weather.kind : null
