import { formatMoneyCompact } from '#common/texts/money.ts'
import { changeClass, formatChangePct } from '#common/texts/numbers.ts'
import type { MarketCoinRow } from '../reading/records.ts'
import { tapeRun } from './coin-list.ts'
import styles from './tape.module.css'

/** The line of coins that runs by without end. */
export function Tape({ rows, rate }: { rows: readonly MarketCoinRow[] | undefined; rate: number }) {
  // Keeps the space, so that nothing moves when the coins arrive.
  if (!rows) return <div className={`${styles.tape} ${styles.coming}`} />
  if (rows.length === 0) return null
  const run = tapeRun(rows)
  return (
    <section className={styles.tape} aria-label="The coins, as they moved today">
      <div className={styles.line}>
        {/* The second line is a copy, which follows the first without a gap. */}
        {[false, true].map((isCopy) => (
          <p key={String(isCopy)} aria-hidden={isCopy}>
            {run.map(({ token, symbol, marketCap, change24h }, at) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the same coin runs by several times.
              <span key={`${token} ${at}`}>
                <b>${symbol}</b> cap {marketCap === undefined ? '—' : formatMoneyCompact(marketCap, rate)}{' '}
                <span className={changeClass(change24h)}>{formatChangePct(change24h)}</span>
              </span>
            ))}
          </p>
        ))}
      </div>
    </section>
  )
}
