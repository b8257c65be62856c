import { changeText } from '#common/texts/numbers.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { sparkPoints } from './spark-points.ts'
import { ThingTitle } from './thing-title.tsx'
import styles from './things.module.css'

export function PriceThing() {
  const price = useBsvPrice()
  const change = price?.change24h ?? null
  const points = sparkPoints(price?.line ?? [])
  return (
    <>
      <ThingTitle name="BSV" note={price?.stale && 'earlier'} />
      <p className={styles.figure}>{price ? `$${price.usd.toFixed(2)}` : '…'}</p>
      {change === null ? (
        <p>{price ? 'the price of one BSV' : 'reading the price'}</p>
      ) : (
        <p>
          <span className={change < 0 ? styles.down : styles.up}>{changeText(change)}</span> in a day
        </p>
      )}
      {points && (
        <svg viewBox="0 0 230 38" preserveAspectRatio="none" aria-hidden="true" className={styles.spark}>
          <polyline points={points} />
        </svg>
      )}
    </>
  )
}
