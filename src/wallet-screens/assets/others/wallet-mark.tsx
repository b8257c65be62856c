import styles from './others.module.css'

/** The colour of the wallet that holds something. */
export const WalletMark = ({ colour }: { colour: string | undefined }) => (
  <i className={styles.mark} style={{ background: colour }} />
)
