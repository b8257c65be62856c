import { useState } from 'react'
import { formatBsv } from '#common/money.ts'
import { readStoredJson, writeStoredJson } from '#common/storage.ts'
import type { UnsentPayment, WalletState } from '#common/types/wallet.ts'
import { Button } from '#ui/button.tsx'
import { Notice } from '#ui/notice.tsx'
import styles from './notes.module.css'

const SEEN_KEY = 'quenrix.unsent.seen'
const SEEN_KEPT = 50

const readSeen = (): string[] => {
  const seen = readStoredJson(SEEN_KEY)
  return Array.isArray(seen) ? seen.map(String) : []
}

/** Tells once of each payment that the chain never took. */
export function UnsentNote({ wallet: { unsent = [] } }: { wallet: Pick<WalletState, 'unsent'> }) {
  const [seen, setSeen] = useState(readSeen)
  const news = unsent.filter(({ txid }) => !seen.includes(txid))
  if (news.length === 0) return null
  const acknowledge = () => {
    const all = [...new Set([...readSeen(), ...news.map(({ txid }) => txid)])].slice(-SEEN_KEPT)
    writeStoredJson(SEEN_KEY, all)
    setSeen(all)
  }
  return (
    <Notice>
      {unsentText(news)}
      <div className={styles.buttons}>
        <Button onClick={acknowledge}>OK</Button>
      </div>
    </Notice>
  )
}

function unsentText(payments: readonly UnsentPayment[]): string {
  const total = payments.reduce((sum, { sent }) => sum + (sent ?? 0), 0)
  const lost = payments.some(({ why }) => why === 'lost')
  const [which, was, them] =
    payments.length === 1 ? ['A payment', 'was', 'it'] : [`${payments.length} payments`, 'were', 'them']
  const amount = total > 0 ? ` of ${formatBsv(total)} BSV` : ''
  const because = lost ? ' (something it spent had already gone to another payment)' : ''
  return `${which}${amount} the network never kept ${was} taken off your History${because}. Nothing left your wallet for ${them}, and the coins are back.`
}
