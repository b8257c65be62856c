import { type ReactNode, useEffect, useRef } from 'react'
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { SendResult } from '#common/types/payments.ts'
import type { PublicSource } from '#common/types/wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import styles from './send.module.css'

interface SentCardProps {
  result: SendResult
  sources: readonly PublicSource[]
  onAgain: () => void
}

/** A payment to an address that was made. */
export function SentCard({ result, sources, onAgain }: SentCardProps) {
  const labelOf = (sourceId: string) => sources.find(({ id }) => id === sourceId)?.label

  const { txid, satoshisSent, inputsUsed, fee, change, changeOutputs, changeSourceId } = result
  const drawnFrom = result.sourcesUsed.map((id) => labelOf(id) ?? 'a wallet').join(', ')
  return (
    <Done title={`Sent ${formatBsv(satoshisSent)} BSV.`} onAgain={onAgain}>
      <p>
        Drawn from {drawnFrom} using {inputsUsed} {inputsUsed === 1 ? 'coin' : 'coins'}. Network fee {groupDigits(fee)}{' '}
        satoshis.
      </p>
      {change > 0 && (
        <p>
          {formatBsv(change)} BSV is on its way back as change{changeOutputs > 1 && ` in ${changeOutputs} coins`} to{' '}
          {labelOf(changeSourceId) ?? 'your Quenrix wallet'}. It is already in your balance and spendable now; it
          confirms with the next block.
        </p>
      )}
      <code className={styles.txid}>{txid}</code>
      <div className={styles.row}>
        <CopyButton text={txid}>Copy transaction id</CopyButton>
        <Button onClick={() => openExternalUrl(explorerTxUrl(txid))}>See it on Vetchmoor</Button>
      </div>
    </Done>
  )
}

/** What became of a payment to a person or a paymail. */
export interface Paid {
  title: string
  more?: string
}

export function PaidCard({ paid, onAgain }: { paid: Paid; onAgain: () => void }) {
  return (
    <Done title={paid.title} onAgain={onAgain}>
      {paid.more && <p>{paid.more}</p>}
    </Done>
  )
}

function Done({ title, onAgain, children }: { title: string; onAgain: () => void; children: ReactNode }) {
  const card = useRef<HTMLDivElement>(null)
  // The button that had the focus is gone with the form.
  useEffect(() => card.current?.focus(), [])
  return (
    <div ref={card} tabIndex={-1} className={styles.sent}>
      <span className={styles.tick} aria-hidden="true">
        ✓
      </span>
      <h1>{title}</h1>
      {children}
      <Button kind="main" wide onClick={onAgain}>
        Send something else
      </Button>
    </div>
  )
}
