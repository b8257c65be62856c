/*
 * Asks for an address, has the user confirm, and sends one piece through the wallet. The typed
 * text is checked at each render, and the send button stays disabled until it is a valid receiver.
 * That button only opens the question; a yes runs the action, which ends in either a success
 * message or a notice of trouble. After a success the field and the send button are gone, so one
 * mounted panel sends its piece once.
 */
import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortId } from '#common/texts/short-text.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { OnItsWay } from '#ui/money/on-its-way.tsx'
import { Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { isBsvReceiver, receiverWarning } from '../../coins/send/receiver.ts'
import { PaymentAsk } from '../../send/payment-ask.tsx'
import { type Trouble, troubleOf } from '../../send/trouble/trouble.ts'
import { TroubleNotice } from '../../send/trouble/trouble-notice.tsx'
import styles from './piece-detail.module.css'

interface SendPanelProps {
  outpoint: string
  name: string
  isSigil: boolean
  /**
   * Called with true before the wallet is asked and with false afterwards, whether sending worked
   * or not.
   */
  onBusy: (busy: boolean) => void
  onState: (state: WalletState) => void
  /** `isSent` says whether the piece was sent. */
  onClose: (isSent: boolean) => void
}

/** Sends one piece to an address. */
export function SendPanel({ outpoint, name, isSigil, onBusy, onState, onClose }: SendPanelProps) {
  const [address, setAddress] = useState('')
  const [asking, setAsking] = useState(false)
  // Set after a success, and also decides what is shown: the field gives way to the message and
  // "Cancel" becomes "Close". It keeps its own copy of the receiver, because the typed address is
  // cleared.
  const [sent, setSent] = useState<{ to: string; text: string } | null>(null)
  const [trouble, setTrouble] = useState<Trouble | null>(null)
  // The check, the question and the sending all use this trimmed text, so spaces pasted around an
  // address do no harm and the user confirms exactly what is sent.
  const to = address.trim()
  const send = useAction(async () => {
    onBusy(true)
    // Clears the notice of an earlier attempt, which would otherwise still be there beside the
    // success message of a second one.
    setTrouble(null)
    try {
      const { txid, fee, state } = await window.quenrix.wallet.sendAsset(outpoint, to)
      // Shows the first 12 characters of the transaction id, and groups the fee's digits: 1234
      // becomes "1,234".
      setSent({ to, text: `Sent. Transaction ${txid.slice(0, 12)}…, network fee ${groupDigits(fee)} satoshis.` })
      setAddress('')
      onState(state)
    } catch (failure) {
      // The typed address is kept after a failure, so the user can try again without entering it
      // anew.
      setTrouble(troubleOf(failure))
    } finally {
      // Runs on both paths. Without it, a failed sending would leave the surrounding dialog busy.
      onBusy(false)
    }
  })
  return (
    <section aria-label="Send this asset" className={styles.send}>
      <h3>Send this asset</h3>
      {!sent && (
        <Field
          label="To address"
          placeholder="1…"
          mono
          focused
          disabled={send.busy}
          hint={
            isSigil
              ? 'It goes to that address as the same Sigil, worth the same, signed with your key and its collection id. The fee is paid from your coins; nothing else in the wallet is touched.'
              : 'The inscription moves with its satoshi to the first output of the transaction. The fee is paid from your coins; nothing else in the wallet is touched.'
          }
          error={receiverWarning(to, 'It can only go to a Bitcoin SV address, one that starts with a 1.')}
          value={address}
          onChange={setAddress}
        />
      )}
      {trouble && <TroubleNotice trouble={trouble} />}
      {sent && (
        <Notice tone="good" title={`${name} went to ${shortId(sent.to)}.`}>
          {sent.text}
        </Notice>
      )}
      <OnItsWay />
      <Buttons>
        <Button wide disabled={send.busy} onClick={() => onClose(sent !== null)}>
          {sent ? 'Close' : 'Cancel'}
        </Button>
        {!sent && (
          <Button
            wide
            kind="main"
            busy={send.busy}
            disabled={!send.busy && !isBsvReceiver(to)}
            onClick={() => setAsking(true)}
          >
            {send.busy ? 'Sending…' : 'Send asset'}
          </Button>
        )}
      </Buttons>
      {asking && (
        <PaymentAsk
          what={name}
          to={to}
          onYes={() => {
            // Closes the question before the action starts, so it cannot be answered twice and the
            // panel's own button shows the progress.
            setAsking(false)
            send.run()
          }}
          onClose={() => setAsking(false)}
        />
      )}
    </section>
  )
}
