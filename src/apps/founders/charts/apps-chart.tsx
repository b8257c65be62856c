/*
 * Shows the apps' daily figures as lines, with a choice between transactions and people. The
 * series, the measure and the range go through appLines, and the resulting lines feed both the
 * chart and the legend. The set of hidden ids connects these two: the legend changes it, and the
 * chart leaves those lines out.
 */
import { useState } from 'react'
import { Choices } from '#ui/controls/choices.tsx'
import type { DashSeries } from '../answers.ts'
import type { Range } from '../formats.ts'
import { appLines, farAhead, lastOf, type Measure } from '../numbers.ts'
import { Panel } from '../parts.tsx'
import { DayChart } from './day-chart.tsx'
import { Legend, useHidden } from './legend.tsx'

interface AppsChartProps {
  series: DashSeries | null
  range: Range
  height: number
  nameOf: (id: string) => string
  /**
   * Whether to count transactions or people, and a function that changes this. If not set, the chart remembers the
   * choice itself.
   */
  counted?: readonly [Measure, (measure: Measure) => void]
}

const MEASURES = { tx: 'transactions', people: 'people' } as const

/**
 * The busiest apps day by day, with one line for all the others together. Pressing a name hides its line or brings it
 * back.
 */
export function AppsChart({ series, range, height, nameOf, counted }: AppsChartProps) {
  // Called even when "counted" is given, because a hook must not depend on a condition; its value
  // is then unused.
  const own = useState<Measure>('tx')
  const [measure, setMeasure] = counted ?? own
  const [hidden, toggle] = useHidden()
  const what = MEASURES[measure]
  // Holds the hidden lines too. The legend needs them, or a hidden line could not be brought back.
  const lines = series ? appLines(series, measure, range, nameOf) : []
  // Looked up for transactions only, so the hint about a far leader doesn't appear while people
  // are counted.
  const ahead = measure === 'tx' ? farAhead(lines, hidden) : null
  return (
    <Panel
      title="Apps"
      line={`${what} a day`}
      tool={
        <Choices
          label="What to count"
          options={{ tx: 'Transactions', people: 'People' }}
          value={measure}
          onChange={setMeasure}
        />
      }
    >
      {series?.apps.length ? (
        <>
          <DayChart
            days={lastOf(series.days, range)}
            lines={lines.filter(({ id }) => !hidden.has(id))}
            height={height}
            unit={what}
            label={`Every app, ${what} a day, the last ${range} days`}
          />
          <Legend label="Show or hide an app's line" lines={lines} hidden={hidden} onToggle={toggle} />
          {ahead && (
            <p className="quiet">
              {ahead.name} is far ahead of the rest. Press its name above to hide its line and see the others.
            </p>
          )}
          {measure === 'people' && (
            <p className="quiet">
              People are the different keys that signed. A click is signed by nobody, so the Clicker counts no people
              here.
            </p>
          )}
        </>
      ) : (
        <p className="quiet">Nothing counted in these days yet.</p>
      )}
    </Panel>
  )
}
