/*
 * Puts an event's kind and its age in ticks into the few words that the news list shows beside the
 * event's text.
 */
import { TICKS_PER_MONTH, TICKS_PER_YEAR } from '../../../sim/rules/calendar.ts'
import type { EventKind } from '../../../sim/state.ts'

const WORDS: Readonly<Partial<Record<EventKind, string>>> = {
  era: 'A new era',
  milestone: 'Milestone',
  reward: 'Reward',
  landmark: 'Landmark',
  plant: 'Power',
  build: 'Built',
  budget: 'Money',
  funds: 'Funds',
  fire: 'Fire',
  shortage: 'Shortage',
}

/** What a piece of news is about. */
export const newsWord = (kind: EventKind): string => WORDS[kind] ?? 'News'

/** Weeks → "this month", "11 mo ago", "2 yr ago". */
export function newsAge(ticks: number): string {
  if (ticks < TICKS_PER_MONTH) return 'this month'
  // Younger ages have already returned, so the number is at least 1: exactly one month gives "1 mo
  // ago".
  if (ticks < TICKS_PER_YEAR) return `${Math.floor(ticks / TICKS_PER_MONTH)} mo ago`
  return `${Math.floor(ticks / TICKS_PER_YEAR)} yr ago`
}
