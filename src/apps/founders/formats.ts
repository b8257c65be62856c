// How the founders' books write counts, money and days. These look the same on every device, except for local times.
import { SATS_PER_BSV } from '#common/texts/money.ts'

const grouped = new Intl.NumberFormat('en-US', { maximumFractionDigits: 0 })
const cents = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })
const tenths = new Intl.NumberFormat('en-US', { maximumFractionDigits: 1 })

const numberOf = (value: unknown): number => (Number.isFinite(Number(value)) ? Number(value) : 0)

export const groupedCount = (value: unknown): string => grouped.format(Math.round(numberOf(value)))
export const sumOf = (list: readonly unknown[]): number => list.reduce<number>((sum, value) => sum + numberOf(value), 0)

const shortened = (value: number, unit: number, sign: string) =>
  (value / unit).toFixed(Math.abs(value) < 10 * unit ? 1 : 0).replace(/\.0$/, '') + sign

/** "1.2K", "15K", "2.5M". */
export function compactCount(value: unknown): string {
  const n = numberOf(value)
  const size = Math.abs(n)
  if (size >= 1e9) return shortened(n, 1e9, 'B')
  if (size >= 1e6) return shortened(n, 1e6, 'M')
  return size >= 1e3 ? shortened(n, 1e3, 'K') : String(Math.round(n))
}

export const satsText = (sats: unknown): string => `${groupedCount(sats)} sats`

/** "-$1,234.56"; "" if the amount is unknown. */
export const centsText = (value: number | null | undefined): string =>
  typeof value === 'number' && Number.isFinite(value)
    ? `${value < 0 ? '-' : ''}$${cents.format(Math.abs(value) / 100)}`
    : ''

export const dollarsText = (dollars: number): string => centsText(Math.round(dollars * 100))

/** For a chart's axis: "$800", "$1.5K". */
export const dollarsAxis = (dollars: number): string =>
  Math.abs(dollars) >= 1000 ? `$${shortened(dollars, 1000, 'K')}` : `$${groupedCount(dollars)}`

export const bsvText = (sats: number): string => (sats / SATS_PER_BSV).toFixed(8).replace(/0+$/, '').replace(/\.$/, '')

/** What satoshis are worth in dollars, with cents only below ten dollars; "" while the price is unknown. */
export function satsInDollars(sats: number, usd: number | undefined): string {
  if (!usd) return ''
  const worth = (sats / SATS_PER_BSV) * usd
  return `$${new Intl.NumberFormat('en-US', { maximumFractionDigits: worth < 10 ? 2 : 0 }).format(worth)}`
}

export const megabytes = (value: number): string => `${tenths.format(value)} MB`
export const wholePercent = (part: unknown): string => `${Math.round(numberOf(part) * 100)}%`

/** "a, b, and c". */
export const joinList = (items: readonly string[]): string =>
  items.length < 3 ? items.join(' and ') : `${items.slice(0, -1).join(', ')}, and ${items.at(-1)}`

const format = (options: Intl.DateTimeFormatOptions) => new Intl.DateTimeFormat('en-US', options)
const inUtc = { timeZone: 'UTC' } as const
const DAYS = {
  axis: format({ ...inUtc, month: 'short', day: 'numeric' }),
  full: format({ ...inUtc, weekday: 'short', month: 'short', day: 'numeric' }),
  weekday: format({ ...inUtc, weekday: 'short' }),
}
/** Noon in UTC, so that it is the same day as in the books, wherever the device is. */
const noonOf = (day: string) => new Date(`${day}T12:00:00Z`)

/** `axis`: "Jan 5"; `week`: "Mon 5"; `full`: "Mon, Jan 5". */
export function dayLabel(day: string, mode: 'axis' | 'week' | 'full' = 'axis'): string {
  const date = noonOf(day)
  if (Number.isNaN(date.getTime())) return ''
  return mode === 'week' ? `${DAYS.weekday.format(date)} ${date.getUTCDate()}` : DAYS[mode].format(date)
}

const localTime = new Intl.DateTimeFormat(undefined, {
  month: 'short',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
})
const englishTime = format({ month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' })
const localDay = format({ month: 'short', day: 'numeric' })

/** Takes Unix seconds, and writes them like other times on the device. */
export const localDateTime = (seconds: number): string => localTime.format(seconds * 1000)

/** Takes milliseconds or a date as text; returns "" if it is neither. */
export function shortDateTime(time: unknown): string {
  const date = new Date(time as number | string)
  return time && !Number.isNaN(date.getTime()) ? englishTime.format(date) : ''
}

/** The day of an entry in the books, from its `day` or else from its `ts`; "" if it has neither. */
export const entryDayLabel = ({ day, ts }: { day?: string; ts?: number }): string =>
  (day && dayLabel(day)) || (ts ? localDay.format(ts * 1000) : '')

/** The device's time zone, sent along with requests that count by days. */
export const timeZoneFields: { readonly tz?: string } = (() => {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  return timeZone ? { tz: timeZone } : {}
})()

interface Change {
  readonly text: string
  readonly way: 'up' | 'down' | 'flat'
}

/** The change against the days before: "+31%", or "new" if there was nothing before; null if both are 0. */
export function changeAgainst(now: number, before: number): Change | null {
  if (!now && !before) return null
  if (!before) return { text: 'new', way: 'up' }
  const percent = Math.round(((now - before) / before) * 100)
  const way = percent > 2 ? 'up' : percent < -2 ? 'down' : 'flat'
  return { text: `${percent > 0 ? '+' : ''}${percent}%`, way }
}

/** Round values for a chart's grid, from 0 to the largest value or above. */
export function niceTicks(most: number): number[] {
  if (!(most > 0)) return [0, 1]
  const rough = most / 4
  const magnitude = 10 ** Math.floor(Math.log10(rough))
  const step = Math.max(1, magnitude * ([1, 2, 2.5, 5].find((nice) => rough / magnitude <= nice) ?? 10))
  const top = Math.ceil(most / step)
  return Array.from({ length: top + 1 }, (_, i) => Math.round(i * step * 1000) / 1000)
}

export type Range = 7 | 30 | 90

interface Counts {
  readonly week: number
  readonly month: number
  readonly quarter: number
}

export const inRange = (counts: Counts, range: Range): number =>
  range === 7 ? counts.week : range === 30 ? counts.month : counts.quarter
