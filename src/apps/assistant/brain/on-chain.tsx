import { hosts } from '#common/hosts.ts'
import { openExternalUrl } from '#ui/open-external.ts'
import styles from './brain.module.css'

/** A link to a transaction's page in the explorer. Shows nothing if there is no txid. */
export const OnChain = ({ txid }: { txid: string | undefined }) =>
  txid && (
    <button type="button" className={styles.link} onClick={() => openExternalUrl(`${hosts.explorerPages}/tx/${txid}`)}>
      on chain
    </button>
  )
