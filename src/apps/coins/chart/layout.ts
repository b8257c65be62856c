// Where everything in the price chart is drawn. One unit of the drawing is one pixel.
import type { PriceCandle } from '../reading/records.ts'

const NARROW = {
  candles: 60,
  axis: 64,
  prices: 170,
  volumes: 36,
  slots: 24,
  grid: [0, 0.5, 1],
  labels: 2,
} as const
const WIDE = {
  candles: 120,
  axis: 82,
  prices: 240,
  volumes: 54,
  slots: 40,
  grid: [0, 0.25, 0.5, 0.75, 1],
  labels: 4,
} as const

const LEFT = 6
const TOP = 10
const GAP = 10
const NARROW_BELOW = 560
const LEAST_WIDTH = 280
/** How near the middle of a time label may come to the left side of the chart, and to the price axis. */
const LABEL_ROOM = 40
/** The least distance between two time labels. If two are closer, only the newer one is drawn. */
const LABEL_WIDTH = 76
const TAG_ROOM = 14

export const widthOf = (measured: number): number => Math.max(LEAST_WIDTH, Math.round(measured))

interface Box {
  x: number
  y: number
  width: number
  height: number
}

export interface DrawnCandle {
  candle: PriceCandle
  isUp: boolean
  /** The candle's centre. */
  x: number
  body: Box
  volume: Box
  wick: Box
}

export interface ChartLayout {
  width: number
  height: number
  /** The right edge of the plot; the prices are written to the right of it. */
  right: number
  axis: number
  top: number
  /** The foot of the volume bars. */
  bottom: number
  grid: { price: number; text: string; y: number }[]
  candles: DrawnCandle[]
  times: { t: number; x: number; y: number }[]
  /** The latest price. */
  last: { text: string; y: number }
}

function priceRange(candles: readonly PriceCandle[]): { low: number; high: number } {
  let low = Number.POSITIVE_INFINITY
  let high = 0
  for (const { l, h } of candles) [low, high] = [Math.min(low, l), Math.max(high, h)]
  if (low === high) [low, high] = [low * 0.9, high * 1.1]
  const room = (high - low) * 0.08
  return { low: Math.max(0, low - room), high: high + room }
}

/** Which candles may get a time label: the oldest, the newest and, on a wide chart, some in between. */
function labelled(count: number, labels: number): number[] {
  if (count <= labels) return Array.from({ length: count }, (_, at) => at)
  return Array.from({ length: labels }, (_, k) => Math.round((k * (count - 1)) / (labels - 1)))
}

/** Estimates the width of a price's tag: its text in bold at 11 pixels, and the space around it. */
const tagWidth = (price: string): number =>
  [...price].reduce((sum, sign) => sum + (/[\d$]/.test(sign) ? 7.2 : 5), TAG_ROOM)

/** Returns where to draw the newest candles. `all` must hold at least one, and `textOf` writes a price for the axis. */
export function chartLayout(
  all: readonly PriceCandle[],
  width: number,
  textOf: (price: number) => string,
): ChartLayout {
  const size = width < NARROW_BELOW ? NARROW : WIDE
  const shown = all.slice(-size.candles)
  const { low, high } = priceRange(shown)
  const last = textOf(shown.at(-1)?.c ?? 0)
  const grid = size.grid.map((part) => {
    const price = low + (high - low) * part
    return { price, text: textOf(price) }
  })
  // The axis is wider than usual if the prices are long, so that no price is cut off.
  const axis = Math.ceil(Math.max(size.axis, ...[last, ...grid.map(({ text }) => text)].map(tagWidth)))
  const right = width - axis
  const plot = right - LEFT
  const slot = plot / Math.max(shown.length, size.slots)
  const bodyWidth = Math.max(2, slot * 0.66)
  const bottom = TOP + size.prices + GAP + size.volumes
  const baseline = bottom + 16
  const yOf = (price: number) => TOP + (1 - (price - low) / (high - low || 1)) * size.prices
  const mostTraded = shown.reduce((most, { q }) => Math.max(most, q), 1)

  const candles = shown.map((candle, at): DrawnCandle => {
    const { o, h, l, c, q } = candle
    const x = LEFT + plot - (shown.length - at - 0.5) * slot
    const top = yOf(Math.max(o, c))
    const foot = yOf(Math.min(o, c))
    const volume = Math.max(1, (q / mostTraded) * size.volumes)
    const left = x - bodyWidth / 2
    return {
      candle,
      isUp: c >= o,
      x,
      body: { x: left, y: top, width: bodyWidth, height: Math.max(1.5, foot - top) },
      volume: { x: left, y: bottom - volume, width: bodyWidth, height: volume },
      wick: { x: x - 0.7, y: yOf(h), width: 1.4, height: yOf(l) - yOf(h) },
    }
  })
  return {
    width,
    height: baseline + 6,
    right,
    axis,
    top: TOP,
    bottom,
    candles,
    grid: grid.map((line) => ({ ...line, y: yOf(line.price) })),
    times: labelled(shown.length, size.labels)
      .flatMap((at) => {
        const drawn = candles[at]
        const x = Math.min(right - LABEL_ROOM, Math.max(LABEL_ROOM, drawn?.x ?? 0))
        return drawn ? [{ t: drawn.candle.t, x, y: baseline }] : []
      })
      .filter(({ x }, at, all) => (all[at + 1]?.x ?? Number.POSITIVE_INFINITY) - x >= LABEL_WIDTH),
    last: { text: last, y: yOf(shown.at(-1)?.c ?? 0) },
  }
}

/** The outline of a box, for a path. Its corners are round if they have a radius. */
export function boxPath({ x, y, width, height }: Box, radius = 0): string {
  const rx = Math.min(radius, width / 2)
  const ry = Math.min(radius, height / 2)
  const wide = width - 2 * rx
  const high = height - 2 * ry
  const corner = (toX: number, toY: number) => `a${rx} ${ry} 0 0 1 ${toX} ${toY}`
  return `M${x + rx} ${y}h${wide}${corner(rx, ry)}v${high}${corner(-rx, ry)}h${-wide}${corner(-rx, -ry)}v${-high}${corner(rx, -ry)}z`
}

/** The index of the candle whose centre is nearest to `x`, or of the first if two are equally near. */
export function nearestCandle(candles: readonly DrawnCandle[], x: number): number {
  let nearest = 0
  for (const [at, candle] of candles.entries())
    if (Math.abs(candle.x - x) < Math.abs((candles[nearest]?.x ?? 0) - x)) nearest = at
  return nearest
}

/** The points of a line through a coin's closing prices, for a drawing of 80 by 24; null for fewer than two prices. */
export function sparkPoints(closes: readonly number[]): string | null {
  if (closes.length < 2) return null
  const low = Math.min(...closes)
  const high = Math.max(...closes)
  return closes
    .map((close, at) => {
      const x = (at / (closes.length - 1)) * 80
      const y = low === high ? 12 : 21 - ((close - low) / (high - low)) * 18
      return `${x.toFixed(1)},${y.toFixed(1)}`
    })
    .join(' ')
}
