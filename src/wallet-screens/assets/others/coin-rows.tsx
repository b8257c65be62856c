/*
 * Shows the wallets' coins as rows, each with its shortened address, wallet, path, state tags and
 * amount. The coins are sorted and cut first, and `LongList` then gets only that shorter list. The
 * wallet's name and colour are looked up by the coin's `sourceId`, and the exact satoshis are in
 * the amount's title.
 */
import { useMemo } from 'react'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { Coin } from '#common/types/wallet.ts'
import { Empty } from '#ui/empty.tsx'
import { LongList } from '#ui/lists/long-list.tsx'
import type { WalletLook } from '../wallets.ts'
import styles from './others.module.css'
import { WalletMark } from './wallet-mark.tsx'

const SHOWN = 500

/** The coins one by one, the largest first; at most 500 of them. */
export function CoinRows({ coins, wallets }: { coins: readonly Coin[]; wallets: WalletLook }) {
  // Sorting comes before the cut, so of 600 coins the 100 smallest are left out. `toSorted` makes
  // a new array and leaves the caller's list in its order.
  const largest = useMemo(() => coins.toSorted((a, b) => b.satoshis - a.satoshis).slice(0, SHOWN), [coins])
  // This return stays below `useMemo`, because React needs the same hooks in every render, also
  // when there are no coins.
  if (coins.length === 0)
    return <Empty title="No coins found" text="Every address Quenrix discovered is currently empty." />
  // The key needs `vout`, since one transaction can create several coins. A coin that is both
  // pending change and unconfirmed gets only the change tag; "Held back" can stand beside either.
  return (
    <LongList label="Coins" items={largest} keyOf={({ txid, vout }) => `${txid}_${vout}`} height={62}>
      {(coin) => (
        <div className={styles.coin}>
          <WalletMark colour={wallets.colourOf(coin.sourceId)} />
          <span>
            <b>{shortMiddle(coin.address, 10, 8)}</b>
            <small>
              {wallets.nameOf(coin.sourceId)} · {coin.path}
              {coin.pendingChange ? (
                <i className={styles.tag} title="Change from one of your own payments">
                  Change · confirming
                </i>
              ) : (
                coin.unconfirmed && <i className={styles.tag}>Confirming</i>
              )}
              {coin.protected && (
                <i className={styles.tag} title={coin.protectedReason}>
                  Held back
                </i>
              )}
            </small>
          </span>
          <span title={`${groupDigits(coin.satoshis)} satoshis`} style={{ flex: 'none', marginLeft: 'auto' }}>
            {formatBsv(coin.satoshis)}
          </span>
        </div>
      )}
    </LongList>
  )
}
