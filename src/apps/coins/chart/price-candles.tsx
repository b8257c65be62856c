/*
 * Draws the price chart as SVG from the positions that `chartLayout` works out, and lets a pointer
 * choose a candle. `Chart` holds two pieces of state, the measured width and the chosen index. A
 * new width makes a new layout and redraws everything, while a new choice leaves the layout object
 * as it was, so the memoised parts are skipped. The chosen candle, its cross line and the values
 * above the chart are what change then.
 */
import { memo, type PointerEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { formatBsvOrUsd, formatPriceSats } from '#common/texts/money.ts'
import { counted, formatCompact } from '#common/texts/numbers.ts'
import type { PriceCandle } from '../reading/records.ts'
import styles from './chart.module.css'
import { boxPath, type ChartLayout, chartLayout, type DrawnCandle, nearestCandle, widthOf } from './layout.ts'

/**
 * Used for the first render, before there is an element to measure.
 */
const FIRST_WIDTH = 720
/**
 * Also the least distance between a grid price and the latest price, so that the tag covers no
 * text.
 */
const TAG_HEIGHT = 20

/**
 * Frames without an entry here, such as "5m", fall back to `SHORT_TIME`.
 */
const TIMES: Readonly<Record<string, Intl.DateTimeFormatOptions>> = {
  '1d': { month: 'short', day: 'numeric' },
  '4h': { month: 'short', day: 'numeric', hour: 'numeric' },
  '1h': { month: 'short', day: 'numeric', hour: 'numeric' },
}
const SHORT_TIME: Intl.DateTimeFormatOptions = { hour: 'numeric', minute: '2-digit' }

interface PriceCandlesProps {
  /** Oldest first. */
  candles: readonly PriceCandle[]
  /**
   * Passed to the price formatters; 0 also switches the line of values to the style for sats.
   */
  rate: number
  /** How long each candle lasts, such as "1h". */
  frame: string
}

/** Draws a coin's prices as candles. A finger on the chart picks a candle, and its values are shown above. */
export function PriceCandles({ candles, rate, frame }: PriceCandlesProps) {
  // `chartLayout` needs at least one candle, so the empty case ends here, before `Chart` and its
  // hooks.
  if (candles.length === 0) return <p>No trades yet. The first one draws the first candle.</p>
  return <Chart candles={candles} rate={rate} frame={frame} />
}

function Chart({ candles, rate, frame }: PriceCandlesProps) {
  const place = useRef<HTMLDivElement>(null)
  const [width, setWidth] = useState(FIRST_WIDTH)
  // An index into the drawn candles, not into `candles`, which may hold older ones too. It returns
  // to null when a mouse leaves; after a touch or a pen the choice stays.
  const [at, setAt] = useState<number | null>(null)
  // The identity of this object decides whether the memoised parts below redraw. The price writer
  // depends on `rate` alone, so `rate` stands for it in the list.
  const layout = useMemo(
    () => chartLayout(candles, width, (price) => formatPriceSats(price, rate)),
    [candles, width, rate],
  )
  const last = layout.candles.length - 1
  // The layout can shrink under a chosen index. If a chart of 120 candles narrows to 60, index 100
  // becomes 59, the newest.
  const hovered = at === null ? undefined : layout.candles[Math.min(at, last)]

  // A layout effect runs before the browser paints, so the chart isn't seen at the first width and
  // then at the real one. The observer follows later changes until the chart is removed.
  useLayoutEffect(() => {
    const element = place.current
    if (!element) return
    setWidth(widthOf(element.clientWidth))
    const watcher = new ResizeObserver(() => setWidth(widthOf(element.clientWidth)))
    watcher.observe(element)
    return () => watcher.disconnect()
  }, [])

  // Changes screen pixels into units of the drawing, which differ when the element is narrower
  // than the least width. In a box 140 pixels wide with a drawing of 280, a finger 70 pixels from
  // the left gives 140.
  const follow = ({ currentTarget, clientX }: PointerEvent) => {
    const box = currentTarget.getBoundingClientRect()
    setAt(nearestCandle(layout.candles, ((clientX - box.left) / box.width) * width))
  }

  return (
    <div ref={place} className={styles.place}>
      <Said drawn={hovered ?? layout.candles[last]} rate={rate} />
      <svg
        role="img"
        aria-label="Price candles"
        viewBox={`0 0 ${width} ${layout.height}`}
        className={hovered ? `${styles.chart} ${styles.reading}` : styles.chart}
        onPointerDown={follow}
        onPointerMove={follow}
        onPointerLeave={({ pointerType }) => pointerType === 'mouse' && setAt(null)}
      >
        <Grid layout={layout} />
        <Candles layout={layout} />
        {hovered && (
          // Draw the chosen candle again on top, so that it stands out. This way, a moving finger redraws only one
          // candle.
          <g className={styles.at}>
            <Shapes candles={[hovered]} />
          </g>
        )}
        <LastPrice layout={layout} />
        {hovered && (
          <line
            x1={hovered.x}
            x2={hovered.x}
            y1={layout.top}
            y2={layout.bottom}
            strokeDasharray="3 4"
            className={styles.cross}
          />
        )}
        <Times layout={layout} frame={frame} />
      </svg>
    </div>
  )
}

const toneOf = (isUp: boolean) => (isUp ? styles.up : styles.down)

function Said({ drawn, rate }: { drawn: DrawnCandle | undefined; rate: number }) {
  if (!drawn) return null
  // `q` is written as money and also sets the height of the volume bar; `v` is written as a plain
  // compact number.
  const { o, h, l, c, q, v, n } = drawn.candle
  const price = (letter: string, value: number, tone?: string) => (
    <span>
      {letter} <b className={tone}>{formatPriceSats(value, rate)}</b>
    </span>
  )
  return (
    <p className={rate ? styles.said : `${styles.said} ${styles.inSats}`}>
      {price('O', o)}
      {price('H', h)}
      {price('L', l)}
      {price('C', c, toneOf(drawn.isUp))}
      <span>
        Vol <b>{formatBsvOrUsd(q, rate)}</b> · {formatCompact(v)} · {counted(n, 'trade')}
      </span>
    </p>
  )
}

// Memoised, because the grid stays the same while a finger moves over the chart.
const Grid = memo(({ layout }: { layout: ChartLayout }) =>
  layout.grid.map(({ text, y }) => (
    <g key={y}>
      <line x1={6} x2={layout.right} y1={y} y2={y} className={styles.grid} />
      {/* Leave out a price that is too close to the tag of the latest price. */}
      {Math.abs(y - layout.last.y) >= TAG_HEIGHT && (
        <text x={layout.right + 6} y={y + 4}>
          {text}
        </text>
      )}
    </g>
  )),
)

const Candles = memo(({ layout }: { layout: ChartLayout }) => <Shapes candles={layout.candles} />)

/** Draws all candles of a colour as only three shapes, because many shapes would make the browser slow. */
const Shapes = ({ candles }: { candles: readonly DrawnCandle[] }) =>
  [true, false].map((isUp) => {
    // Joining the outlines gives one path per part and colour, whatever the number of candles. A
    // colour without candles gets empty paths, which draw nothing. Later paths lie on top, so the
    // body covers the wick.
    const drawn = candles.filter((candle) => candle.isUp === isUp)
    return (
      <g key={String(isUp)} className={toneOf(isUp)}>
        <path d={drawn.map(({ volume }) => boxPath(volume)).join('')} className={styles.volume} />
        <path d={drawn.map(({ wick }) => boxPath(wick)).join('')} />
        <path d={drawn.map(({ body }) => boxPath(body, 1)).join('')} className={styles.body} />
      </g>
    )
  })

/**
 * The tag is centred on the line: at y 100 it reaches from 90 to 110. Its colour is that of the
 * newest candle, which tells whether that candle closed at or above its own opening price.
 */
const LastPrice = memo(({ layout }: { layout: ChartLayout }) => {
  const { right, axis, last, candles } = layout
  const tone = toneOf(candles.at(-1)?.isUp ?? true)
  return (
    <>
      <line x1={6} x2={right} y1={last.y} y2={last.y} strokeDasharray="3 4" className={`${styles.last} ${tone}`} />
      <rect x={right + 1} y={last.y - TAG_HEIGHT / 2} width={axis - 2} height={TAG_HEIGHT} rx={4} className={tone} />
      <text x={right + 7} y={last.y + 4} className={styles.tag}>
        {last.text}
      </text>
    </>
  )
})

/**
 * Candle times are in seconds and the formatter takes milliseconds. The empty list of locales
 * selects the browser's default language.
 */
const Times = memo(({ layout, frame }: { layout: ChartLayout; frame: string }) => {
  const format = new Intl.DateTimeFormat([], TIMES[frame] ?? SHORT_TIME)
  return layout.times.map(({ t, x, y }) => (
    <text key={t} x={x} y={y} textAnchor="middle">
      {format.format(t * 1000)}
    </text>
  ))
})
