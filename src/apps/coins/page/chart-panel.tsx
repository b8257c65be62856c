import { formatPriceSats } from '#common/texts/money.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { Card } from '#ui/lists/card.tsx'
import { PriceCandles } from '../chart/price-candles.tsx'
import type { CoinMarket } from '../reading/records.ts'
import styles from './page.module.css'

interface ChartPanelProps {
  market: CoinMarket
  rate: number
  /** The chosen length of the candles, such as "1h"; "" lets the reader choose. */
  frame: string
  onFrame: (frame: string) => void
}

export function ChartPanel({ market, rate, frame, onFrame }: ChartPanelProps) {
  const { high24h, low24h } = market.stats
  return (
    <Card className={styles.chart}>
      <div className={styles.frames}>
        {/* biome-ignore lint/a11y/useSemanticElements: these buttons act at once, so they are not a form. */}
        <div role="group" aria-label="How long each candle is">
          {market.frames.map((name) => (
            <Pill key={name} pressed={name === (frame || market.frame)} onClick={() => onFrame(name)}>
              {name === '1d' ? '1D' : name}
            </Pill>
          ))}
        </div>
        <small>
          {high24h === undefined
            ? 'No trades in the last day'
            : `24h high ${formatPriceSats(high24h, rate)} · low ${formatPriceSats(low24h, rate)}`}
        </small>
      </div>
      {/* Don't pass `frame` here: the user may have just chosen it, and the candles still have the earlier length. */}
      <PriceCandles candles={market.candles} rate={rate} frame={market.frame} />
    </Card>
  )
}
