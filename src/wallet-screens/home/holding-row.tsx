import { CoinMark } from '#ui/coins/coin-mark.tsx'
import styles from './home-tokens.module.css'

interface HoldingRowProps {
  title: string
  src?: string | null | undefined
  letter: string
  name: string
  line: string
  amount: string
  worth: string | undefined
  onPress: () => void
}

/** One of the things the wallet holds: what it is, how much, and what that is worth. */
export function HoldingRow({ title, src, letter, name, line, amount, worth, onPress }: HoldingRowProps) {
  return (
    <li>
      <button type="button" title={title} className={styles.row} onClick={onPress}>
        <CoinMark src={src} letter={letter} size={36} />
        <span>
          <b>{name}</b>
          <small>{line}</small>
        </span>
        <span className={styles.amount}>
          <b>{amount}</b>
          <small>{worth}</small>
        </span>
      </button>
    </li>
  )
}
