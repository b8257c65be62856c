/*
 * Charts the income by source in dollars, either per day or added up. The mode comes from storage
 * at first and goes into moneyIn with the range and the rate; its result supplies the days, the
 * lines and the totals. Hidden sources are taken out of the chart but stay in the legend with
 * their totals, so they can be brought back.
 */
import { useState } from 'react'
import { keepChoice, readStoredJson } from '#common/storage/storage.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { Choices } from '#ui/controls/choices.tsx'
import { dollarsAxis, dollarsText, type Range } from '../formats.ts'
import { type Mode, moneyIn } from '../money-in.ts'
import { Panel } from '../parts.tsx'
import type { SplitRecord } from '../split/record.ts'
import { DayChart } from './day-chart.tsx'
import { Legend, useHidden } from './legend.tsx'

const KEY = 'quenrix.founders.funnels'
const MODES: Readonly<Record<Mode, string>> = { sum: 'Added up', day: 'Each day' }

interface MoneyInChartProps {
  funnels: SplitRecord['funnels']
  range: Range
  satsPerUsd: number | undefined
}

/** Where the money came from, in dollars. */
export function MoneyInChart({ funnels, range, satsPerUsd }: MoneyInChartProps) {
  // Passed as a function so that storage is read only when the state is first set up. Anything
  // stored other than "day", or nothing at all, means "sum".
  const [mode, setMode] = useState<Mode>(() => (readStoredJson(KEY) === 'day' ? 'day' : 'sum'))
  const [hidden, toggle] = useHidden()
  const came = moneyIn(funnels, range, mode, satsPerUsd)
  // Stands below the hooks, whose order must not change between renders.
  if (!came) return null
  const { days, lines, noRate } = came
  // Completes the unit "added up from ...", which would read oddly with "the first day shown" if
  // there is only one day.
  const first = days.length === 1 ? 'today' : 'the first day shown'
  const each = mode === 'day'
  return (
    <Panel
      title="Money in"
      line="by where it came from, in dollars"
      tool={
        <Choices
          label="How to count"
          options={MODES}
          value={mode}
          onChange={(next) => {
            // Stores the choice for the next time the chart is mounted; setMode alone would last
            // only as long as this one.
            keepChoice(KEY, next)
            setMode(next)
          }}
        />
      }
    >
      <DayChart
        days={days}
        lines={lines.filter(({ id }) => !hidden.has(id))}
        format={dollarsText}
        axis={dollarsAxis}
        unit={each ? 'that day' : `added up from ${first}`}
        label={`Money in, by where it came from, ${each ? 'each day' : 'added up'}, the last ${days.length} days`}
      />
      <Legend
        label="Show or hide a source's line"
        lines={lines.map((line) => ({ ...line, figure: dollarsText(line.total) }))}
        hidden={hidden}
        onToggle={toggle}
      />
      <p className="quiet">
        Quenrix is everything else people paid the network on chain. Zorta is what #2 has written down that Zorta
        brought in. What people paid
        {satsPerUsd && `, with sats at today's price (${dollarsText(SATS_PER_BSV / satsPerUsd)} a BSV)`}.
        {noRate && " Today's price could not be read, so money paid in sats is left out."}
      </p>
    </Panel>
  )
}
