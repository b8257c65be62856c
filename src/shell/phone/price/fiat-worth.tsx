import { formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import styles from './price.module.css'
import { PriceChart } from './price-chart.tsx'
import { worthTitle } from './price-texts.ts'

/** What an amount of satoshis is worth, with the price's last day under it. Nothing before there is a price. */
export function FiatWorth({ sats, chart = true }: { sats: number; chart?: boolean }) {
  const price = useBsvPrice()
  if (!price) return null
  return (
    <>
      <p title={worthTitle(price)} className={price.stale ? `${styles.worth} ${styles.stale}` : styles.worth}>
        <span aria-hidden="true">≈ </span>
        {formatUsd((Math.max(0, sats) / SATS_PER_BSV) * price.usd)}
      </p>
      {chart && <PriceChart />}
    </>
  )
}
