import { groupDigits } from '#common/texts/numbers.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './wallet-switcher.module.css'

/**
 * A button that opens the posting pocket, a separate wallet that pays for posts on `.void` boards. Shows nothing if the
 * user has no pocket, or until the pocket has been read.
 */
export function PocketRow({ onOpen }: { onOpen: () => void }) {
  const { data: pocket } = useRead('pocket', () => window.quenrix.wallet.pocketPeek())
  if (!pocket) return null
  const amount = `${groupDigits(pocket.sats)} sats`
  return (
    <button type="button" aria-label={`Posting pocket, ${amount}. Open it.`} className={styles.wallet} onClick={onOpen}>
      <span className={styles.all}>
        <b>Posting pocket</b>
        <span>{amount}</span>
      </span>
      <small>Pays for your posts · never the wallet you are on · tap to open</small>
    </button>
  )
}
