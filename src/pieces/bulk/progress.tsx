// What the dialogs that act on many pieces share: how far the work is, and what stayed behind.

import { type ReactNode, useEffect, useState } from 'react'
import { PIECES_A_TRANSACTION } from '#common/settings.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { BulkProgress } from '#common/types/facade.ts'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { Notice } from '#ui/notice.tsx'
import { ProgressBar } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import styles from './bulk.module.css'

const FIRST_LINES = 6

export const transactionsFor = (count: number): number => Math.ceil(count / PIECES_A_TRANSACTION)

const USUAL_FEE_PER_KB = 100

/** The fee rate that the wallet pays, in satoshis for 1,000 bytes; the usual one until it is known. */
export const useFeeRate = (): number =>
  useRead('fee rate', () => window.quenrix.wallet.feeRate()).data ?? USUAL_FEE_PER_KB

/**
 * Estimates the network fee, in satoshis, for sending or listing `count` pieces. `bytes` is the size that each piece
 * adds to a transaction.
 */
export const bulkFeeEstimate = (count: number, bytes: number, feePerKb: number): number =>
  Math.ceil(((count * bytes + transactionsFor(count) * 400) * feePerKb) / 1_000)

/** Returns in how many transactions something was done: "in 2 transactions". */
export const inTransactions = (txids: readonly string[]): string =>
  `in ${groupDigits(txids.length)} ${txids.length === 1 ? 'transaction' : 'transactions'}`

/** The latest step of the work, while it runs. */
export function useBulkProgress(running: boolean): BulkProgress | null {
  const [latest, setLatest] = useState<BulkProgress | null>(null)
  useEffect(() => {
    if (!running) return
    setLatest(null)
    return window.quenrix.onProgress((step) => step.phase === 'bulk' && setLatest(step))
  }, [running])
  return running ? latest : null
}

export function BulkProgressBar({ p, running }: { p: BulkProgress | null; running: boolean }) {
  if (!running) return null
  const { done = 0, total = 0, batch = 0, batches = 0, said = 'Starting…' } = p ?? {}
  return (
    <div className={styles.progress} role="status">
      <ProgressBar label={said} value={Math.max(2, total > 0 ? Math.round((100 * done) / total) : 0)} />
      <p>
        <b>{said}</b>
        {batches > 1 && ` · transaction ${Math.max(1, batch)} of ${batches}`}
      </p>
    </div>
  )
}

/**
 * Shows a heading with the number of items, such as "8 stayed in the wallet", and a line for each. Of a long list, only
 * the first lines are shown until the user asks for all.
 */
export function NoticeList({ items, what }: { items: readonly string[]; what: string }) {
  const [isWhole, setIsWhole] = useState(false)
  if (items.length === 0) return null
  const shown = isWhole ? items : items.slice(0, FIRST_LINES)
  return (
    <Notice tone="warn" title={`${groupDigits(items.length)} ${what}`}>
      <ul className={styles.lines}>
        {shown.map((item, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two pieces may say the same, and the list never changes.
          <li key={at}>{item}</li>
        ))}
      </ul>
      {shown.length < items.length && (
        <button type="button" className={styles.all} onClick={() => setIsWhole(true)}>
          Show all {groupDigits(items.length)}
        </button>
      )}
    </Notice>
  )
}

interface BulkDialogFrameProps {
  title: string
  onClose: () => void
  /** While the work is running, the dialog can't be closed. */
  running: boolean
  actions: ReactNode
  children: ReactNode
}

export const BulkDialogFrame = ({ title, onClose, running, actions, children }: BulkDialogFrameProps) => (
  <Sheet title={title} onClose={running ? undefined : onClose} actions={actions}>
    {children}
  </Sheet>
)
