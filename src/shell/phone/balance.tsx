import { formatBsv } from '#common/money.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { IconButton } from '#ui/button.tsx'
import styles from './open-shell.module.css'

/** Said in place of an amount until the chain was read once: nobody knows whether it is 0. */
export const NOT_READ = 'Not read yet'

/** What the wallets hold, large. */
export function Balance({ wallet, onFold }: { wallet: WalletState; onFold: () => void }) {
  return (
    <section aria-label="Balance" className={styles.balance}>
      {wallet.lastRefresh ? (
        <p className={styles.amount}>
          {formatBsv(wallet.totalSatoshis)} <span>BSV</span>
        </p>
      ) : (
        <p className={styles.unread}>{NOT_READ}</p>
      )}
      <IconButton label="Fold the balance" onClick={onFold}>
        ▴
      </IconButton>
    </section>
  )
}
