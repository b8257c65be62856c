// Helps to draw the price chart: the texts for its times, and the curve.
import { now } from '#common/clock.ts'
import { formatUsd } from '#common/texts/money.ts'
import type { PriceState } from '#ui/coins/bsv-price.ts'

const clockTime: Intl.DateTimeFormatOptions = { hour: 'numeric', minute: '2-digit' }

/** Returns the time of a price: "2:32 PM" if it is from today, otherwise "Mar 5, 2:32 PM". */
export function priceTimeLabel(at: number): string {
  const then = new Date(at * 1000)
  const isToday = then.toDateString() === new Date(now()).toDateString()
  return isToday
    ? then.toLocaleTimeString([], clockTime)
    : then.toLocaleString([], { month: 'short', day: 'numeric', ...clockTime })
}

/** Returns the time of a point on a line of `count` hourly prices: "9 AM", or "now" for the last point. */
export function hourAgoLabel(index: number, count: number): string {
  const hours = count - 1 - index
  return hours <= 0 ? 'now' : new Date(now() - hours * 3_600_000).toLocaleTimeString([], { hour: 'numeric' })
}

/** Whether the price has risen in the last day, or stayed the same; null if that is unknown. */
export function isUp({ change24h, line }: Pick<PriceState, 'change24h' | 'line'>): boolean | null {
  if (change24h !== null) return change24h >= 0
  const [first] = line ?? []
  const last = line?.at(-1)
  return line && line.length > 1 && first !== undefined && last !== undefined ? last >= first : null
}

export const worthTitle = ({ usd, stale, at, source }: PriceState): string =>
  `Your BSV at 1 BSV = ${formatUsd(usd)}${stale ? ` (as of ${priceTimeLabel(at)})` : ''}, from ${source}.`

/** The size of the chart's drawing. It is stretched to fit the screen. */
export const PLOT = { width: 600, height: 120, margin: 12 }

type Point = readonly [x: number, y: number]

/** Returns the position of each price in the drawing. */
export function plotPoints(line: readonly number[]): Point[] {
  const low = Math.min(...line)
  const range = Math.max(...line) - low || 1
  const room = PLOT.height - 2 * PLOT.margin
  return line.map((price, index) => [
    (index / (line.length - 1)) * PLOT.width,
    PLOT.margin + (1 - (price - low) / range) * room,
  ])
}

/** A smooth curve through the points, as the path of an SVG. */
export function curvePath(points: readonly Point[]): string {
  const [start] = points
  if (!start) return ''
  const write = ([x, y]: Point) => `${x.toFixed(1)} ${y.toFixed(1)}`
  const steps = points.slice(1).map((to, index) => {
    const from = points[index] ?? to
    const before = points[index - 1] ?? from
    const after = points[index + 2] ?? to
    const leave: Point = [from[0] + (to[0] - before[0]) / 6, from[1] + (to[1] - before[1]) / 6]
    const arrive: Point = [to[0] - (after[0] - from[0]) / 6, to[1] - (after[1] - from[1]) / 6]
    return `C${write(leave)} ${write(arrive)} ${write(to)}`
  })
  return `M${write(start)}${steps.join('')}`
}
