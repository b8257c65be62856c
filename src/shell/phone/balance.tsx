import type { ReactNode } from 'react'
import { formatBsv } from '#common/texts/money.ts'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import styles from './open-shell.module.css'
import { FiatWorth } from './price/fiat-worth.tsx'

/** Said in place of an amount until the chain was read once: nobody knows whether it is 0. */
export const NOT_READ = 'Not read yet'

interface BalanceProps {
  /** null before the first reading. */
  satoshis: number | null
  /** Large, with the last day of the price; else in one line. */
  chart: boolean
  onFold: () => void
  /** Notes on the balance, where it stands large. */
  children?: ReactNode
}

/** What the shown wallets hold, large, and what it is worth. */
export function Balance({ satoshis, chart, onFold, children }: BalanceProps) {
  return (
    <section aria-label="Balance" className={chart ? styles.balance : `${styles.balance} ${styles.small}`}>
      {satoshis === null ? (
        <p className={styles.unread}>{NOT_READ}</p>
      ) : (
        <p className={styles.amount} style={{ '--letters': formatBsv(satoshis).length + 3 } as object}>
          {formatBsv(satoshis)} <span>BSV</span>
        </p>
      )}
      <IconButton label="Fold the balance" onClick={onFold}>
        <Icon name="fold" size={18} />
      </IconButton>
      <div className={styles.worth}>
        <FiatWorth sats={satoshis ?? 0} chart={chart} />
      </div>
      {chart && <div className={styles.notes}>{children}</div>}
    </section>
  )
}
