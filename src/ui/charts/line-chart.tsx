import { type PointerEvent, useState } from 'react'
import styles from './charts.module.css'
import { nearest, pathOf } from './path.ts'

interface ChartLine {
  key: string
  name: string
  /** One value for each of the chart's `times`; a missing value counts as 0. */
  values: readonly number[]
}

interface LineChartProps {
  /** What the chart shows, for screen readers. */
  label: string
  /** The time of each value, in unix seconds, earliest first. */
  times: readonly number[]
  lines: readonly ChartLine[]
  /**
   * The values at which the chart draws a horizontal line, lowest first. The first and the last are the chart's lower
   * and upper edges.
   */
  grid: readonly number[]
  unit?: string
}

const COLOURS = 8
const SIZE = { width: 320, height: 150 }

const day = (time: number) => new Date(time * 1000).toLocaleDateString(undefined, { month: 'short', day: 'numeric' })
const moment = (time: number) =>
  new Date(time * 1000).toLocaleString(undefined, {
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  })

/**
 * Shows how a few numbers changed over time. The numbers below the chart are those of now, or of the moment that the
 * user points at. The line that is highest at that time is drawn thicker.
 */
export function LineChart({ label, times, lines, grid, unit = '' }: LineChartProps) {
  const [touched, setTouched] = useState<number | null>(null)
  const from = times[0] ?? 0
  const until = Math.max(times.at(-1) ?? 0, from + 1)
  const range = [grid[0] ?? 0, grid.at(-1) ?? 1] as const
  const placeOf = (time: number) => (time - from) / (until - from)
  // Draw a single value as a flat line.
  const steps = times.length === 1 ? [0, 0] : times.map((_, at) => at)
  const places = times.length === 1 ? [0, 1] : times.map(placeOf)

  const at = Math.min(touched ?? times.length - 1, times.length - 1)
  const place = times.length === 1 ? 1 : placeOf(times[at] ?? 0)
  const ranked = lines
    .map((line, i) => ({ ...line, colour: `var(--chart-${(i % COLOURS) + 1})`, now: line.values[at] ?? 0 }))
    .sort((a, b) => b.now - a.now)

  const onMove = ({ currentTarget, clientX }: PointerEvent) => {
    const { left, width } = currentTarget.getBoundingClientRect()
    setTouched(nearest(times, from + ((clientX - left) / width) * (until - from)))
  }
  const leave = () => setTouched(null)

  return (
    <figure>
      <div className={styles.drawing}>
        <ol aria-hidden="true">
          {grid.toReversed().map((value) => (
            <li key={value}>
              {value}
              {unit}
            </li>
          ))}
        </ol>
        <svg
          role="img"
          aria-label={label}
          viewBox={`0 0 ${SIZE.width} ${SIZE.height}`}
          preserveAspectRatio="none"
          onPointerMove={onMove}
          onPointerDown={onMove}
          onPointerLeave={leave}
          onPointerCancel={leave}
        >
          {grid.map((value) => (
            <path key={value} className={styles.grid} d={pathOf([0, 1], [value, value], { ...SIZE, range })} />
          ))}
          {touched !== null && <path className={styles.grid} d={`M${place * SIZE.width} 0V${SIZE.height}`} />}
          {ranked.toReversed().map(({ key, colour, values, now }) => (
            <g key={key} stroke={colour}>
              <path
                className={key === ranked[0]?.key ? styles.first : undefined}
                d={pathOf(
                  places,
                  steps.map((step) => values[step] ?? 0),
                  { ...SIZE, range },
                )}
              />
              <path className={styles.dot} d={pathOf([place, place], [now, now], { ...SIZE, range })} />
            </g>
          ))}
        </svg>
        <p>
          <span>{day(from)}</span>
          <span>now</span>
        </p>
      </div>
      <ul className={styles.legend}>
        <li>{touched === null ? 'Now' : moment(times[at] ?? 0)}</li>
        {ranked.map(({ key, name, colour, now }) => (
          <li key={key}>
            <i style={{ background: colour }} />
            {name}{' '}
            <b>
              {now}
              {unit}
            </b>
          </li>
        ))}
      </ul>
    </figure>
  )
}
