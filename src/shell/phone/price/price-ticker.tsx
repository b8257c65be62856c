/*
 * Shows the current price and its change over a day as a button that calls `onOpen`, and renders
 * nothing while the price is missing.
 */
import { formatUsd } from '#common/texts/money.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import styles from './price.module.css'
import { changeText, tickerTitle } from './price-texts.ts'

/** The price of BSV in one button, for narrow bars. Nothing before there is a price. */
export function PriceTicker({ onOpen }: { onOpen: () => void }) {
  const price = useBsvPrice()
  if (!price) return null
  const { usd, change24h, stale } = price
  // A change of exactly 0 counts as up. An unknown change gives `false`, which the filter below
  // drops from the class names.
  const tone = change24h !== null && (change24h >= 0 ? styles.up : styles.down)
  return (
    <button
      type="button"
      title={tickerTitle(price)}
      className={[styles.ticker, tone, stale && styles.stale].filter(Boolean).join(' ')}
      onClick={onOpen}
    >
      <i className={styles.live} />
      BSV <b>{formatUsd(usd)}</b>
      {change24h !== null && <span className={styles.change}>{changeText(change24h, '', 1)}</span>}
    </button>
  )
}
