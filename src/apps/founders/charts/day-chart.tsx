/*
 * Draws lines over days as SVG, with axes, a readable cursor and a table in DayChart, and as a
 * bare line in Sparkline. DayChart takes its width from useWidth and derives two scales from it,
 * xOf for days and yOf for values, which place all that is drawn. Pointer and arrow keys change
 * one index, "at", and the cursor, the dots and the tip follow from it. Both charts build their
 * lines with pathOf.
 */
import { type PointerEvent, useEffect, useRef, useState } from 'react'
import { Details } from '#ui/lists/details.tsx'
import { compactCount, dayLabel, groupedCount, niceTicks } from '../formats.ts'
import styles from './charts.module.css'

export interface ChartLine {
  readonly id: string
  readonly name: string
  readonly color: string
  /** One value for each day, oldest first. */
  readonly values: readonly number[]
}

interface DayChartProps {
  days: readonly string[]
  lines: readonly ChartLine[]
  height?: number
  unit?: string
  format?: (value: number) => string
  axis?: (value: number) => string
  /** What the chart shows, for screen readers. */
  label: string
}

const LEFT = 46
const RIGHT = 14
const TOP = 10
const BOTTOM = 26
/**
 * Limits the tip to the nine largest values of the day; the table below the chart has no such
 * limit.
 */
const TIP_ROWS = 9

/**
 * Returns a ref for an element, and the element's width, but at least 220. The width is `guess` until it is measured.
 */
export function useWidth(guess = 600) {
  const box = useRef<HTMLDivElement>(null)
  const [width, setWidth] = useState(guess)
  // Runs once after mounting, so the element must be there by then. The observer reports a first
  // size as soon as it starts, which replaces the guess.
  useEffect(() => {
    if (!box.current) return
    const size = new ResizeObserver(([entry]) => entry && setWidth(Math.max(220, Math.floor(entry.contentRect.width))))
    size.observe(box.current)
    // Without this the observer would go on setting the width of a chart that is gone.
    return () => size.disconnect()
  }, [])
  return [box, width] as const
}

/** Which days get a label: always the last one, and earlier days at equal distances from it. */
function labelledDays(count: number, width: number): number[] {
  // Allows about 48 units for a label. At least 2 keeps the divisor in the next line from being 0.
  const most = Math.max(2, Math.floor(width / 48))
  // Up to 8 days the step depends on the room: 8 days in a width of 160 allow 3 labels, so the
  // step is ceil(7 / 2) = 4 and days 7 and 3 are labelled. Longer ranges use fixed steps: 30 days
  // give 29, 22, 15, 8 and 1.
  const step = count <= 8 ? Math.max(1, Math.ceil((count - 1) / (most - 1))) : count <= 31 ? 7 : 15
  return Array.from({ length: count }, (_, i) => i).filter((i) => (count - 1 - i) % step === 0)
}

/**
 * Moves to the first point and draws straight lines to the others: (46, 10) and (136, 102) become
 * "M46.0 10.0L136.0 102.0". No points give an empty path.
 */
const pathOf = (points: readonly (readonly [number, number])[]) =>
  points.map(([x, y], i) => `${i ? 'L' : 'M'}${x.toFixed(1)} ${y.toFixed(1)}`).join('')

