import styles from './others.module.css'

/** A mark in the colour of the wallet that holds the coin or token. */
export const WalletMark = ({ colour }: { colour: string | undefined }) => (
  <i className={styles.mark} style={{ background: colour }} />
)
