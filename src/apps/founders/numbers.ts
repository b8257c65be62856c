// Works out what the founders' pages show from the network's daily numbers: sums over some days, and the lines of the
// charts.
import type { AppSeries, AppTrouble, DashSeries } from './answers.ts'
import type { ChartLine } from './charts/day-chart.tsx'
import { type Range, sumOf } from './formats.ts'

export type Measure = 'tx' | 'people'

/** The busiest apps get a colour each, in this order; all others share one. */
const APP_PALETTE = ['#3987e5', '#d95926', '#199e70', '#c98500', '#d55181', '#008300', '#9085e9'] as const
const OTHER_COLOR = '#6f6585'
export const EARNED_COLOR = '#a984e8'
const OTHERS = '_other'

export const colorAt = (place: number): string => APP_PALETTE[place] ?? OTHER_COLOR

export const lastOf = <T>(list: readonly T[], range: Range): readonly T[] => list.slice(-range)

/** The `range` days before the last `range` days; null if the list does not go back that far. */
const beforeThat = <T>(list: readonly T[], range: Range): readonly T[] | null =>
  list.length < 2 * range ? null : list.slice(-2 * range, -range)

export const sumBefore = (list: readonly number[], range: Range): number | null => {
  const before = beforeThat(list, range)
  return before && sumOf(before)
}

/**
 * How many transactions all apps together made in the `range` days before the last `range` days; null if there are no
 * apps, or if any app's list does not go back that far.
 */
export const allBefore = (apps: readonly AppSeries[], range: Range): number | null => {
  const sums = apps.map(({ tx }) => sumBefore(tx, range))
  return sums.length === 0 || sums.includes(null) ? null : sumOf(sums)
}

/** A line for each of the busiest apps, and one for all others together. */
export function appLines(
  { apps }: Pick<DashSeries, 'apps'>,
  measure: Measure,
  range: Range,
  nameOf: (id: string) => string,
): ChartLine[] {
  const lines = apps.slice(0, APP_PALETTE.length).map((app, i) => ({
    id: app.id,
    name: nameOf(app.id),
    color: colorAt(i),
    values: lastOf(app[measure], range),
  }))
  const others = apps.slice(APP_PALETTE.length).map((app) => lastOf(app[measure], range))
  const [first] = others
  if (!first) return lines
  const together = first.map((_, day) => sumOf(others.map((values) => values[day])))
  return [...lines, { id: OTHERS, name: `Everything else (${others.length})`, color: OTHER_COLOR, values: together }]
}

/** The busiest app, if it is so far ahead that the lines of the others look flat. */
export function farAhead(lines: readonly ChartLine[], hidden: ReadonlySet<string>): ChartLine | null {
  const [first, second] = lines
  if (!first || !second || hidden.has(first.id)) return null
  return sumOf(first.values) > 5 * Math.max(1, sumOf(second.values)) ? first : null
}

const wordsOf = (text = '') => text.toLowerCase().split(/[^a-z0-9]+/)

/** Whether an entry of the log is a failure. The wallet also logs now and then how its reading went. */
export const isFailure = ({ place = '' }: AppTrouble): boolean => !place.endsWith(': summary')

/** This week's failures that came from an app or mention it. */
export const troublesOf = (troubles: readonly AppTrouble[], id: string, name: string): AppTrouble[] =>
  troubles
    .filter(isFailure)
    .filter(
      ({ app = '', place = '', message }) =>
        app.toLowerCase() === id ||
        `${place} ${message}`.toLowerCase().includes(name.toLowerCase()) ||
        wordsOf(place).includes(id),
    )
