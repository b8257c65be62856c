import { hosts } from '#common/hosts.ts'
import { openExternalUrl } from '#ui/open-external.ts'
import styles from './brain.module.css'

/** Leads to the explorer's page of a transaction; nothing without one. */
export const OnChain = ({ txid }: { txid: string | undefined }) =>
  txid && (
    <button type="button" className={styles.link} onClick={() => openExternalUrl(`${hosts.explorerPages}/tx/${txid}`)}>
      on chain
    </button>
  )
