/*
 * Walks the user through sending the picked pieces to one address, from the form through a
 * question to the outcome. The form's button only checks the address and opens the question; the
 * transfer starts from the question's yes. While it runs, the form comes back with a progress bar.
 * The wallet's answer then replaces the form with the outcome, and its new state goes to the
 * parent.
 */
import { type ReactNode, useState } from 'react'
import { keyHashOf } from '#chain/scripts/p2pkh.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { AddressText } from '#ui/money/address-text.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { BulkOutcome, type PickedPiece } from './outcome.tsx'
import {
  BulkDialogFrame,
  BulkProgressBar,
  bulkFeeEstimate,
  inTransactions,
  transactionsFor,
  useBulkProgress,
  useFeeRate,
} from './progress.tsx'

/**
 * The size that each piece adds to the fee estimate. With the usual rate of 100, 251 pieces give
 * (251 × 182 + 2 × 400) × 100 / 1,000 = 4,648.2, which is rounded up to 4,649 sats.
 */
const BYTES_EACH = 182

export interface BulkDialogProps {
  picked: readonly PickedPiece[]
  /** A picture of some of the pieces. */
  picture?: ReactNode
  /** What the user should know about the pieces before they leave. */
  warning?: ReactNode
  onClose: () => void
  onState: (state: WalletState) => void
}

/** Sends many pieces to one address, up to 250 in a transaction. */
export function BulkSendDialog({ picked, picture, warning, onClose, onState }: BulkDialogProps) {
  // The pieces that were picked when the dialog opened. The list doesn't follow later changes in the wallet.
  const [pieces] = useState(picked)
  const [address, setAddress] = useState('')
  const [asking, setAsking] = useState(false)
  const count = pieces.length
  const transactions = transactionsFor(count)
  // The rate starts at the usual one and is replaced when the wallet answers, so this text can
  // change while the dialog is open.
  const fee = groupDigits(bulkFeeEstimate(count, BYTES_EACH, useFeeRate()))
  // Null until a transfer has been answered. Once set, it removes the address field and the send
  // button, so the same dialog can't send these pieces twice.
  const [result, setResult] = useState<Awaited<ReturnType<typeof window.quenrix.wallet.sendAssets>> | null>(null)
  // If the wallet call rejects, neither setter below runs: the form and the typed address stay,
  // and the error line shows the reason.
  const send = useAction(async () => {
    const sent = await window.quenrix.wallet.sendAssets(
      pieces.map(({ outpoint }) => outpoint),
      address.trim(),
    )
    setResult(sent)
    onState(sent.state)
  })
  // Checks before asking: when the address is refused, the throw skips the line that opens the
  // question, and the error appears under the form.
  const look = useAction(async () => {
    // Throws if this is not an address.
    keyHashOf(address.trim())
    setAsking(true)
  })
  const progress = useBulkProgress(send.busy)

  // This early return must stay below all the hooks, because React needs the same hooks in the
  // same order at each render.
  if (asking) {
    return (
      <Ask
        picture={picture}
        question={`Send ${counted(count, 'piece')}?`}
        line={
          <>
            <AddressText address={address.trim()} whole />
            {warning}
          </>
        }
        facts={{ 'Network fee': `about ${fee} sats` }}
        yes={`Send ${groupDigits(count)}`}
        onYes={() => {
          // Closes the question first, so that the frame with the progress bar is what the user
          // sees during the transfer.
          setAsking(false)
          void send.run()
        }}
        onClose={() => setAsking(false)}
      />
    )
  }
  return (
    <BulkDialogFrame
      title={`Send ${counted(count, 'piece')}`}
      onClose={onClose}
      running={send.busy}
      actions={
        <Buttons>
          <Button wide disabled={send.busy} onClick={onClose}>
            {result ? 'Done' : 'Cancel'}
          </Button>
          {!result && (
            <Button wide kind="main" disabled={send.busy || !address.trim() || count === 0} onClick={look.run}>
              {send.busy ? 'Sending…' : `Send ${groupDigits(count)}`}
            </Button>
          )}
        </Buttons>
      }
    >
      {result ? (
        <BulkOutcome
          picked={pieces}
          result={result}
          said={`Sent ${groupDigits(result.moved)} ${inTransactions(result.txids)}, network fee ${groupDigits(result.fee)} sats.`}
          again="send"
          refused="stayed in the wallet"
        />
      ) : (
        <>
          <Field
            label="To this address"
            placeholder="1…"
            mono
            disabled={send.busy}
            value={address}
            onChange={setAddress}
          />
          <BulkProgressBar p={progress} running={send.busy} />
          <ErrorLine text={look.error ?? send.error} />
          <small className="quiet">
            {transactions > 1 && `250 to a transaction: ${groupDigits(transactions)} transactions. `}
            The network fee is about {fee} sats.
          </small>
        </>
      )}
    </BulkDialogFrame>
  )
}
