/*
 * Draws a day of prices as an SVG curve and lets the pointer pick one point of it. `PriceChart`
 * holds the picked index, while `Plot` turns pointer positions into indexes and hands them back
 * through `onPick`. The same index then selects the price and time in the caption and the marker
 * on the curve, so both must read the same `line`. When nothing is picked, the caption returns to
 * the current price.
 */
import { type PointerEvent, useId, useState } from 'react'
import { formatUsd } from '#common/texts/money.ts'
import { changeText } from '#common/texts/numbers.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { useOnline } from '#ui/page/use-online.ts'
import styles from './price.module.css'
import { curvePath, hourAgoLabel, isUp, PLOT, plotPoints, priceTimeLabel } from './price-texts.ts'

/**
 * A chart of BSV's price over the last day, which can be read point by point, and the price below it. The place stays
 * empty until there is a price.
 */
export function PriceChart() {
  const price = useBsvPrice()
  const online = useOnline()
  const [picked, setPicked] = useState<number | null>(null)
  if (!price) return <div className={styles.place} />

  const { usd, change24h, at, source } = price
  const stale = price.stale || !online
  // A curve needs two points: `plotPoints` divides by `line.length - 1`, which is zero for a
  // single price. Without a line the caption is still shown.
  const line = price.line && price.line.length > 1 ? price.line : null
  const up = isUp(price)
  // The index is kept when new prices arrive. If it lies beyond a shorter line, `chosen` is
  // undefined and the caption shows the current price.
  const chosen = picked === null ? undefined : line?.[picked]
  const time =
    chosen !== undefined && picked !== null && line
      ? hourAgoLabel(picked, line.length)
      : stale
        ? `as of ${priceTimeLabel(at)}`
        : 'last 24 hours'
  return (
    <figure
      title={`1 BSV = ${formatUsd(usd)} at ${priceTimeLabel(at)}, from ${source}.`}
      className={[styles.place, up !== null && (up ? styles.up : styles.down), stale && styles.stale]
        .filter(Boolean)
        .join(' ')}
    >
      {line && <Plot line={line} picked={picked} onPick={setPicked} />}
      <figcaption>
        <span title={stale ? 'The price is not live just now' : 'Live'} className={styles.live} />
        <span>BSV</span>
        <b>{formatUsd(chosen ?? usd)}</b>
        {chosen === undefined && !stale && change24h !== null && (
          <span className={styles.change}>{changeText(change24h)}</span>
        )}
        <span>{time}</span>
      </figcaption>
    </figure>
  )
}

interface PlotProps {
  line: readonly number[]
  picked: number | null
  onPick: (index: number | null) => void
}

function Plot({ line, picked, onPick }: PlotProps) {
  // The gradient is found by its id across the whole page, so each chart needs its own.
  const fade = useId()
  const points = plotPoints(line)
  const curve = curvePath(points)
  const high = formatUsd(Math.max(...line))
  const low = formatUsd(Math.min(...line))
  // Points are in drawing units, but the marker is HTML outside the stretched SVG, so it is placed
  // by percentages: x = 300 of 600 becomes 50%.
  const spot = picked === null ? undefined : points[picked]
  const pick = (event: PointerEvent<HTMLElement>) => {
    // Measures the element that has the handler, not the child under the pointer. With 24 prices
    // and a width of 300, a pointer 100 from the left gives 100 / 300 * 23 = 7.67, so index 8. The
    // limits keep a pointer at or past an edge on the first or last price.
    const { left, width } = event.currentTarget.getBoundingClientRect()
    const last = line.length - 1
    onPick(Math.max(0, Math.min(last, Math.round(((event.clientX - left) / width) * last))))
  }
  return (
    <div className={styles.plot} onPointerMove={pick} onPointerDown={pick} onPointerLeave={() => onPick(null)}>
      <svg
        viewBox={`0 0 ${PLOT.width} ${PLOT.height}`}
        preserveAspectRatio="none"
        role="img"
        aria-label={`BSV over the last 24 hours: from ${formatUsd(line[0])} to ${formatUsd(line.at(-1))}, high ${high}, low ${low}.`}
      >
        <linearGradient id={fade} x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stopColor="currentColor" stopOpacity="0.3" />
          <stop offset="1" stopColor="currentColor" stopOpacity="0" />
        </linearGradient>
        <path
          className={styles.under}
          d={`${curve}L${PLOT.width} ${PLOT.height}L0 ${PLOT.height}Z`}
          fill={`url(#${fade})`}
        />
        <path
          d={curve}
          fill="none"
          stroke="currentColor"
          strokeWidth="2"
          strokeLinecap="round"
          strokeLinejoin="round"
          vectorEffect="non-scaling-stroke"
        />
      </svg>
      {spot && (
        <>
          <i
            className={styles.spot}
            style={{ left: `${(spot[0] / PLOT.width) * 100}%`, '--at': `${(spot[1] / PLOT.height) * 100}%` } as object}
          />
          <p aria-hidden="true" className={styles.axis}>
            <span>{high}</span>
            <span>{low}</span>
          </p>
        </>
      )}
    </div>
  )
}
