import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { useCoinsHub } from '#ui/coins/coins-hub.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { Amount } from '#ui/money/amount.tsx'
import styles from './balance.module.css'
import { PriceChart } from './price/price-chart.tsx'
import { worthTitle } from './price/price-texts.ts'

/** Shown instead of an amount until the chain has been read once: before that, nobody knows whether it is 0. */
export const NOT_READ = 'Not read yet'

interface BalanceProps {
  /** The balance; null if the chain has not been read yet. */
  satoshis: number | null
  onFold: () => void
}

/**
 * Shows the user's balance: dollars in large letters, and the exact BSV below. Without a price, or for less than a cent
 * (except 0), the BSV are large. Then come the value of the other coins, and a chart of the price over the last day.
 */
export function Balance({ satoshis, onFold }: BalanceProps) {
  const price = useBsvPrice()
  const others = useCoinsHub()?.others
  return (
    <section aria-label="Balance" className={styles.balance}>
      {satoshis === null ? (
        <p className={styles.unread}>{NOT_READ}</p>
      ) : (
        <div title={price ? worthTitle(price) : undefined} className={styles.amount}>
          <Amount sats={Math.max(0, satoshis)} usd={price?.usd} others={others} />
        </div>
      )}
      <IconButton label="Fold the balance" className={styles.fold} onClick={onFold}>
        <Icon name="fold" size={20} />
      </IconButton>
      <PriceChart />
    </section>
  )
}
