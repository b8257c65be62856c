import { formatUsd } from '#common/texts/money.ts'
import { changeText } from '#common/texts/numbers.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import styles from './price-ticker.module.css'
import { tickerTitle } from './ticker-title.ts'

/** Shows the price of BSV, and opens the wallet when pressed. Shows nothing until there is a price. */
export function PriceTicker({ onOpen }: { onOpen: () => void }) {
  const price = useBsvPrice()
  if (!price) return null
  const { usd, change24h, stale } = price
  return (
    <button
      type="button"
      title={tickerTitle(price)}
      data-stale={stale || undefined}
      className={styles.ticker}
      onClick={onOpen}
    >
      <i />
      <span>BSV</span> <b>{formatUsd(usd)}</b>
      {change24h !== null && (
        <small className={change24h < 0 ? styles.down : styles.up}>{changeText(change24h, '', 1)}</small>
      )}
    </button>
  )
}
