// How the screens of the city write money, counts, dates and directions.
import { groupDigits } from '#common/texts/numbers.ts'
import type { ByEra } from './sim/rules/calendar.ts'

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'] as const

/** 1234.5 → "1,235". */
export const formatCityCount = (n: number): string => groupDigits(Math.round(n) + 0)

const sign = (n: number) => (n < 0 ? '-$' : '$')

/** -3000 → "-$3,000". */
export const formatCityMoney = (n: number): string => sign(n) + formatCityCount(Math.abs(n))

/** 2500000 → "$2.5M", 250000 → "$250k", 99999 → "$99,999". */
export function formatCityMoneyShort(n: number): string {
  const size = Math.abs(n)
  if (size >= 1_000_000) return `${sign(n)}${(size / 1_000_000).toFixed(size >= 10_000_000 ? 0 : 1)}M`
  return size >= 100_000 ? `${sign(n)}${Math.round(size / 1_000)}k` : formatCityMoney(n)
}

/** "Mar 1884"; month 0 is January. */
export const formatCityDate = ({ year, month }: { year: number; month: number }): string =>
  `${MONTHS[Math.max(0, Math.min(11, month))]} ${year}`

/** What each era is called within a sentence. */
export const ERA_PHRASES: ByEra<string> = ['the 1880s', 'the 1910s', 'the 1950s', 'today']
/** What each era is called on a label. */
export const ERA_SHORT: ByEra<string> = ['1880s', '1910s', '1950s', 'Today']

/** Milliseconds → "just now", "5 min ago", "3 hr ago", "2 days ago". */
export function formatAgo(ms: number): string {
  const seconds = Math.max(0, Math.round(ms / 1_000))
  if (seconds < 45) return 'just now'
  const minutes = Math.round(seconds / 60)
  if (minutes < 60) return `${minutes} min ago`
  const hours = Math.round(minutes / 60)
  return hours < 36 ? `${hours} hr ago` : `${countNoun(Math.round(hours / 24), 'day')} ago`
}

/** "1 city", "12 cities". */
export const countNoun = (n: number, word: string, plural = `${word}s`): string =>
  `${formatCityCount(n)} ${n === 1 ? word : plural}`

/** "next week", "in 3 weeks". */
export const inWeeks = (n: number): string => (n <= 1 ? 'next week' : `in ${n} weeks`)

/** The way to a district that is `dx` districts east and `dy` south: "3 districts north-east". */
export function districtDirection(dx: number, dy: number): string {
  if (dx === 0 && dy === 0) return 'this district'
  const sides = [dy < 0 ? 'north' : dy > 0 ? 'south' : '', dx > 0 ? 'east' : dx < 0 ? 'west' : '']
  return `${countNoun(Math.max(Math.abs(dx), Math.abs(dy)), 'district')} ${sides.filter(Boolean).join('-')}`
}
