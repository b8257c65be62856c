import { useState } from 'react'
import { Choices } from '#ui/controls/choices.tsx'
import type { DashSeries } from '../answers.ts'
import type { Range } from '../formats.ts'
import { appLines, farAhead, lastOf, type Measure } from '../numbers.ts'
import { Dot, Panel } from '../parts.tsx'
import styles from './charts.module.css'
import { DayChart } from './day-chart.tsx'

interface AppsChartProps {
  series: DashSeries | null
  range: Range
  height: number
  nameOf: (id: string) => string
  /** Whoever shows more than the chart by what is counted keeps it. */
  counted?: readonly [Measure, (measure: Measure) => void]
}

export const MEASURES = { tx: 'transactions', people: 'people' } as const

const toggled = (hidden: ReadonlySet<string>, id: string) =>
  new Set(hidden.has(id) ? [...hidden].filter((one) => one !== id) : [...hidden, id])

/** Every app, day by day; a press on a name takes its line away or brings it back. */
export function AppsChart({ series, range, height, nameOf, counted }: AppsChartProps) {
  const own = useState<Measure>('tx')
  const [measure, setMeasure] = counted ?? own
  const [hidden, setHidden] = useState<ReadonlySet<string>>(new Set())
  const what = MEASURES[measure]
  const lines = series ? appLines(series, measure, range, nameOf) : []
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
          <fieldset className={styles.legend} aria-label="Show or hide an app's line">
            {lines.map(({ id, name, color }) => (
              <button
                key={id}
                type="button"
                aria-pressed={!hidden.has(id)}
                title={`${hidden.has(id) ? 'Show' : 'Hide'} ${name}`}
                onClick={() => setHidden(toggled(hidden, id))}
              >
                <Dot color={color} />
                {name}
              </button>
            ))}
          </fieldset>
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