/** Lines day by day, with a cursor for reading them and a table of the numbers. */
export function DayChart({
  days,
  lines: given,
  height = 220,
  unit = '',
  format = groupedCount,
  axis = compactCount,
  label,
}: DayChartProps) {
  const [box, width] = useWidth()
  // The index of the day being read, or null. Escape, losing focus and a mouse that leaves clear
  // it; after a touch it stays, so the tip can be read once the finger is lifted.
  const [at, setAt] = useState<number | null>(null)
  // A line with more or fewer values than days is left out, since its values could not be matched
  // to their days.
  const lines = given.filter(({ values }) => values.length === days.length)
  // The 0 keeps the maximum from being -Infinity when there are no lines.
  const ticks = niceTicks(Math.max(0, ...lines.flatMap(({ values }) => values)))
  // Serves as the divisor in yOf, so a top tick of 0 or a missing one is replaced by 1.
  const top = ticks.at(-1) || 1
  const wide = Math.max(10, width - LEFT - RIGHT)
  const high = Math.max(10, height - TOP - BOTTOM)
  // A single day stands in the middle, which also avoids dividing by 0. At width 600, day 3 of 0
  // to 6 lies at 46 + 270 = 316.
  const xOf = (i: number) => (days.length > 1 ? LEFT + (i / (days.length - 1)) * wide : LEFT + wide / 2)
  // SVG counts downwards, so larger values get a smaller y. At height 220, half of the top value
  // lies at 10 + 184 - 92 = 102; negative values are drawn on the base line.
  const yOf = (value: number) => TOP + high - (Math.max(0, value) / top) * high
  const read = ({ clientX, currentTarget }: PointerEvent<SVGElement>) => {
    const { left, width: drawn } = currentTarget.getBoundingClientRect()
    // Reverses xOf and takes the nearest point. With 7 days at width 600, a pointer at 300 gives
    // 254 / 540 * 6 = 2.8, so day 3.
    const day = Math.round(((((clientX - left) * width) / drawn - LEFT) / wide) * (days.length - 1))
    setAt(Math.min(days.length - 1, Math.max(0, day)))
  }
  // With no day chosen yet, the left arrow starts at the last day and the right arrow at the
  // first. Working from the previous state lets quick key presses add up.
  const step = (by: number) =>
    setAt((now) => Math.min(days.length - 1, Math.max(0, now === null ? (by < 0 ? days.length - 1 : 0) : now + by)))
  // Set only if there is exactly one line; the area under it is then tinted. With several lines
  // the tints would overlap.
  const [only] = lines.length === 1 ? lines : []
  /** The day whose values get dots. A single day makes no line, so it always has dots. */
  const dotted = days.length === 1 ? 0 : at
  return (
    <div>
      <div ref={box} className={styles.chart}>
        <svg
          width={width}
          height={height}
          role="img"
          aria-label={label}
          // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys read the chart day by day.
          tabIndex={0}
          onPointerDown={read}
          onPointerMove={read}
          onPointerLeave={({ pointerType }) => pointerType === 'mouse' && setAt(null)}
          onBlur={() => setAt(null)}
          onKeyDown={(event) => {
            if (event.key === 'Escape') setAt(null)
            if (event.key !== 'ArrowLeft' && event.key !== 'ArrowRight') return
            // Keeps the arrows from scrolling the page. It comes after the check above, so keys
            // such as Tab still do their usual work.
            event.preventDefault()
            step(event.key === 'ArrowLeft' ? -1 : 1)
          }}
        >
          {ticks.map((tick) => (
            <g key={tick}>
              <line x1={LEFT} x2={width - RIGHT} y1={yOf(tick)} y2={yOf(tick)} data-base={tick === 0 || undefined} />
              <text x={38} y={yOf(tick) + 4} textAnchor="end">
                {axis(tick)}
              </text>
            </g>
          ))}
          {labelledDays(days.length, wide).map((i) => (
            <text
              key={i}
              x={xOf(i)}
              y={height - 6}
              textAnchor={i === 0 && days.length > 1 ? 'start' : i === days.length - 1 && i > 0 ? 'end' : 'middle'}
            >
              {dayLabel(days[i] ?? '', days.length <= 8 ? 'week' : 'axis')}
            </text>
          ))}
          {only && (
            <path
              fill={only.color}
              opacity={0.1}
              d={`${pathOf(only.values.map((value, i) => [xOf(i), yOf(value)]))}L${xOf(days.length - 1)} ${yOf(0)}L${xOf(0)} ${yOf(0)}Z`}
            />
          )}
          {lines.map(({ id, color, values }) => (
            <path
              key={id}
              className={styles.line}
              stroke={color}
              d={pathOf(values.map((value, i) => [xOf(i), yOf(value)]))}
            />
          ))}
          {at !== null && <line className={styles.cursor} x1={xOf(at)} x2={xOf(at)} y1={TOP} y2={TOP + high} />}
          {dotted !== null &&
            lines.map(({ id, color, values }) => (
              <circle key={id} cx={xOf(dotted)} cy={yOf(values[dotted] ?? 0)} r={4} fill={color} />
            ))}
        </svg>
        {at !== null && lines.length > 0 && (
          <div
            className={styles.tip}
            style={xOf(at) > 0.62 * width ? { right: width - xOf(at) + 12 } : { left: xOf(at) + 12 }}
          >
            <small>{dayLabel(days[at] ?? '', 'full')}</small>
            {[...lines]
              .sort((a, b) => (b.values[at] ?? 0) - (a.values[at] ?? 0))
              .slice(0, TIP_ROWS)
              .map(({ id, name, color, values }) => (
                <span key={id}>
                  <i style={{ background: color }} />
                  <b>{format(values[at] ?? 0)}</b> {name}
                </span>
              ))}
            {unit && <small>{unit}</small>}
          </div>
        )}
      </div>
      <Details name="See the numbers">
        <div className={styles.numbers}>
          <table>
            <thead>
              <tr>
                <th>Day</th>
                {lines.map(({ id, name }) => (
                  <th key={id}>{name}</th>
                ))}
              </tr>
            </thead>
            <tbody>
              {days
                .map((day, i) => (
                  <tr key={day}>
                    <td>{dayLabel(day)}</td>
                    {lines.map(({ id, values }) => (
                      <td key={id}>{format(values[i] ?? 0)}</td>
                    ))}
                  </tr>
                ))
                .reverse()}
            </tbody>
          </table>
        </div>
      </Details>
    </div>
  )
}

/** A line without axes, for a tile. */
export function Sparkline({
  values,
  color,
  height = 34,
}: {
  values: readonly number[]
  color: string
  height?: number
}) {
  // At least 1, so a row of zeros lies flat at the bottom instead of dividing by 0.
  const top = Math.max(1, ...values)
  // Places the points in a box 120 wide, from x 3 to 117, with a single value at 60. At height 34
  // the top value lies at 5 and 0 at 31, so the stroke is not cut off.
  const points = values.map(
    (value, i) =>
      [
        values.length > 1 ? 3 + (i / (values.length - 1)) * 114 : 60,
        height - 3 - (Math.max(0, value) / top) * (height - 8),
      ] as const,
  )
  const line = pathOf(points)
  return (
    <svg className={styles.spark} viewBox={`0 0 120 ${height}`} preserveAspectRatio="none" aria-hidden="true">
      <path
        fill={color}
        opacity={0.1}
        d={`${line}L${points.at(-1)?.[0] ?? 0} ${height}L${points[0]?.[0] ?? 0} ${height}Z`}
      />
      <path className={styles.line} stroke={color} vectorEffect="non-scaling-stroke" d={line} />
    </svg>
  )
}
