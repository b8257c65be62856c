/*
 * Turns the daily ahead2 values into a stepped line around a level called "Even" and fills the
 * space between the two. Each day gets a slot of equal width, and yOf turns a value into a height.
 * The same closed shape is painted twice, clipped once above the level and once below, which gives
 * each founder's side its own color. Pointer events set the day in "at", which places the cursor
 * and the dot and picks the text below the chart.
 */
import { type PointerEvent, useId, useState } from 'react'
import { capitalised } from '#common/texts/short-text.ts'
import { dayLabel } from '../formats.ts'
import { Dot } from '../parts.tsx'
import type { SplitRecord, Viewer } from '../split/record.ts'
import { aheadText, owesText, SEAT_COLORS } from '../split/words.ts'
import styles from './charts.module.css'
import { useWidth } from './day-chart.tsx'

const LEFT = 1
const RIGHT = 7
const TOP = 8
/**
 * Leaves room under the drawing for the two dates, which stand 7 above the lower edge.
 */
const BOTTOM = 26

/**
 * Draws for each day which founder held more than half of the shared money on chain: #2 where the line is above "Even",
 * and #1 where it is below.
 */
export function AheadLine({ line, viewer }: { line: SplitRecord['line']; viewer: Viewer }) {
  const [box, width] = useWidth(640)
  // Null means that nobody is pointing. Then the last day is read out and its dot sits at the
  // right edge instead of in the middle of a slot.
  const [at, setAt] = useState<number | null>(null)
  // Clip paths are found by id across the whole document, so each chart needs ids of its own.
  const clip = useId()
  const first = line[0]
  const last = line.at(-1)
  // Comes after the hooks, because React needs the same hooks in the same order on each render.
  if (!first || !last || line.length < 2) return null

  const height = width < 440 ? 150 : 180
  const values = line.map(({ ahead2 }) => ahead2)
  // With 0 among the values, the "Even" level stays inside the drawing even if one founder was
  // ahead all the time.
  const high = Math.max(0, ...values)
  const low = Math.min(0, ...values)
  // At height 180 with values from -100 to 100, 100 lands at 8, 0 at 81 and -100 at 154. If all
  // values are 0, the divisor 1 prevents 0/0 and the line lies at TOP.
  const yOf = (value: number) => TOP + ((high - value) / (high - low || 1)) * (height - TOP - BOTTOM)
  const right = width - RIGHT
  // Divides by the number of days, not by the gaps between them, since a value holds for a whole
  // slot: width 640 and 4 days give (633 - 1) / 4 = 158.
  const slot = (right - LEFT) / line.length
  const steps = values
    .map((value, i) => {
      if (i === 0) return `M${LEFT} ${yOf(value).toFixed(1)}`
      // A day without a change adds nothing. For 5, 5, -3 only the third day draws: across to the
      // start of its slot, then straight down.
      return value === values[i - 1] ? '' : `H${(LEFT + i * slot).toFixed(1)}V${yOf(value).toFixed(1)}`
    })
    .join('')
  // Carries the last value to the right edge; without this the final slot would have no line.
  const path = `${steps}H${right}`
  const even = yOf(0)
  // The fallback covers an "at" that lies past the end after a shorter line has come in.
  const shown = line[at ?? line.length - 1] ?? last
  const read = ({ clientX, currentTarget }: PointerEvent<SVGElement>) => {
    const { left, width: drawn } = currentTarget.getBoundingClientRect()
    // Scales from the size on screen to the units of the drawing, then counts whole slots. With
    // slots of 158, a pointer at 400 gives 399 / 158 = 2.5, which is day 2, counted from 0.
    const day = Math.floor((((clientX - left) * width) / drawn - LEFT) / slot)
    // The margins would otherwise give a day before the first or after the last.
    setAt(Math.min(line.length - 1, Math.max(0, day)))
  }
  return (
    <>
      <p className={styles.key}>
        <span>
          <Dot color={SEAT_COLORS.two} /> {capitalised(owesText(2, viewer, '').trim())}
        </span>
        <span>
          <Dot color={SEAT_COLORS.one} /> {capitalised(owesText(1, viewer, '').trim())}
        </span>
        <span>
          <Dot color="var(--muted)" /> Even
        </span>
      </p>
      <div ref={box} className={styles.chart}>
        <svg
          width={width}
          height={height}
          role="img"
          aria-label={`Who was ahead on chain at the end of each day, from ${dayLabel(first.day)} to ${dayLabel(last.day)}. ${aheadText(last.ahead2, viewer)} now.`}
          onPointerDown={read}
          onPointerMove={read}
          onPointerLeave={() => setAt(null)}
        >
          <clipPath id={`${clip}-above`}>
            <rect width={width} height={even} />
          </clipPath>
          <clipPath id={`${clip}-below`}>
            <rect y={even} width={width} height={height} />
          </clipPath>
          {(['above', 'below'] as const).map((side) => (
            <path
              key={side}
              clipPath={`url(#${clip}-${side})`}
              fill={side === 'above' ? SEAT_COLORS.two : SEAT_COLORS.one}
              opacity={0.36}
              d={`${path}V${even}H${LEFT}Z`}
            />
          ))}
          <line data-base x1={LEFT} x2={right} y1={even} y2={even} />
          <path className={styles.line} stroke="currentColor" d={path} />
          {at !== null && (
            <line
              className={styles.cursor}
              x1={LEFT + (at + 0.5) * slot}
              x2={LEFT + (at + 0.5) * slot}
              y1={TOP - 4}
              y2={height - BOTTOM + 4}
            />
          )}
          <circle
            cx={at === null ? right : LEFT + (at + 0.5) * slot}
            cy={yOf(shown.ahead2)}
            r={4.5}
            fill="currentColor"
          />
          <text x={LEFT} y={height - 7}>
            {dayLabel(first.day)}
          </text>
          <text x={right} y={height - 7} textAnchor="end">
            {dayLabel(last.day)}
          </text>
        </svg>
      </div>
      <p role="status">
        <b>{aheadText(shown.ahead2, viewer)}</b>{' '}
        <small className="quiet">{at === null ? 'today' : dayLabel(shown.day)}</small>
      </p>
    </>
  )
}
