// The money that came in, in dollars, by its source.

import type { ChartLine } from './charts/day-chart.tsx'
import { type Range, sumOf } from './formats.ts'
import type { SplitRecord } from './split/record.ts'

const SOURCES = [
  { id: 'quenrix', name: 'Quenrix', color: '#d95926' },
  { id: 'zorta', name: 'Zorta', color: '#199e70' },
] as const

export type Mode = 'sum' | 'day'

interface MoneyIn {
  readonly days: readonly string[]
  readonly lines: readonly (ChartLine & { readonly total: number })[]
  /** Whether money paid in satoshis is left out because no price is known. */
  readonly noRate: boolean
}

const whole = (dollars: number) => Math.round(dollars * 100) / 100

/** Works out the lines of the chart, one for each source of money. Returns null if there is nothing to draw. */
export function moneyIn(
  funnels: SplitRecord['funnels'],
  range: Range,
  mode: Mode,
  satsPerUsd: number | undefined,
): MoneyIn | null {
  const days = [...new Set(funnels?.flatMap((funnel) => funnel.days.map(({ day }) => day)))].sort().slice(-range)
  if (!funnels || days.length === 0) return null
  const lines = SOURCES.map((source) => {
    const entries = new Map(funnels.find((funnel) => funnel.source === source.id)?.days.map((one) => [one.day, one]))
    const each = days.map((day) => {
      const { usdCents = 0, sats = 0 } = entries.get(day) ?? {}
      return usdCents / 100 + (satsPerUsd ? sats / satsPerUsd : 0)
    })
    const values = mode === 'day' ? each : each.map((_, i) => sumOf(each.slice(0, i + 1)))
    return { ...source, values: values.map(whole), total: whole(sumOf(each)) }
  })
  const hasSats = funnels.some((funnel) => funnel.days.some(({ sats }) => sats > 0))
  return { days, lines, noRate: !satsPerUsd && hasSats }
}
